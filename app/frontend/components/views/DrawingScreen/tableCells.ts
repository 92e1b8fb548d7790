/** What the table writes into its cells. */
import { type DrawingMeta, type FolderMeta, tagsOf } from '#/state/drawingStore';
import type { TableColumn } from './libraryStores';
import type { FolderAggregate } from './listing';
import { formatBytes, relTime } from './texts';

/**
 * Written where a value is missing or there is nothing to count.
 */
const NOTHING = '—';

/** A column as the table shows it. */
export interface ShownColumn {
  key: TableColumn;
  width: number;
}

export const isEndAligned = (key: string) => key === 'size' || key === 'items';

/**
 * No tags join to an empty string, which is falsy and so becomes the dash.
 */
const listOf = (tags: readonly string[]) => tags.join(', ') || NOTHING;

/**
 * A size that is missing or 0 gives the dash, but a missing item count is written as 0. Columns
 * without a case of their own show the time of the last change.
 */
export function drawingCellText(drawing: DrawingMeta, column: TableColumn): string {
  const { vynSize, itemCount = 0, createdAt, lastOpenedAt, updatedAt } = drawing;
  switch (column) {
    case 'size':
      return vynSize ? formatBytes(vynSize) : NOTHING;
    case 'items':
      return String(itemCount);
    case 'type':
      return 'Drawing';
    case 'tags':
      return listOf(tagsOf(drawing));
    case 'created':
      return relTime(createdAt);
    case 'opened':
      return lastOpenedAt ? relTime(lastOpenedAt) : NOTHING;
    default:
      return relTime(updatedAt);
  }
}

/**
 * Size, item count and time of change come from the aggregate, not from the folder; a size or time
 * of 0 gives the dash. The opened column is a dash for each folder.
 */
export function folderCellText(folder: FolderMeta, sum: FolderAggregate, column: TableColumn): string {
  switch (column) {
    case 'size':
      return sum.size > 0 ? formatBytes(sum.size) : NOTHING;
    case 'items':
      return String(sum.count);
    case 'type':
      return 'Folder';
    case 'tags':
      return listOf(tagsOf(folder));
    case 'created':
      return relTime(folder.createdAt);
    case 'opened':
      return NOTHING;
    default:
      return sum.modified ? relTime(sum.modified) : NOTHING;
  }
}
