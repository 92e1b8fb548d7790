/** How the library is looked at: what lasts (`drawingsPrefsStore`) and what a launch begins anew (`drawingsUiStore`). */
import { createVynStore } from '#/native-package';
import { drawingStore } from '#/state/drawingStore';

export type LibraryGroup = 'all' | 'recent' | 'favorites' | 'trash' | 'folder';
export type LibrarySortKey = 'recent' | 'name' | 'items' | 'size' | 'type' | 'created' | 'opened' | 'tags';
export type SortDir = 'asc' | 'desc';
export type ViewMode = 'grid' | 'list';
/** Of the table; the name column always shows. */
export type TableColumn = Exclude<LibrarySortKey, 'name'>;

/** A place that was visited. */
export interface LibraryNavEntry {
  group: LibraryGroup;
  /** "" in every group but "folder". */
  folderId: string;
}

export const GROUP_LABEL: Readonly<Record<LibraryGroup, string>> = {
  all: 'My Drawings',
  recent: 'Recent',
  favorites: 'Favorites',
  trash: 'Trash',
  folder: 'Folder',
};

/** In the order in which they are offered. */
export const SORT_LABEL: Readonly<Record<LibrarySortKey, string>> = {
  recent: 'Modified',
  name: 'Name',
  items: 'Items',
  size: 'Size',
  type: 'Type',
  created: 'Created',
  opened: 'Last Opened',
  tags: 'Tags',
};

/**
 * The direction a key starts with: times and amounts from the largest down, words from A on.
 */
export const DEFAULT_DIR: Readonly<Record<LibrarySortKey, SortDir>> = {
  recent: 'desc',
  name: 'asc',
  items: 'desc',
  size: 'desc',
  type: 'asc',
  created: 'desc',
  opened: 'desc',
  tags: 'asc',
};

/**
 * The shown columns stand in this order, whatever the order in which they were turned on.
 */
export const TABLE_COLUMN_ORDER: readonly TableColumn[] = [
  'size',
  'items',
  'type',
  'tags',
  'created',
  'opened',
  'recent',
];

export const TABLE_COLUMN_DEFAULT_W: Readonly<Record<TableColumn | 'name', number>> = {
  name: 300,
  size: 78,
  items: 64,
  type: 82,
  tags: 120,
  created: 118,
  opened: 118,
  recent: 128,
};

export const COLUMN_MIN_W = 48;
/**
 * Together with `COLUMN_MIN_W` the range that `setTableColWidth` keeps. The name column may grow
 * wider than the others.
 */
export const maxColumnWidth = (key: string) => (key === 'name' ? 800 : 360);

const LONGEST_HISTORY = 50;

export const drawingsPrefsStore = createVynStore(
  'drawingsPrefs',
  {
    sortBy: 'recent' as LibrarySortKey,
    sortDir: 'desc' as SortDir,
    viewMode: 'grid' as ViewMode,
    tableColumns: ['size', 'type', 'recent'] as TableColumn[],
    /** What the user has set, the name column's too. */
    tableColWidths: {} as Partial<Record<TableColumn | 'name', number>>,
    railCollapsed: false,
  },
  { persist: true },
);

/**
 * `navIndex` points at the current place in `navStack`; what lies after it can be gone forward to.
 * `visit` copies that place into `activeGroup` here and into `currentFolderId` of the drawing
 * store, so go through `navigateTo`, `goBack` or `goForward` and do not set those by hand.
 */
export const drawingsUiStore = createVynStore('drawingsUi', {
  activeGroup: 'all' as LibraryGroup,
  searchQuery: '',
  searchOpen: false,
  tagFilter: [] as string[],
  navStack: [{ group: 'all', folderId: '' }] as LibraryNavEntry[],
  navIndex: 0,
  selectedIds: [] as string[],
  selectedFolderIds: [] as string[],
  expandedFolderIds: [] as string[],
});

const prefs = drawingsPrefsStore;
const ui = drawingsUiStore;

export const useSortBy = () => prefs.use('sortBy');
export const useSortDir = () => prefs.use('sortDir');
export const useViewMode = () => prefs.use('viewMode');
export const useRailCollapsed = () => prefs.use('railCollapsed');
export const useTableColumns = () => prefs.use('tableColumns');
export const useTableColWidths = () => prefs.use('tableColWidths');
export const useActiveGroup = () => ui.use('activeGroup');
export const useSearchQuery = () => ui.use('searchQuery');
export const useSearchOpen = () => ui.use('searchOpen');
export const useTagFilter = () => ui.use('tagFilter');
export const useSelectedIds = () => ui.use('selectedIds');
export const useSelectedFolderIds = () => ui.use('selectedFolderIds');
export const useExpandedFolderIds = () => ui.use('expandedFolderIds');
export const useCanGoBack = () => ui.use('navIndex') > 0;
/**
 * The last index is one less than the length, so a history with one place leads nowhere.
 */
export const useCanGoForward = () => ui.use('navIndex') < ui.use('navStack').length - 1;

/**
 * The one step behind every move through the history: it sets index, group and folder together, so
 * they agree once it returns. The index must lie within the stack, as nothing is checked here; the
 * three callers see to that.
 */
