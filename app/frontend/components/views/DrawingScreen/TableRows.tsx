/*
 * Draws the lines of the library table: group headings, folders and drawings. Folder and drawing
 * rows take their column widths from the same kind of list as the header and fill the cells
 * through a text function of their own, passed to a shared cell renderer. Both wrap themselves in
 * a context menu whose items get the row's props. The rows hold no state: selection, expansion and
 * opening are reported through callbacks and come back as new props.
 */
import { __iconData as closedIcon } from 'lucide-react-native/icons/chevron-right';
import { __iconData as menuIcon } from 'lucide-react-native/icons/ellipsis-vertical';
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { Pressable, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Checkbox } from '#/components/ui/Checkbox';
import { ContextMenu, ContextMenuTrigger } from '#/components/ui/ContextMenu';
import { Icon } from '#/components/ui/Icon';
import { Space } from '#/components/ui/Space';
import { Text } from '#/components/ui/Text';
import { tagsOf } from '#/state/drawingStore';
import { StyleSheet, useStyled } from '#/styling';
import { CardActionMenu } from './CardActionMenu';
import { folderIcon } from './glyphs';
import { FolderContextItems, ItemMenu, TileContextItems } from './itemMenus';
import type { DrawingItemProps, FolderItemProps } from './itemProps';
import type { TableColumn } from './libraryStores';
import type { FolderAggregate } from './listing';
import { HOLD_MS, tap } from './press';
import { Thumbnail } from './Thumbnail';
import { drawingCellText, folderCellText, isEndAligned, type ShownColumn } from './tableCells';
import { COLUMN_GAP, tableStyles } from './tableStyles';
import { TagCluster } from './tags';

/**
 * One level of nesting, and also the width of the chevron. At depth 2 a folder is padded by 44 and
 * its chevron ends at 66, which is where a drawing of the same depth starts: (2 + 1) * 22 = 66.
 * Changing one use without the other breaks that alignment.
 */
const INDENT = 22;

/**
 * The row style below takes its height from d for folders as well as drawings, so f has to stay
 * equal to d to match what is drawn.
 */
export const ROW_HEIGHT = { f: 44, d: 44, group: 36 };

/**
 * What a row needs besides its item: how deep it is nested, and the widths it must share with the
 * header.
 */
interface TableFields {
  depth: number;
  columns: readonly ShownColumn[];
  nameW: number;
}

/**
 * The fixed height includes the padding: 36 - 2 * 8 leaves 20 for the text, which sits at the
 * bottom edge, close to the rows that follow.
 */
export function TableGroupRow({ label, count }: { label: string; count: number }) {
  const styled = useStyled();
  return (
    <View style={styles.group}>
      <Text role="heading" aria-level={3} style={styled(styles.groupLabel)}>
        {label}
      </Text>
      <Text style={styled(styles.count)}>{count}</Text>
    </View>
  );
}

interface RowCellProps {
  col: TableColumn;
  text: string;
  width: number;
  alignEnd: boolean;
}

/**
 * The width covers the cell's own padding, and COLUMN_GAP stands in front where the header has a
 * divider. That divider takes up 12 net, so the gap has to match it for the texts to stay under
 * their headings. The ids are built from the column alone, in the same form as in ColHead.
 */
export function RowCell({ col, text, width, alignEnd }: RowCellProps) {
  const styled = useStyled();
  return (
    <View nativeID={`it:cell:${col}`} style={[tableStyles.cell, styles.rowCell, { width }]}>
      <Text nativeID={`it:text:${col}`} numberOfLines={1} style={styled([styles.cellText, alignEnd && styles.end])}>
        {text}
      </Text>
    </View>
  );
}

/**
 * Lets folder and drawing rows share one layout: the caller supplies only the function that turns
 * a column into text. Cells follow the order of the columns list, as the headings do.
 */
const Cells = ({ columns, textOf }: Pick<TableFields, 'columns'> & { textOf(column: TableColumn): string }) =>
  columns.map(({ key, width }) => (
    <RowCell key={key} col={key} text={textOf(key)} width={width} alignEnd={isEndAligned(key)} />
  ));

/**
 * Joins the menu's callbacks with the folder's aggregate, so the one props object can go both to
 * folderCellText and to the menu items.
 */
export interface TableFolderRowProps extends FolderItemProps, FolderAggregate, TableFields {
  expanded: boolean;
  canExpand: boolean;
  selected: boolean;
  onToggleExpand(): void;
  onSelectToggle(): void;
}

/**
 * A press nearly anywhere on the row opens the folder. The pressable that does so fills the row
 * and comes first, so it lies beneath the rest. The name cell lets presses through with box-none,
 * and the label and the other cells with none; without these they would cover it. The checkbox and
 * the chevron still take their own presses. A folder that cannot expand gets an empty box of the
 * chevron's width, which keeps the names aligned.
 */
