/*
 * Draws the header line of the library table: a select-all box, the name heading, one heading for
 * each shown column and an empty slot as wide as the rows' action button. Nothing is kept in state
 * here. Sort order, widths and the select-all mark come in as props, while presses on headings and
 * menu items go out through sortByColumn and toggleTableColumn. The body rows must get the same
 * columns and nameW, or their cells no longer stand under the headings.
 */
import { Pressable, View } from 'react-native';
import { Checkbox } from '#/components/ui/Checkbox';
import {
  ContextMenu,
  ContextMenuCheckboxItem,
  ContextMenuContent,
  ContextMenuTrigger,
} from '#/components/ui/ContextMenu';
import { Space } from '#/components/ui/Space';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';
import {
  type LibrarySortKey,
  SORT_LABEL,
  type SortDir,
  sortByColumn,
  TABLE_COLUMN_ORDER,
  type TableColumn,
  toggleTableColumn,
} from './libraryStores';
import { HOLD_MS, tap } from './press';
import { isEndAligned, type ShownColumn } from './tableCells';
import { tableStyles } from './tableStyles';

interface TableColsHeaderProps {
  sortBy: LibrarySortKey;
  sortDir: SortDir;
  columns: readonly ShownColumn[];
  /**
   * The name heading is drawn apart from the columns list, so its width comes separately.
   */
  nameW: number;
  allSelected: boolean;
  onToggleAll(): void;
}

/** Sorts by a press, resizes by the lines between the columns, and shows and hides columns by its menu. */
export function TableColsHeader({ sortBy, sortDir, columns, nameW, allSelected, onToggleAll }: TableColsHeaderProps) {
  const styled = useStyled();
  // Bundled so that the name heading and the column headings are spread the same pair and agree on
  // which one is sorted.
  const sort = { sortBy, sortDir };
  return (
    <ContextMenu>
      <ContextMenuTrigger holdMs={HOLD_MS} style={styled(styles.row)}>
        <View style={tableStyles.check}>
          <Checkbox size="sm" checked={allSelected} onCheckedChange={onToggleAll} accessibilityLabel="Select all" />
        </View>
        <ColHead label="Name" col="name" width={nameW} {...sort} />
        {columns.map(({ key, width }, index) => (
          <View key={key} style={styles.column}>
            <ColDivider cols={columns} index={index} />
            <ColHead label={SORT_LABEL[key]} col={key} width={width} alignEnd={isEndAligned(key)} {...sort} />
          </View>
        ))}
        <Space />
        <View style={tableStyles.actions} />
      </ContextMenuTrigger>
      <ContextMenuContent minWidth={210}>
        {TABLE_COLUMN_ORDER.map((key) => (
          <ColumnToggleItem key={key} col={key} visible={columns.some((column) => column.key === key)} />
        ))}
      </ContextMenuContent>
    </ContextMenu>
  );
}

interface ColHeadProps {
  label: string;
  col: LibrarySortKey;
  width: number;
  sortBy: LibrarySortKey;
  sortDir: SortDir;
  alignEnd?: boolean;
}

/**
 * Compares its own column with sortBy, so at most the matching heading turns bold and gets an
 * arrow. A press hands over the column alone; which direction follows is settled in sortByColumn,
 * and the arrow changes once new props arrive.
 */
export function ColHead({ label, col, width, sortBy, sortDir, alignEnd }: ColHeadProps) {
  const styled = useStyled();
  const isSorted = sortBy === col;
  return (
    <View nativeID={`it:cell:${col}`} style={[tableStyles.cell, { width }]}>
      <Pressable
        role="button"
        accessibilityLabel={`Sort by ${label}`}
        {...tap(() => sortByColumn(col))}
        style={[styles.head, alignEnd && styles.end]}
      >
        <Text nativeID={`it:text:${col}`} numberOfLines={1} style={styled([styles.label, isSorted && styles.sorted])}>
          {label}
        </Text>
        {isSorted && <Text style={styled(styles.arrow)}>{sortDir === 'asc' ? '▲' : '▼'}</Text>}
      </Pressable>
    </View>
  );
}

interface ColDividerProps {
  cols: readonly ShownColumn[];
  /** Of the column to its right; it resizes the one to its left. */
  index: number;
}

/**
 * For index 0 there is no column to the left in the list, so cols[-1] gives undefined and the id
 * falls back to 'name'. With index 1 the id carries the key of cols[0].
 */
export function ColDivider({ cols, index }: ColDividerProps) {
  const styled = useStyled();
  return (
    <View nativeID={`it:div:${cols[index - 1]?.key ?? 'name'}`} style={styles.divider}>
      <View style={styled(styles.line)} />
    </View>
  );
}

/**
 * The menu stays open after a choice, so several columns can be switched in one go. The tick is
 * read from the shown columns and the callback ignores the value it is given, so the store decides
 * the outcome.
 */
export const ColumnToggleItem = ({ col, visible }: { col: TableColumn; visible: boolean }) => (
  <ContextMenuCheckboxItem checked={visible} closeOnSelect={false} onCheckedChange={() => toggleTableColumn(col)}>
    {SORT_LABEL[col]}
  </ContextMenuCheckboxItem>
);

const styles = StyleSheet.create({
  row: ({ colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    height: 36,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  column: { flexDirection: 'row', alignItems: 'stretch', height: '100%' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 4, height: '100%', paddingHorizontal: 6 },
  end: { justifyContent: 'flex-end' },
  // Shrinks and cuts off a long label in a narrow column, which leaves room for the sort arrow
  // beside it.
  label: ({ theme, colors }) => ({
    flexShrink: 1,
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors['text-muted'],
  }),
  // Must come after label in the style array, since it overrides that style's weight and colour.
  sorted: ({ theme, colors }) => ({ fontWeight: theme.fontWeight.bold, color: colors.text }),
  arrow: ({ theme }) => ({ fontSize: theme.fontSize.meta }),
  divider: {
    zIndex: 1,
    width: 24,
    height: '100%',
    marginHorizontal: -6,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // The visible line is 1 wide, centred in a divider of 24. The divider's margins of -6 let it
  // overlap both neighbours, so it takes up only 24 - 6 - 6 = 12 of the row, and its zIndex keeps
  // it above the headings it overlaps.
  line: ({ colors }) => ({ width: 1, height: 18, backgroundColor: colors.hairline }),
});
