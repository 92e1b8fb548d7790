/*
 * Shows the library as a table whose header and rows share one set of column widths. Widths come
 * from the library stores, go to the rows as props and are also published as Vyn values under one
 * key per column. When a resize ends, the new width is written to the store, which brings it back
 * through the same path. A horizontal scroller wraps the column header and a vertical list, so
 * both move sideways together while only the rows scroll down.
 */
import { LegendList } from '@legendapp/list/react-native';
import { type ReactElement, useEffect, useMemo } from 'react';
import { ScrollView, View } from 'react-native';
import { setVynValue, VynBind, VynTable } from '#/native-package';
import type { DrawingMeta, FolderMeta } from '#/state/drawingStore';
import { StyleSheet } from '#/styling';
import type { DrawingItemProps, FolderItemProps } from './itemProps';
import { useLibraryLayout } from './layout';
import {
  COLUMN_MIN_W,
  clearSelection,
  maxColumnWidth,
  setSelectedFolderIds,
  setSelectedIds,
  setTableColWidth,
  TABLE_COLUMN_DEFAULT_W,
  type TableColumn,
  toggleFolderExpanded,
  toggleSelectedFolder,
  useSelectedFolderIds,
  useSelectedIds,
  useSortBy,
  useSortDir,
  useTableColumns,
  useTableColWidths,
} from './libraryStores';
import type { LibraryRow } from './listing';
import { TableColsHeader } from './TableHeader';
import { ROW_HEIGHT, TableDrawingRow, TableFolderRow, TableGroupRow } from './TableRows';
import { isEndAligned } from './tableCells';
import { ACTIONS_W, CHECK_W, COLUMN_GAP } from './tableStyles';

interface DrawingTableProps {
  rows: LibraryRow[];
  header: ReactElement;
  empty: ReactElement;
  drawingCommon(drawing: DrawingMeta): DrawingItemProps;
  folderCommon(folder: FolderMeta): FolderItemProps;
  /**
   * With visibleFolders, this is what "select all" covers; rows may also hold group headings,
   * which cannot be selected.
   */
  visibleDrawings: readonly DrawingMeta[];
  visibleFolders: readonly FolderMeta[];
}

/**
 * One array for the life of the module, so VynBind receives the same reference on each render.
 */
const still: [] = [];

/** Where native views would look for a column's width. */
export const colwBus = (key: string) => `dm:colw:${key}`;

