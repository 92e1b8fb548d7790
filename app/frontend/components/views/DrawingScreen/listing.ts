/** What the library lists, and in which order. */
import { sameWords } from '#/lib/text/sameForm';
import { type DrawingMeta, type FolderMeta, tagsOf } from '#/state/drawingStore';
import { GROUP_LABEL, type LibraryGroup, type LibrarySortKey, type SortDir } from './libraryStores';
import { dateBucket } from './texts';

/**
 * Thirty days in milliseconds.
 */
const RECENT_MS = 30 * 86_400_000;

/** What the library holds and how it is looked at. */
export interface LibraryView {
  drawings: readonly DrawingMeta[];
  folders: readonly FolderMeta[];
  group: LibraryGroup;
  /**
   * Counts only in the group "folder"; the others ignore it.
   */
  currentFolderId: string;
  /** As typed. */
  search: string;
  /** A drawing shows when it has any of these; empty = all. */
  tagFilter: readonly string[];
  sortBy: LibrarySortKey;
  sortDir: SortDir;
  /**
   * The table opens these folders in place; in the trash they stay closed.
   */
  expandedFolderIds: readonly string[];
}

/** Of all that is in a folder, at any depth; `count` of what lies directly in it. */
export interface FolderAggregate {
  /**
   * The sum of `vynSize`; a drawing without one adds 0.
   */
  size: number;
  /**
   * The latest change of any drawing inside, or the creation of the folder or of one within it if
   * that is later.
   */
  modified: number;
  count: number;
}

/**
 * `kind` tells the rows apart. Depth 0 is the top, and what lies in an opened folder is one deeper
 * than the folder. Headings have no depth, as they stand only among the drawings at the top.
 */
export type LibraryRow =
  | ({ kind: 'f'; folder: FolderMeta; depth: number; expanded: boolean; canExpand: boolean } & FolderAggregate)
  | { kind: 'd'; drawing: DrawingMeta; depth: number }
  | { kind: 'group'; label: string; count: number };

/**
 * A missing time and 0 both mean that it is not in the trash.
 */
export const isLive = ({ deletedAt }: { deletedAt?: number }) => !deletedAt;
/**
 * Exactly thirty days is no longer recent; a time slightly ahead of this device's clock still is.
 */
export const isRecent = ({ updatedAt }: DrawingMeta) => Date.now() - updatedAt < RECENT_MS;

const byName = (a: { name: string }, b: { name: string }) => a.name.localeCompare(b.name);
const firstTag = (drawing: DrawingMeta) => tagsOf(drawing)[0];

/**
 * All of these sort upwards; `cmpDrawing` turns them round when needed. Missing numbers count as
 * 0, so drawings never opened come first when ascending. There is no type to compare, so the name
 * decides.
 */
const compareDrawings: Record<LibrarySortKey, (a: DrawingMeta, b: DrawingMeta) => number> = {
  recent: (a, b) => a.updatedAt - b.updatedAt,
  name: byName,
  items: (a, b) => (a.itemCount ?? 0) - (b.itemCount ?? 0),
  size: (a, b) => (a.vynSize ?? 0) - (b.vynSize ?? 0),
  type: byName,
  created: (a, b) => a.createdAt - b.createdAt,
  opened: (a, b) => (a.lastOpenedAt ?? 0) - (b.lastOpenedAt ?? 0),
  // Drawings without a tag come after every tag.
  tags: (a, b) => (firstTag(a) ?? '\uffff').localeCompare(firstTag(b) ?? '\uffff'),
};

/** The heading in the table, for the orders that have any. */
const headings: Partial<Record<LibrarySortKey, (drawing: DrawingMeta) => string>> = {
  created: ({ createdAt }) => dateBucket(createdAt),
  opened: ({ lastOpenedAt }) => (lastOpenedAt ? dateBucket(lastOpenedAt) : 'Never opened'),
  recent: ({ updatedAt }) => dateBucket(updatedAt),
  tags: (drawing) => firstTag(drawing) ?? 'Untagged',
};

