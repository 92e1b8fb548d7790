/*
 * Runs the whole drawing library in a real browser, with a fresh engine for each test, and checks
 * it through what the user sees and what the stores hold. The setup makes two drawings, Notes and
 * then Sketch, and opens the library on top. The tests work through roles and labels, so a changed
 * label can break them. Stores live outside the rendered tree: what a test changes beyond the
 * setup it must put back itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { Toaster } from '#/components/ui/app/Toast';
import { PortalHost } from '#/components/ui/Portal';
import { addStroke } from '#/lib/drawingDocument/testDrawing';
import { attachVynStoreKv, EngineProvider, setVynValue, useEngine, type VynEngine } from '#/native-package';
import { CollabProvider } from '#/state/collab/CollabProvider';
import { collabStore } from '#/state/collab/collabStore';
import { createDrawingMeta, drawingStore, findDrawing } from '#/state/drawingStore';
import { loadDrawing } from '#/state/drawings/activeDrawing';
import { clipboardStore } from '#/state/drawings/clipboard';
import { createFolder } from '#/state/drawings/folders';
import { AuthProvider } from '#/state/session/AuthContext';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { phone } from '../../../../../host/driver';
import { createEngine } from '../../../../../host/engine/createEngine';
import { finger, mouse } from '../../../../../host/views/testFinger';
import { holdTimers } from '../../../../../host/views/testTimer';
import { DrawingScreen } from './DrawingScreen';
import { clearSelection, drawingsPrefsStore, drawingsUiStore, navigateTo } from './libraryStores';
import { HOLD_MS, TAP_MS } from './press';
// Loaded before the tests begin, not within their time.
import './Library';

let engine: VynEngine;

/**
 * Hands the test's engine to the provider. It must be rendered inside EngineProvider and before
 * the screen, which needs the engine.
 */
function Holder() {
  useEngine().setEngine(engine);
  return null;
}

const show = () =>
  render(
    <StyleProvider config={appStyleConfig}>
      <AuthProvider>
        <CollabProvider>
          <EngineProvider>
            <Holder />
            <PortalHost>
              <DrawingScreen />
              <Toaster />
            </PortalHost>
          </EngineProvider>
        </CollabProvider>
      </AuthProvider>
    </StyleProvider>,
  );

/**
 * Exact, so that Notes does not also match the checkbox-like label of a longer name.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const entry = (name: string) => page.getByRole('menuitem', { name, exact: true });
/**
 * Names in list order, newest first, with trashed ones in brackets: (Sketch), Notes.
 */
const names = () => drawingStore.get('list').map(({ name, deletedAt }) => (deletedAt ? `(${name})` : name));

/**
 * Window coordinates, as the finger and mouse helpers press at a point and not on an element.
 */
function centreOf(target: Locator): [number, number] {
  const { x, y, width, height } = target.element().getBoundingClientRect();
  return [x + width / 2, y + height / 2];
}

async function openMenu(target: Locator) {
  await target.click({ button: 'right' });
}

// The lists are emptied after hydration, so that stored entries cannot arrive later and mix with
// the two drawings made here.
beforeEach(async () => {
  engine = createEngine();
  attachVynStoreKv(engine);
  await drawingStore.whenHydrated();
  for (const key of ['list', 'folders'] as const) drawingStore.set(key, []);
  // The engine is not cleared in between: Notes is saved with one stroke, Sketch with two. Sketch
  // comes last and so stays the active drawing.
  for (const name of ['Notes', 'Sketch']) {
    const { id } = createDrawingMeta(name);
    addStroke(engine);
    drawingStore.set('activeId', id);
    engine.saveDocumentToKv!(`drawing:${id}`);
  }
  drawingStore.set('managerOpen', true);
  clearSelection();
  navigateTo('all');
});
// Unmounts first, then leaves the room, which would otherwise lock the canvas for the next test.
afterEach(async () => {
  await cleanup();
  collabStore.setState({ isInRoom: false });
});