function visit(index: number) {
  const { group, folderId } = ui.get('navStack')[index]!;
  ui.set('navIndex', index);
  ui.set('activeGroup', group);
  drawingStore.set('currentFolderId', folderId);
}

/** Goes somewhere new; where one could have gone forward to is forgotten. */
export function navigateTo(group: LibraryGroup, folderId = '') {
  const index = ui.get('navIndex');
  const stack = ui.get('navStack');
  const here = stack[index];
  // Going to where one already is adds no second entry, and also keeps the places ahead.
  if (here?.group === group && here.folderId === folderId) return;
  // Keeps the stack up to the current place, adds the new one and drops the oldest beyond the
  // limit. With three places and index 0, two remain: the first and the new one. With fifty and
  // index 49, the 51 are cut to the last fifty.
  const next = [...stack.slice(0, index + 1), { group, folderId }].slice(-LONGEST_HISTORY);
  // Before `visit`, which reads the new place from the store. The new index comes from the length
  // after cutting, since dropping the oldest shifts all the others.
  ui.set('navStack', next);
  visit(next.length - 1);
}

/**
 * Only the index moves; the places ahead stay in the stack for `goForward`. At the first place
 * nothing happens.
 */
export function goBack() {
  const index = ui.get('navIndex');
  if (index > 0) visit(index - 1);
}

export function goForward() {
  const index = ui.get('navIndex');
  if (index < ui.get('navStack').length - 1) visit(index + 1);
}

/**
 * The direction starts anew with each call, even when the key stays the same; turning it round is
 * up to `sortByColumn`.
 */
export function setSortBy(key: LibrarySortKey) {
  prefs.set('sortBy', key);
  prefs.set('sortDir', DEFAULT_DIR[key]);
}

/** The column that sorts already turns round. */
export function sortByColumn(key: LibrarySortKey) {
  // From 'recent', pressing name, name and size gives name asc, name desc and size desc.
  if (key !== prefs.get('sortBy')) setSortBy(key);
  else prefs.set('sortDir', prefs.get('sortDir') === 'asc' ? 'desc' : 'asc');
}

export const setViewMode = (mode: ViewMode) => prefs.set('viewMode', mode);
export const toggleRail = () => prefs.set('railCollapsed', !prefs.get('railCollapsed'));

/**
 * A column that is added is not appended: the list is built again from `TABLE_COLUMN_ORDER`.
 * Adding 'tags' to size, type and recent gives size, type, tags, recent.
 */
export function toggleTableColumn(key: TableColumn) {
  const shown = prefs.get('tableColumns');
  const isShown = shown.includes(key);
  prefs.set(
    'tableColumns',
    isShown
      ? shown.filter((column) => column !== key)
      : TABLE_COLUMN_ORDER.filter((column) => column === key || shown.includes(column)),
  );
}

export function setTableColWidth(key: TableColumn | 'name', width: number) {
  // Rounded first, then held within the limits: 359.6 becomes 360, 20 becomes 48, and 1000 becomes
  // 800 for the name column but 360 for any other.
  const held = Math.min(maxColumnWidth(key), Math.max(COLUMN_MIN_W, Math.round(width)));
  // A new object with the other widths carried over; the stored one is not changed in place.
  prefs.set('tableColWidths', { ...prefs.get('tableColWidths'), [key]: held });
}

export const setSearchQuery = (text: string) => ui.set('searchQuery', text);
export function setSearchOpen(open: boolean) {
  ui.set('searchOpen', open);
  // Otherwise the list would still be filtered by a text that the closed search no longer shows.
  if (!open) setSearchQuery('');
}

/**
 * The keys whose value is a list of strings, so that one `toggle` serves them all.
 */
type ListKey = 'tagFilter' | 'selectedIds' | 'selectedFolderIds' | 'expandedFolderIds';

/**
 * Removes the entry if it is there, else adds it at the end. Either way the store gets a new
 * array, and the old one remains as it was for whoever still holds it.
 */
function toggle(key: ListKey, entry: string) {
  const list = ui.get(key);
  ui.set(key, list.includes(entry) ? list.filter((each) => each !== entry) : [...list, entry]);
}

export const toggleTagFilter = (tag: string) => toggle('tagFilter', tag);
export const clearTagFilter = () => ui.set('tagFilter', []);
export const toggleSelected = (id: string) => toggle('selectedIds', id);
export const toggleSelectedFolder = (id: string) => toggle('selectedFolderIds', id);
export const toggleFolderExpanded = (id: string) => toggle('expandedFolderIds', id);
export const setSelectedIds = (ids: string[]) => ui.set('selectedIds', ids);
export const setSelectedFolderIds = (ids: string[]) => ui.set('selectedFolderIds', ids);
/**
 * Drawings and folders are selected in separate lists, and both have to go.
 */
export function clearSelection() {
  setSelectedIds([]);
  setSelectedFolderIds([]);
}

/** What was trashed, restored or deleted is no longer where it was selected. */
export function deselect(ids: readonly string[]) {
  // The ids may be of drawings or of folders, so both lists are searched.
  for (const key of ['selectedIds', 'selectedFolderIds'] as const) {
    const selected = ui.get(key);
    const left = selected.filter((id) => !ids.includes(id));
    // A list that lost nothing is not written again.
    if (left.length < selected.length) ui.set(key, left);
  }
}