/** Draws only the rows near the window, and scrolls sideways where its columns need more than there is. */
export function DrawingTable({
  rows,
  header,
  empty,
  drawingCommon,
  folderCommon,
  visibleDrawings,
  visibleFolders,
}: DrawingTableProps) {
  const { columns, nameW } = useColumns();
  const { listWidth } = useLibraryLayout();
  const sortBy = useSortBy();
  const sortDir = useSortDir();
  const selectedIds = useSelectedIds();
  const selectedFolderIds = useSelectedFolderIds();
  // The length check matters because every() is true for an empty array; without it an empty
  // library would show its box as ticked.
  const allSelected =
    visibleDrawings.length + visibleFolders.length > 0 &&
    visibleDrawings.every(({ id }) => selectedIds.includes(id)) &&
    visibleFolders.every(({ id }) => selectedFolderIds.includes(id));
  // Ticked means clear; otherwise, even with some rows already chosen, the visible ids are set as
  // the selection.
  const toggleAll = () => {
    if (allSelected) return clearSelection();
    setSelectedIds(visibleDrawings.map(({ id }) => id));
    setSelectedFolderIds(visibleFolders.map(({ id }) => id));
  };

  const fields = { columns, nameW };
  // A new function on each render, and given to the list as extraData, so mounted rows are drawn
  // again when the selection or a width changes though rows itself has not.
  const renderRow = (row: LibraryRow) => {
    if (row.kind === 'group') return <TableGroupRow {...row} />;
    if (row.kind === 'd') return <TableDrawingRow {...drawingCommon(row.drawing)} {...fields} depth={row.depth} />;
    // Below, the order of the spreads counts: row overrides folderCommon, and the selection props
    // written last override both.
    const { id } = row.folder;
    return (
      <TableFolderRow
        {...folderCommon(row.folder)}
        {...row}
        {...fields}
        selected={selectedFolderIds.includes(id)}
        onToggleExpand={() => toggleFolderExpanded(id)}
        onSelectToggle={() => toggleSelectedFolder(id)}
      />
    );
  };

  // The fixed parts plus a gap and a width per column. Two columns of 100 and 140 add 240 and two
  // gaps to the check box, name and actions. If that is less than listWidth, the content is
  // stretched to listWidth.
  const needed = columns.reduce((sum, { width }) => sum + COLUMN_GAP + width, CHECK_W + nameW + ACTIONS_W);
  return (
    <VynTable
      columns={vynTableColumns(columns, nameW)}
      onColumnResize={(key, width, phase) => phase === 'end' && setTableColWidth(key as TableColumn, width)}
      style={styles.fill}
    >
      <VynBind bind={still} style={styles.fill}>
        {header}
        <ScrollView
          horizontal
          bounces={false}
          showsHorizontalScrollIndicator={needed > listWidth}
          keyboardShouldPersistTaps="handled"
          style={styles.fill}
        >
          <View style={{ width: Math.max(needed, listWidth) }}>
            <TableColsHeader
              sortBy={sortBy}
              sortDir={sortDir}
              {...fields}
              allSelected={allSelected}
              onToggleAll={toggleAll}
            />
            <LegendList
              data={rows}
              extraData={renderRow}
              keyExtractor={keyOf}
              getItemType={({ kind }) => kind}
              getFixedItemSize={({ kind }) => ROW_HEIGHT[kind]}
              renderItem={({ item }) => renderRow(item)}
              recycleItems
              ListEmptyComponent={<View style={{ width: listWidth }}>{empty}</View>}
              showsVerticalScrollIndicator={false}
              keyboardShouldPersistTaps="handled"
              style={styles.list}
              contentContainerStyle={{ paddingBottom: 24 }}
            />
          </View>
        </ScrollView>
      </VynBind>
    </VynTable>
  );
}

/**
 * The prefix keeps a drawing and a folder with equal ids apart. A folder's key includes its depth,
 * and a group's its index, so two groups with the same label differ.
 */
function keyOf(row: LibraryRow, index: number): string {
  if (row.kind === 'group') return `group ${row.label} ${index}`;
  return row.kind === 'd' ? `d ${row.drawing.id}` : `f ${row.folder.id} ${row.depth}`;
}

/**
 * Name is kept apart from the other columns because it is always shown and is not taken from the
 * chosen ones.
 */
function useColumns() {
  const shown = useTableColumns();
  const widths = useTableColWidths();
  // A stored width wins, then the column's default, then 100. Memoised so the effect below does
  // not run again on renders that changed neither input.
  const columns = useMemo(
    () => shown.map((key) => ({ key, width: widths[key] ?? TABLE_COLUMN_DEFAULT_W[key] ?? 100 })),
    [shown, widths],
  );
  const nameW = widths.name ?? TABLE_COLUMN_DEFAULT_W.name;
  // Publishes the widths after render, name included, under the keys that colwBus builds.
  useEffect(() => {
    for (const { key, width } of [{ key: 'name', width: nameW }, ...columns]) setVynValue(colwBus(key), width);
  }, [columns, nameW]);
  return { columns, nameW };
}

/**
 * Describes the same columns, in the same order with name first, together with the limits for
 * resizing each one.
 */
const vynTableColumns = (columns: readonly { key: string; width: number }[], nameW: number) =>
  [{ key: 'name', width: nameW }, ...columns].map(({ key, width }) => ({
    key,
    width,
    min: COLUMN_MIN_W,
    max: maxColumnWidth(key),
    alignEnd: isEndAligned(key),
  }));

const styles = StyleSheet.create({ fill: { flex: 1 }, list: { flex: 1 } });