/**
 * Groups stand in the order of their first entry and keep the order of the list within. A key
 * without entries is missing from the map, so lookups need a fallback.
 */
function groupBy<T>(list: readonly T[], keyOf: (entry: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const entry of list) {
    const key = keyOf(entry);
    const group = groups.get(key);
    if (group) group.push(entry);
    else groups.set(key, [entry]);
  }
  return groups;
}

/** Counts and sizes of folders; each is worked out once. */
export function createFolderSums(drawings: readonly DrawingMeta[], folders: readonly FolderMeta[]) {
  // What is in the trash adds to no count and no size. A drawing without a folder belongs to "",
  // the top level.
  const drawingsIn = groupBy(drawings.filter(isLive), ({ folderId }) => folderId ?? '');
  const foldersIn = groupBy(folders.filter(isLive), ({ parentId }) => parentId);
  const known = new Map<string, FolderAggregate>();
  // Hands out the map's own array, so filter it before sorting; sorting it directly would reorder
  // it for everyone else.
  const drawingsOf = (id: string) => drawingsIn.get(id) ?? [];
  const foldersOf = (id: string) => foldersIn.get(id) ?? [];

  // Adds up the drawings of a folder and then, by calling itself, its subfolders. The results stay
  // in `known`, so sorting folders, which asks for the same ones again and again, does not walk
  // the tree each time.
  function aggFolder(id: string, createdAt = 0): FolderAggregate {
    const done = known.get(id);
    if (done) return done;
    const sum = { size: 0, modified: createdAt, count: drawingsOf(id).length + foldersOf(id).length };
    // Known from now on: a folder that leads back to itself is counted once.
    known.set(id, sum);
    for (const { vynSize = 0, updatedAt } of drawingsOf(id)) {
      sum.size += vynSize;
      sum.modified = Math.max(sum.modified, updatedAt);
    }
    for (const folder of foldersOf(id)) {
      const inner = aggFolder(folder.id, folder.createdAt);
      sum.size += inner.size;
      sum.modified = Math.max(sum.modified, inner.modified);
    }
    return sum;
  }
  return { aggFolder: ({ id, createdAt }: FolderMeta) => aggFolder(id, createdAt), drawingsOf, foldersOf };
}

/**
 * Works out title, folders and drawings at once, and the rows of the table only when `listRows` is
 * called. Nothing is kept between calls: each one builds its own sums from the lists it is given.
 */