test('a tap opens, a rest does nothing, a hold shows the menu, and with a selection a tap selects', async () => {
  await show();
  const notes = button('Notes');
  await expect.element(notes).toBeVisible();
  const place = centreOf(notes);
  // In a browser a press begins late.
  const pressDelay = 50;
  // Counted from the touch: 50 ms until the press begins, then the time within which a lift still
  // counts as a tap.
  const tapEnd = pressDelay + TAP_MS;
  const timers = holdTimers(HOLD_MS, tapEnd);
  await finger.press(...place);
  // One millisecond past the delay, so that the press has begun before the tap's time is made to
  // run out. The lift then comes too late for a tap and too early for a hold.
  await new Promise((resolve) => setTimeout(resolve, pressDelay + 1));
  timers.fire(tapEnd);
  await finger.lift();
  expect(drawingStore.get('managerOpen')).toBe(true);

  await finger.press(...place);
  // Runs the hold at once instead of waiting for it; the menu must appear before the finger is
  // lifted.
  timers.fire(HOLD_MS);
  await expect.element(entry('Open with Gallery')).toBeVisible();
  await finger.lift();
  await entry('Rename').click();
  await userEvent.keyboard('Physics{Enter}');
  await expect.element(button('Physics')).toBeVisible();

  const tapPhysics = () => finger.tap(...centreOf(button('Physics')));
  // With Sketch selected, a tap on Physics adds it and a second one takes it out. Once Sketch is
  // unticked nothing is selected, and the third tap opens the drawing.
  await page.getByRole('checkbox', { name: 'Select Sketch' }).click();
  await tapPhysics();
  await expect.poll(() => drawingsUiStore.get('selectedIds')).toHaveLength(2);
  await tapPhysics();
  await page.getByRole('checkbox', { name: 'Select Sketch' }).click();
  await tapPhysics();
  await expect.poll(() => drawingStore.get('managerOpen')).toBe(false);
  expect(findDrawing(drawingStore.get('activeId'))?.name).toBe('Physics');
  timers.release();
});

test('the trash gives back, asks before it is emptied, and deletes one drawing only by its typed name', async () => {
  await show();
  // Notes is selected before it goes to the trash, to show that trashing also removes it from the
  // selection.
  await page.getByRole('checkbox', { name: 'Select Notes' }).click();
  for (const name of ['Notes', 'Sketch']) {
    await openMenu(button(name));
    await entry('Move to Trash').click();
  }
  // Nobody is left to unselect it.
  expect([names(), drawingsUiStore.get('selectedIds')]).toEqual([['(Sketch)', '(Notes)'], []]);

  navigateTo('trash');
  // A trashed drawing asks before it opens; agreeing restores it as well, while Sketch stays in
  // the trash.
  await button('Notes').click();
  await button('Open').click();
  await expect.poll(() => drawingStore.get('managerOpen')).toBe(false);
  expect(names()).toEqual(['(Sketch)', 'Notes']);

  drawingStore.set('managerOpen', true);
  await openMenu(button('Sketch'));
  await entry('Delete Forever').click();
  await page.getByPlaceholder('Type Delete Sketch').fill('Delete Sketch');
  await userEvent.keyboard('{Enter}');
  await expect.poll(names).toEqual(['Notes']);

  // Puts the remaining drawing in the trash directly through the store; any deletedAt other than 0
  // counts.
  drawingStore.set('list', [{ ...drawingStore.get('list')[0]!, deletedAt: 1 }]);
  await button('Empty Trash').click();
  await button('Keep the trash').click();
  expect(names()).toHaveLength(1);
  await button('Empty Trash').click();
  await button('Confirm emptying').click();
  await expect.poll(names).toEqual([]);
});

test.each([
  [412, 915],
  [1280, 800],
])(
  'in a window %i wide a folder comes back from the trash too, and then there is nothing to empty',
  async (width, height) => {
    await page.viewport(width, height);
    createFolder('School');
    await show();
    // The last match is taken, since more than one button may bear the folder's name.
    await openMenu(button('School').last());
    await entry('Move to Trash').click();
    navigateTo('trash');
    await openMenu(button('School').last());
    await entry('Restore').click();
    await expect.element(page.getByText('Trash is empty')).toBeVisible();
    await expect.element(button('Empty Trash')).toBeDisabled();
    // The key itself must be gone, not merely set to undefined.
    expect(drawingStore.get('folders')[0]).not.toHaveProperty('deletedAt');
    // The window size outlasts a test, so it goes back to the narrow one.
    await page.viewport(412, 915);
  },
);

test('a room keeps its canvas: nothing here opens, starts or trashes a drawing on it', async () => {
  // Sketch is the active drawing and thus the room's canvas. The test tries to open another, to
  // trash it from its menu, to start a new one and to trash it through the selection.
  collabStore.setState({ isInRoom: true });
  const activeId = drawingStore.get('activeId');
  await show();
  await button('Notes').click();
  await expect.element(page.getByText('Leave the room first')).toBeVisible();
  await openMenu(button('Sketch'));
  await entry('Move to Trash').click();
  await button('New Drawing').click();
  await userEvent.keyboard('Third{Enter}');
  await page.getByRole('checkbox', { name: 'Select Sketch' }).click();
  await button('More').click();
  await button('Move to Trash').click();
  // No Third in the list, nothing in brackets, the same active drawing, and still the two strokes
  // from the setup on the canvas.
  expect([names(), drawingStore.get('activeId'), engine.itemCount!()]).toEqual([['Sketch', 'Notes'], activeId, 2]);
});

