/*
 * Checks how drawings, folders, categories and the clipboard act together on the one shared
 * `drawingStore`. The tests change it through the exported functions and then mostly compare
 * `tree()`, which turns the flat lists of folders and drawings into sorted paths, so a wrong
 * parent shows up as a wrong path. Clipboard tests also need an engine with `kvGet` and `kvSet`,
 * since a drawing's content lies outside the store.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  categoryColor,
  createDrawingMeta,
  drawingStore,
  findDrawing,
  moveDrawingsToFolder,
  patchDrawings,
  restoreDrawing,
  tagsOf,
  toggleDrawingTag,
} from './drawingStore';
import { createCategory, deleteCategory } from './drawings/categories';
import { clipboardStore, copyItem, cutItem, pasteClipboard } from './drawings/clipboard';
import { createFolder, deleteFolder, moveFoldersToFolder, restoreFolder, softDeleteFolder } from './drawings/folders';

// Categories and the clipboard are not reset and carry over between tests. The count of 6 in the
// first test therefore relies on no earlier test adding a category.
beforeEach(() => {
  drawingStore.set('list', []);
  drawingStore.set('folders', []);
  drawingStore.set('currentFolderId', '');
});

/** Every drawing and folder by its path, in alphabetical order. */
function tree() {
  const folders = drawingStore.get('folders');
  // Climbs from parent to parent until an id matches no folder. Folders that held each other would
  // make it recurse without end, so such a loop fails the test too.
  const path = (id: string): string => {
    const folder = folders.find((each) => each.id === id);
    return folder ? `${path(folder.parentId)}${folder.name}/` : '';
  };
  const drawings = drawingStore.get('list').map(({ name, folderId }) => path(folderId) + name);
  // Plain sort order puts a space before a slash, which is why 'outer copy/' precedes 'outer/' in
  // the lists below.
  return [...folders.map(({ id }) => path(id)), ...drawings].sort();
}

test('tags: one name in any case, and the single tag of old records counts until the first change', () => {
  createCategory(' mAth ');
  createCategory('Art');
  expect([drawingStore.get('categories').length, categoryColor('Art'), categoryColor('art')]).toEqual([
    6,
    '#ec4899',
    undefined,
  ]);

  const { id } = createDrawingMeta();
  patchDrawings([id], { category: 'Physics' });
  // The first change turns the old `category` into the first entry of `tags` and drops the field.
  toggleDrawingTag(id, 'Art');
  expect(findDrawing(id)).toMatchObject({ tags: ['Physics', 'Art'] });
  expect(findDrawing(id)).not.toHaveProperty('category');
  deleteCategory('Physics');
  toggleDrawingTag(id, 'Art');
  // Deleting Physics left only Art, and the second toggle took that away. In the other record an
  // empty `tags` list still wins over `category`, so Math does not come back.
  expect([tagsOf(findDrawing(id)!), tagsOf({ tags: [], category: 'Math' })]).toEqual([[], []]);
});

test('folders never end up inside themselves, and what they hold outlives them', () => {
  const outer = createFolder('outer');
  const inner = createFolder('inner', outer.id);
  createDrawingMeta('page', inner.id);
  // Both moves are refused: outer would land in its own child, and inner in itself.
  moveFoldersToFolder([outer.id, inner.id], inner.id);
  expect(tree()).toEqual(['outer/', 'outer/inner/', 'outer/inner/page']);

  drawingStore.set('currentFolderId', inner.id);
  // The page and the current folder both move up to the parent, outer, when inner goes.
  deleteFolder(inner.id);
  expect([tree(), drawingStore.get('currentFolderId')]).toEqual([['outer/', 'outer/page'], outer.id]);
  softDeleteFolder(outer.id);
  expect(drawingStore.get('currentFolderId')).toBe('');
});

test('what is made in, or returns to, a folder that is gone lies where it can be found', () => {
  const shelf = createFolder('shelf');
  const outer = createFolder('outer', shelf.id);
  const inner = createFolder('inner', outer.id);
  const page = createDrawingMeta('page', inner.id);
  patchDrawings([page.id], { deletedAt: 1 });
  softDeleteFolder(inner.id);
  // Now inner and outer are both gone, so the nearest folder left above the page is shelf.
  softDeleteFolder(outer.id);

  restoreDrawing(page.id);
  restoreFolder(inner.id);
  createDrawingMeta('new', outer.id);
  createFolder('lost', 'unknown');
  // `tree()` does not look at deletion marks, so outer is still listed although it was
  // soft-deleted. The folder with an unknown parent ends up at the top.
  expect(tree()).toEqual(['lost/', 'shelf/', 'shelf/inner/', 'shelf/new', 'shelf/outer/', 'shelf/page']);
});

test('copies take folders with all they hold, and drawings with what was saved; cutting moves', async () => {
  const disk = new Map<string, string>();
  const engine = {
    kvGet: async (key: string) => disk.get(key) ?? null,
    kvSet: (key: string, text: string) => void disk.set(key, text),
  };
  const outer = createFolder('outer');
  const inner = createFolder('inner', outer.id);
  const page = createDrawingMeta('page', inner.id);
  disk.set(`drawing:${page.id}`, 'content');

  copyItem('folder', outer.id);
  await pasteClipboard(engine);
  // The copied folder and the drawing get ' copy' added to their names, while the folder inside
  // keeps its own.
  expect(tree()).toEqual([
    'outer copy/',
    'outer copy/inner/',
    'outer copy/inner/page copy',
    'outer/',
    'outer/inner/',
    'outer/inner/page',
  ]);
  const copy = drawingStore.get('list').find(({ name }) => name === 'page copy')!;
  // The copy has its own id and thus its own key, so the content must have been written a second
  // time.
  expect(disk.get(`drawing:${copy.id}`)).toBe('content');

  const before = tree();
  cutItem('folder', outer.id);
  // Pasting outer into its own child changes no path, yet it still empties the clipboard.
  await pasteClipboard(engine, inner.id);
  expect([tree(), clipboardStore.get('item')]).toEqual([before, null]);
  cutItem('drawing', page.id);
  await pasteClipboard(engine, '');
  // Moves the copied page from 'outer copy/inner/' to outer, where it keeps the name 'page copy'.
  moveDrawingsToFolder([copy.id], outer.id);
  expect(tree()).toEqual(['outer copy/', 'outer copy/inner/', 'outer/', 'outer/inner/', 'outer/page copy', 'page']);
});
