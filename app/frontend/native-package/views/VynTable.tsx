import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';

export interface VynTableColumn {
  key: string;
  /** dp, as are the limits. */
  width: number;
  min: number;
  max: number;
  /** The column's texts align to the end. */
  alignEnd?: boolean;
}

export interface VynTableResize {
  colKey: string;
  width: number;
  /** "begin", anything else while it moves, "end". */
  phase: string;
}

export interface VynTableProps extends NativeViewProps {
  columns: readonly VynTableColumn[];
  onColumnResize?: (colKey: string, width: number, phase: string) => void;
}

export const VynTableNativeComponent = nativeView<{
  columns: string;
  onVynTableResize?: (event: NativeEvent<VynTableResize>) => void;
}>('VynTable');

/**
 * Resizes columns by itself. It finds them by native id: "it:div:<key>" the handle, "it:cell:<key>" each cell,
 * "it:text:<key>" the text in it.
 */
export function VynTable({ columns, onColumnResize, ...view }: VynTableProps) {
  return (
    <VynTableNativeComponent
      {...view}
      columns={JSON.stringify(columns)}
      onVynTableResize={({ nativeEvent: { colKey, width, phase } }) => onColumnResize?.(colKey, width, phase)}
    />
  );
}
