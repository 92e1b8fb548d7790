/*
 * Runs `listLibrary` on one small library and compares the outcome as text. `list` fills in a
 * plain view, of which each case changes a few fields; `shown` puts the title before the folders
 * and drawings, and `rows` writes the table's rows with two spaces for each level. The fixtures
 * are shared, so changing one moves the expected results of many cases.
 */
import { expect, test } from 'vitest';
import type { DrawingMeta, FolderMeta } from '#/state/drawingStore';
import { type LibraryView, listLibrary } from './listing';

const NOW = Date.now();
const DAY = 86_400_000;

const drawing = (id: string, fields: Partial<DrawingMeta> = {}): DrawingMeta => ({
  id,
  name: id,
  folderId: '',
  createdAt: NOW,
  updatedAt: NOW,
  ...fields,
});
const folder = (id: string, fields: Partial<FolderMeta> = {}): FolderMeta => ({
  id,
  name: id,
  parentId: '',
  createdAt: 1,
  ...fields,
});

/**
 * 'Smart sketch' is just too old for Recent. The drawing in the trashed folder is not deleted
 * itself, so Recent lists it although the top level does not.
 */
const drawings = [
  drawing('b', { itemCount: 1, tags: ['Physics'], vynSize: 10 }),
  drawing('a', { itemCount: 1, starred: true, lastOpenedAt: NOW }),
  drawing('Smart sketch', { updatedAt: NOW - 31 * DAY, tags: ['Math'] }),
  drawing('deep', { folderId: 'Inner', vynSize: 5, updatedAt: NOW + 9 }),
  drawing('in trashed folder', { folderId: 'Old' }),
  drawing('gone', { deletedAt: NOW, starred: true, tags: ['Math'] }),
];
/**
 * 'Old' is in the trash, so 'Notes' counts nothing; 'Sketches' gets its size from 'deep', one
 * folder further in.
 */
const folders = [
  folder('Sketches'),
  folder('Notes'),
  folder('Inner', { parentId: 'Sketches' }),
  folder('Old', { deletedAt: NOW, parentId: 'Notes' }),
];

const list = (view: Partial<LibraryView>) =>
  listLibrary({
    drawings,
    folders,
    group: 'all',
    currentFolderId: '',
    search: '',
    tagFilter: [],
    sortBy: 'name',
    sortDir: 'asc',
    expandedFolderIds: [],
    ...view,
  });

const shown = (view: Partial<LibraryView>) => {
  const { title, visibleFolders, visibleDrawings } = list(view);
  return `${title}: ${[...visibleFolders, ...visibleDrawings].map(({ name }) => name).join(', ')}`;
};

// The search ignores case, wide letters and the space in front. The tag filter leaves folders
// alone. By size, 'Sketches' with 5 comes before 'Notes' with 0, and b with 10 before the two
// drawings that have no size and so go by name.
test.each<[string, Partial<LibraryView>]>([
  ['My Drawings: Notes, Sketches, a, b, Smart sketch', {}],
  ['Inner: deep', { group: 'folder', currentFolderId: 'Inner' }],
  ['Folder: ', { group: 'folder', currentFolderId: 'unknown' }],
  ['Recent: a, b, deep, in trashed folder', { group: 'recent' }],
  ['Favorites: a', { group: 'favorites' }],
  ['Trash: Old, gone', { group: 'trash' }],
  ['My Drawings: Smart sketch', { search: ' ＡRT' }],
  ['My Drawings: Notes, Sketches, b, Smart sketch', { tagFilter: ['Math', 'Physics'] }],
  // Equals stand by name whatever the direction.
  ['My Drawings: Sketches, Notes, a, b, Smart sketch', { sortBy: 'items', sortDir: 'desc' }],
  ['My Drawings: Sketches, Notes, b, a, Smart sketch', { sortBy: 'size', sortDir: 'desc' }],
  ['My Drawings: Notes, Sketches, Smart sketch, b, a', { sortBy: 'tags' }],
  ['My Drawings: Notes, Sketches, Smart sketch, a, b', { sortBy: 'recent' }],
])('%s', (expected, view) => expect(shown(view)).toBe(expected));

const rows = (view: Partial<LibraryView>) =>
  list(view)
    .listRows()
    .map((row) => {
      if (row.kind === 'group') return `[${row.label} ${row.count}]`;
      if (row.kind === 'd') return `${'  '.repeat(row.depth)}${row.drawing.name}`;
      return `${'  '.repeat(row.depth)}${row.folder.name}/ ${row.count} ${row.size}`;
    });

// The count is of what lies directly inside: 'Sketches' has 1, the folder 'Inner', but the size 5
// from the drawing below that. Headings begin only after the folders. In the trash 'Old' stays
// closed although it is among the expanded ones.
test('the table opens folders in place, and puts headings over what is sorted by time or tag', () => {
  expect(rows({ expandedFolderIds: ['Sketches', 'Inner'], sortBy: 'opened', sortDir: 'desc' })).toEqual([
    'Sketches/ 1 5',
    '  Inner/ 1 5',
    '    deep',
    'Notes/ 0 0',
    '[Today 1]',
    'a',
    '[Never opened 2]',
    'b',
    'Smart sketch',
  ]);
  expect(rows({ group: 'trash', expandedFolderIds: ['Old'] })).toEqual(['Old/ 1 0', 'gone']);
});

test('folders that lie in each other are listed, not followed for ever', () => {
  // Each is the other's parent. Below x lies y, in it x, and in that y again, which is listed but
  // no longer opened.
  const loop = [folder('x', { parentId: 'y' }), folder('y', { parentId: 'x' })];
  const view = { folders: loop, group: 'folder', currentFolderId: 'x', expandedFolderIds: ['x', 'y'] } as const;
  expect(rows(view)).toEqual(['y/ 1 0', '  x/ 1 0', '    y/ 1 0']);
});