export function listLibrary(view: LibraryView) {
  const { drawings, folders, group, currentFolderId, tagFilter, sortBy, expandedFolderIds } = view;
  const isTrash = group === 'trash';
  // "" is the top level, which is what "all" starts from.
  const parentId = group === 'folder' ? currentFolderId : '';
  // The names go through the same `sameWords`, so both sides are compared in one form. An empty
  // key is part of every name and so lets everything through.
  const key = sameWords(view.search).trim();
  const direction = view.sortDir === 'asc' ? 1 : -1;
  const { aggFolder, drawingsOf, foldersOf } = createFolderSums(drawings, folders);

  const matches = ({ name }: { name: string }) => sameWords(name).includes(key);
  const hasTag = (drawing: DrawingMeta) =>
    tagFilter.length === 0 || tagsOf(drawing).some((tag) => tagFilter.includes(tag));
  const isShown = (drawing: DrawingMeta) => hasTag(drawing) && matches(drawing);

  // A difference of 0 is falsy, so equals go on to `byName`, which is not multiplied and always
  // runs from A on. Descending by items, 3 against 1 gives -1 × 2 = -2, and the drawing with 3
  // comes first.
  const cmpDrawing = (a: DrawingMeta, b: DrawingMeta) => direction * compareDrawings[sortBy](a, b) || byName(a, b);
  // Folders are sorted by the same keys as drawings as far as they can be: without tags the name
  // decides, and for "opened" the last change stands in.
  const compareFolders: Record<LibrarySortKey, (a: FolderMeta, b: FolderMeta) => number> = {
    name: byName,
    type: byName,
    tags: byName,
    size: (a, b) => aggFolder(a).size - aggFolder(b).size,
    items: (a, b) => aggFolder(a).count - aggFolder(b).count,
    created: (a, b) => a.createdAt - b.createdAt,
    recent: (a, b) => aggFolder(a).modified - aggFolder(b).modified,
    opened: (a, b) => aggFolder(a).modified - aggFolder(b).modified,
  };
  const cmpFolder = (a: FolderMeta, b: FolderMeta) => direction * compareFolders[sortBy](a, b) || byName(a, b);

  // Functions, so that only the chosen group is filtered. "recent", "favorites" and "trash" take
  // drawings from any folder, while "all" and "folder" list one level.
  const ofGroup: Record<LibraryGroup, () => DrawingMeta[]> = {
    trash: () => drawings.filter((drawing) => !isLive(drawing)),
    recent: () => drawings.filter((drawing) => isLive(drawing) && isRecent(drawing)),
    favorites: () => drawings.filter((drawing) => isLive(drawing) && drawing.starred),
    all: () => drawingsOf(parentId),
    folder: () => drawingsOf(parentId),
  };
  // `filter` makes a new array, so sorting leaves the shared lists alone.
  const visibleDrawings = ofGroup[group]().filter(isShown).sort(cmpDrawing);

  const showsFolders = group === 'all' || group === 'folder';
  // Trashed folders are listed side by side, whatever folder they were in, and keep the order of
  // the store. The search applies to folders, the tag filter does not.
  const visibleFolders = isTrash
    ? folders.filter((folder) => !isLive(folder) && matches(folder))
    : showsFolders
      ? foldersOf(parentId).filter(matches).sort(cmpFolder)
      : [];

  /** Of the table. */
  function listRows(): LibraryRow[] {
    const rows: LibraryRow[] = [];
    // `above` holds the ids of the folders on the way down to this one.
    const pushFolder = (folder: FolderMeta, depth: number, above: readonly string[]) => {
      // A folder that is among those above it is listed but not opened again; without this,
      // folders lying in each other would recurse without end.
      const expanded = !isTrash && expandedFolderIds.includes(folder.id) && !above.includes(folder.id);
      // The count and size are of everything in the folder, even when the search or the tags hide
      // some of it.
      rows.push({ kind: 'f', folder, depth, expanded, canExpand: !isTrash, ...aggFolder(folder) });
      if (!expanded) return;
      // Inside a folder the same search and order apply as at the top, with subfolders before
      // drawings.
      const inside = foldersOf(folder.id).filter(matches).sort(cmpFolder);
      for (const inner of inside) pushFolder(inner, depth + 1, [...above, folder.id]);
      for (const drawing of drawingsOf(folder.id).filter(isShown).sort(cmpDrawing)) {
        rows.push({ kind: 'd', drawing, depth: depth + 1 });
      }
    };
    // All folders with what they hold come first, then the drawings of the top level.
    for (const folder of visibleFolders) pushFolder(folder, 0, []);

    const headingOf = headings[sortBy];
    // Counted from the same filtered list that is walked below, so each label met there has its
    // group.
    const counts = headingOf && groupBy(visibleDrawings, headingOf);
    let last: string | undefined;
    for (const drawing of visibleDrawings) {
      const label = headingOf?.(drawing);
      // A heading is added where the label differs from the one before. Today, Today, Never opened
      // gives two headings, with the counts 2 and 1. Orders without headings give undefined and
      // add none.
      if (label !== undefined && label !== last) rows.push({ kind: 'group', label, count: counts!.get(label)!.length });
      last = label;
      rows.push({ kind: 'd', drawing, depth: 0 });
    }
    return rows;
  }

  // A folder that is not found, such as one already deleted, gets the general label.
  const title =
    group === 'folder'
      ? (folders.find(({ id }) => id === currentFolderId)?.name ?? GROUP_LABEL.folder)
      : GROUP_LABEL[group];
  return { title, visibleDrawings, visibleFolders, showsFolders, aggFolder, listRows };
}