test('a link to what is not there changes nothing, one to a drawing opens it', async () => {
  setVynValue('collab:engineReady', 1);
  await show();
  // Newest first. Sketch is already active, so the link goes to Notes, where opening makes a
  // visible difference.
  const [sketch, notes] = drawingStore.get('list');
  phone.openLink('vyn://brellowmarsh/drawing/unknown');
  await expect.element(page.getByText("This drawing isn't in your library")).toBeVisible();
  expect([drawingStore.get('managerOpen'), drawingStore.get('activeId')]).toEqual([true, sketch!.id]);

  phone.openLink(`vyn://brellowmarsh/drawing/${notes!.id}`);
  await expect.poll(() => drawingStore.get('activeId')).toBe(notes!.id);
  expect(drawingStore.get('managerOpen')).toBe(false);
});

test('a tag that is deleted hides nothing any more', async () => {
  drawingStore.set('categories', [{ name: 'Physics', color: '#3b82f6' }]);
  await show();
  await openMenu(button('Notes'));
  await page.getByRole('checkbox', { name: 'Physics', exact: true }).click();
  await userEvent.keyboard('{Escape}');
  // Only Notes has the tag, so the filter hides Sketch. Deleting the tag must lift the filter too,
  // or Sketch would stay hidden by a tag that no longer exists.
  await button('Filter by tag').click();
  await page.getByRole('checkbox', { name: 'Filter by Physics' }).click();
  await expect.element(button('Sketch')).not.toBeInTheDocument();
  await button('Delete tag Physics').click();
  await expect.element(button('Sketch')).toBeInTheDocument();
  expect(findDrawing(drawingStore.get('list')[1]!.id)).toMatchObject({ name: 'Notes', tags: [] });
});

test('what fails says so, once, and the library can be used again', async () => {
  await show();
  // Makes each write to storage fail. The spy sits on this test's engine, which the next setup
  // replaces.
  vi.spyOn(engine, 'kvSet').mockImplementation(() => {
    throw new Error('full');
  });
  await openMenu(button('Notes'));
  await entry('Duplicate').click();
  // The locator must match exactly one element, so a second message of the same text would fail
  // here.
  await expect.element(page.getByText('Not everything could be copied')).toBeVisible();
  expect(names()).toEqual(['Sketch', 'Notes']);
  // status is the role of the busy scrim: it must go away after a failure too, or it would cover
  // the library.
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
  await openMenu(button('Notes'));
  await entry('Copy').click();
  expect(clipboardStore.get('item')).toMatchObject({ mode: 'copy' });
});

test('after the open drawing was deleted, opening another leaves no empty one behind', async () => {
  await show();
  await openMenu(button('Sketch'));
  await entry('Move to Trash').click();
  await button('Notes').click();
  await expect.poll(() => drawingStore.get('managerOpen')).toBe(false);
  expect(names()).toEqual(['(Sketch)', 'Notes']);
  // The first entry is the trashed Sketch. Loading it after Notes must not add a third drawing to
  // the list.
  await loadDrawing(engine, drawingStore.get('list')[0]!.id);
  expect(names()).toHaveLength(2);
});

test('the table sorts, shows more columns, resizes them and opens folders in place', async () => {
  await page.viewport(1280, 800);
  const { id } = createFolder('School');
  createDrawingMeta('Inside', id);
  drawingsPrefsStore.set('viewMode', 'list');
  await show();
  await button('Sort by Name').click();
  await button('Expand School').click();
  await expect.element(button('Inside')).toBeVisible();
  // Names stand in the expected order, with Inside right below its folder. The tops must therefore
  // already ascend, which the next check tests against a sorted copy.
  const rows = () =>
    ['School', 'Inside', 'Notes', 'Sketch'].map((name) => button(name).last().element().getBoundingClientRect().top);
  expect(rows()).toEqual([...rows()].sort((a, b) => a - b));

  await openMenu(button('Sort by Name'));
  await page.getByRole('checkbox', { name: 'Created', exact: true }).click();
  await userEvent.keyboard('{Escape}');
  // Created is placed before recent and not at the end, so columns keep a set order whatever the
  // order of ticking.
  expect(drawingsPrefsStore.get('tableColumns')).toEqual(['size', 'type', 'created', 'recent']);

  const sizeHead = button('Sort by Size');
  const [x, y] = centreOf(sizeHead);
  const handle = document.getElementById('it:div:name')!.getBoundingClientRect();
  // Goes 40 and then 10 px to the right, 50 in all. Name ends at 350, and the head of Size, which
  // follows it, moves by the same 50.
  await mouse.drag([handle.x + 12, y], [handle.x + 52, y], [handle.x + 62, y]);
  await expect.poll(() => drawingsPrefsStore.get('tableColWidths')).toEqual({ name: 350 });
  await expect.poll(() => centreOf(sizeHead)[0]).toBeCloseTo(x + 50, 0);
  // The setup does not reset the view mode, so the table would otherwise stay on for later tests.
  drawingsPrefsStore.set('viewMode', 'grid');
  await page.viewport(412, 915);
});
