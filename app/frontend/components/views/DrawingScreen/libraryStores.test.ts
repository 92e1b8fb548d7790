/*
 * Checks the library's history, sorting and table columns on the real stores: each test calls the
 * exported actions and reads the state back. The stores are shared between the tests and only the
 * history is reset before each, so the sorting and column tests rely on the stores' defaults.
 */
import { beforeEach, expect, test } from 'vitest';
import { drawingStore } from '#/state/drawingStore';
import {
  drawingsPrefsStore,
  drawingsUiStore,
  goBack,
  goForward,
  navigateTo,
  setSortBy,
  setTableColWidth,
  sortByColumn,
  toggleTableColumn,
} from './libraryStores';

const here = () => `${drawingsUiStore.get('activeGroup')} ${drawingStore.get('currentFolderId')}`.trim();
const history = () => drawingsUiStore.get('navStack').map(({ group, folderId }) => group + folderId);

beforeEach(() => {
  drawingsUiStore.set('navStack', [{ group: 'all', folderId: '' }]);
  drawingsUiStore.set('navIndex', 0);
});

test('the history goes back and forth, forgets what was ahead, and never grows beyond fifty places', () => {
  // The second 'recent' adds nothing, so the places are all, recent and trash.
  for (const group of ['recent', 'recent', 'trash'] as const) navigateTo(group);
  goBack();
  expect(here()).toBe('recent');
  goForward();
  expect(here()).toBe('trash');
  goBack();
  goBack();
  // One step more than there are places behind; it must stay at the first.
  goBack();
  navigateTo('folder', '1');
  goForward();
  expect([here(), history()]).toEqual(['folder 1', ['all', 'folder1']]);

  // These 59 folders make 61 places with the two already there; the last fifty are folders 11 to
  // 60.
  for (let folder = 2; folder <= 60; folder++) navigateTo('folder', String(folder));
  for (let step = 0; step < 60; step++) goBack();
  expect([here(), history().length]).toEqual(['folder 11', 50]);
});

test('a column sorts its own way first, then the other', () => {
  const sort = () => `${drawingsPrefsStore.get('sortBy')} ${drawingsPrefsStore.get('sortDir')}`;
  const seen = (['name', 'name', 'size'] as const).map((key) => {
    sortByColumn(key);
    return sort();
  });
  setSortBy('name');
  expect([...seen, sort()]).toEqual(['name asc', 'name desc', 'size desc', 'name asc']);
});

test('columns keep their order and their limits', () => {
  // Size goes and comes back in its old place, not at the end.
  for (const key of ['tags', 'size', 'size'] as const) toggleTableColumn(key);
  expect(drawingsPrefsStore.get('tableColumns')).toEqual(['size', 'type', 'tags', 'recent']);
  setTableColWidth('size', 20);
  setTableColWidth('name', 1000);
  // Rounded to 360, which is just the limit.
  setTableColWidth('tags', 359.6);
  expect(drawingsPrefsStore.get('tableColWidths')).toEqual({ size: 48, name: 800, tags: 360 });
});
