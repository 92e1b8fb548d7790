/*
 * Wraps the native layer list and turns its event objects into callbacks with plain arguments. It
 * keeps no state: a toggle, deletion or move is only reported, and acting on it is up to the
 * caller.
 */
import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  bind?: string;
  seedJson?: string;
  rowHeight?: number;
  indentWidth?: number;
}

/**
 * Shared by the events that must say whether the row is a layer; selecting and reordering report
 * no such flag.
 */
type RowEvent = (event: NativeEvent<{ id: string; isLayer: boolean }>) => void;

export interface VynLayerListProps extends NativeViewProps, Attributes {
  onSelect?: (id: string) => void;
  onToggleVisible?: (id: string, isLayer: boolean) => void;
  onToggleLocked?: (id: string, isLayer: boolean) => void;
  onDelete?: (id: string, isLayer: boolean) => void;
  onReorder?: (id: string, toIndex: number) => void;
}

export const VynLayerListNativeComponent = nativeView<
  Attributes & {
    onSelect?: (event: NativeEvent<{ id: string }>) => void;
    onToggleVisible?: RowEvent;
    onToggleLocked?: RowEvent;
    onDelete?: RowEvent;
    onReorder?: (event: NativeEvent<{ id: string; toIndex: number }>) => void;
  }
>('VynLayerList');

export function VynLayerList({
  onSelect,
  onToggleVisible,
  onToggleLocked,
  onDelete,
  onReorder,
  ...view
}: VynLayerListProps) {
  // The handlers are passed even when the caller gave no callback; the event then ends here
  // without effect.
  return (
    <VynLayerListNativeComponent
      {...view}
      onSelect={({ nativeEvent }) => onSelect?.(nativeEvent.id)}
      onToggleVisible={({ nativeEvent }) => onToggleVisible?.(nativeEvent.id, nativeEvent.isLayer)}
      onToggleLocked={({ nativeEvent }) => onToggleLocked?.(nativeEvent.id, nativeEvent.isLayer)}
      onDelete={({ nativeEvent }) => onDelete?.(nativeEvent.id, nativeEvent.isLayer)}
      onReorder={({ nativeEvent }) => onReorder?.(nativeEvent.id, nativeEvent.toIndex)}
    />
  );
}