export function TableFolderRow(props: TableFolderRowProps) {
  const { folder, isCut, depth, columns, nameW, expanded, canExpand, selected, count } = props;
  const styled = useStyled();
  return (
    <ContextMenu>
      <ContextMenuTrigger
        holdMs={HOLD_MS}
        style={styled([styles.row, selected && styles.selected, isCut && styles.cut])}
      >
        <Pressable
          role="button"
          accessibilityLabel={folder.name}
          {...tap(props.onOpen)}
          style={StyleSheet.absoluteFill}
        />
        <View style={tableStyles.check}>
          <Checkbox
            size="sm"
            checked={selected}
            onCheckedChange={props.onSelectToggle}
            accessibilityLabel={`Select ${folder.name}`}
          />
        </View>
        <View nativeID="it:cell:name" pointerEvents="box-none" style={[tableStyles.cell, { width: nameW }]}>
          <View pointerEvents="box-none" style={[styles.name, { paddingLeft: depth * INDENT }]}>
            {canExpand ? (
              <Pressable
                role="button"
                accessibilityLabel={`${expanded ? 'Collapse' : 'Expand'} ${folder.name}`}
                aria-expanded={expanded}
                hitSlop={8}
                onPress={props.onToggleExpand}
                style={styles.chevron}
              >
                <Icon as={closedIcon} size={16} style={expanded && styles.turned} />
              </Pressable>
            ) : (
              <View style={styles.chevron} />
            )}
            <View pointerEvents="none" style={styles.label}>
              <Icon as={folderIcon} size={17} color={({ colors }) => colors['text-muted']} />
              <Text nativeID="it:text:name" numberOfLines={1} style={styled(styles.title)}>
                {folder.name}
              </Text>
              <Text numberOfLines={1} style={styled(styles.count)}>
                {count === 1 ? '1 item' : `${count} items`}
              </Text>
            </View>
          </View>
        </View>
        <View pointerEvents="none" style={styles.cells}>
          <Cells columns={columns} textOf={(column) => folderCellText(folder, props, column)} />
        </View>
        <Space />
        <View style={tableStyles.actions} />
      </ContextMenuTrigger>
      <ItemMenu>
        <FolderContextItems {...props} />
      </ItemMenu>
    </ContextMenu>
  );
}

/**
 * Unlike a folder row, only the name cell opens the item, so the other cells need no
 * pointerEvents. In the trash the same press restores the drawing, and its spoken label changes
 * along with it. Opening the context menu calls onPrewarm first; closing it does not, because of
 * the check on open. TagCluster is keyed by the drawing's id, so any state it holds is dropped
 * when the row is given another drawing.
 */
export function TableDrawingRow(props: DrawingItemProps & TableFields) {
  const { drawing, isCut, selected, active, trashMode, depth, columns, nameW } = props;
  const styled = useStyled();
  return (
    <ContextMenu onOpenChange={(open) => open && props.onPrewarm()}>
      <ContextMenuTrigger
        holdMs={HOLD_MS}
        style={styled([styles.row, active && styles.active, selected && styles.selected, isCut && styles.cut])}
      >
        <View style={tableStyles.check}>
          <Checkbox
            size="sm"
            checked={selected}
            onCheckedChange={props.onSelectToggle}
            accessibilityLabel={`Select ${drawing.name}`}
          />
        </View>
        <View nativeID="it:cell:name" style={[tableStyles.cell, { width: nameW }]}>
          <Pressable
            role="button"
            accessibilityLabel={trashMode ? `Restore ${drawing.name}` : drawing.name}
            {...tap(trashMode ? props.onRestore : props.onOpen)}
            style={[styles.name, { paddingLeft: (depth + 1) * INDENT }]}
          >
            <Thumbnail drawing={drawing} glyph={13} slot="chrome:DrawingManager:tThumb" style={styled(styles.thumb)} />
            {drawing.starred && <Icon as={starIcon} size={12} fill color={({ colors }) => colors.warning} />}
            <Text nativeID="it:text:name" numberOfLines={1} style={styled(styles.title)}>
              {drawing.name}
            </Text>
            <TagCluster key={drawing.id} names={tagsOf(drawing)} told="beside" />
          </Pressable>
        </View>
        <Cells columns={columns} textOf={(column) => drawingCellText(drawing, column)} />
        <Space />
        <View style={tableStyles.actions}>
          <CardActionMenu
            {...props}
            trigger={
              <Button
                variant="ghost"
                size="fit"
                accessibilityLabel={`Actions for ${drawing.name}`}
                style={styles.button}
              >
                <Icon as={menuIcon} size={16} />
              </Button>
            }
          />
        </View>
      </ContextMenuTrigger>
      <ItemMenu minWidth={240}>
        <TileContextItems {...props} />
      </ItemMenu>
    </ContextMenu>
  );
}

const styles = StyleSheet.create({
  row: ({ colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    height: ROW_HEIGHT.d,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  // The suffix is a hex alpha: 0a is 10 of 255, about 4 percent. This works only while the primary
  // colour is a six-digit hex string.
  active: ({ colors }) => ({ backgroundColor: `${colors.primary}0a` }),
  // Alpha 14 is 20 of 255, about 8 percent. It stands after active in the row's style array, so a
  // drawing that is both shows this tint.
  selected: ({ colors }) => ({ backgroundColor: `${colors.primary}14` }),
  cut: { opacity: 0.5 },
  group: { flexDirection: 'row', alignItems: 'flex-end', gap: 6, height: ROW_HEIGHT.group, padding: 8 },
  groupLabel: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontWeight: theme.fontWeight.bold }),
  // Never shrinks, so in a tight name cell the folder's title is cut off before its item count is.
  count: ({ theme, colors }) => ({ flexShrink: 0, fontSize: theme.fontSize.label, color: colors['text-muted'] }),
  name: { flexDirection: 'row', alignItems: 'center', gap: 8, height: '100%' },
  chevron: { width: INDENT, alignItems: 'center' },
  turned: { transform: [{ rotate: '90deg' }] },
  label: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: ({ theme }) => ({
    // Gives way to the names of the tags while they show.
    flexShrink: 10,
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.semibold,
  }),
  thumb: ({ colors }) => ({ width: 30, height: 24, borderRadius: 4, backgroundColor: colors.muted }),
  cells: { flexDirection: 'row', height: '100%' },
  rowCell: { marginLeft: COLUMN_GAP, paddingHorizontal: 6 },
  cellText: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  end: { textAlign: 'right' },
  button: { width: 36, height: 36 },
});
