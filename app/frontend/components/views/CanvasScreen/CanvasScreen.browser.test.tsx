/*
 * Runs the whole canvas screen in a browser against the engine and phone from the host folder,
 * from restoring a drawing to text, selection and the library. `Probe` sits inside the engine
 * provider and lends its holder to the tests, which then act through touches, keys and direct
 * engine calls and look at both page and engine. Stored drawings and settings outlive a single
 * test, so some tests build on what earlier ones left or clear it first. Most wait for the
 * recovery veil to go, because input before that makes no ink.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import { whenGate } from '#/lib/startup/bootGates';
import { type EngineHolder, EngineProvider, useEngine, VynKeyboardProvider } from '#/native-package';
import { TOOL_MODE } from '#/native-package/engineCodes';
import { CollabContext } from '#/state/collab/CollabProvider';
import { roomClient } from '#/state/collab/roomClient';
import { drawingStore } from '#/state/drawingStore';
import { AuthProvider } from '#/state/session/AuthContext';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { phone } from '../../../../../host/driver';
import { createEngine } from '../../../../../host/engine/createEngine';
import { finger } from '../../../../../host/views/testFinger';
import { settingsStore } from '../SettingsPanel/settingsStore';
import { CanvasScreen } from './CanvasScreen';
// Loaded before the tests begin, not within their time.
import '../DrawingScreen/Library';

let holder: EngineHolder;
/**
 * Asks the holder at every call, so after a restart it gives the new engine. Before there is one
 * the result is empty in spite of the `!`, hence the polls for it.
 */
const engine = () => holder.getEngine()!;

/**
 * Renders nothing; it exists because the hook works only below the provider.
 */
function Probe() {
  holder = useEngine();
  return null;
}

const openScreen = () =>
  render(
    <StyleProvider config={appStyleConfig}>
      <VynKeyboardProvider>
        <EngineProvider>
          <Probe />
          <CollabContext value={roomClient}>
            <AuthProvider>
              <PortalHost>
                <CanvasScreen />
              </PortalHost>
            </AuthProvider>
          </CollabContext>
        </EngineProvider>
      </VynKeyboardProvider>
    </StyleProvider>,
  );
afterEach(cleanup);

const veil = page.getByText('Recovering canvas…');
/**
 * Exact, so that a short name such as "Cut" or "Close" doesn't match a longer label.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/** Its page is a process of its own, which takes its time on a busy machine. */
const editorHasFocus = () => expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
/**
 * Strips the tags from the items' html. Items without html, such as strokes, drop out of the list.
 */
const texts = () =>
  JSON.parse(engine().getAllStrokesPayload!()).flatMap(
    ({ html }: { html?: string }) => html?.replace(/<[^>]*>/g, '') ?? [],
  );

test('takes no ink until the stored drawing is there, and shows it again on the next engine', async () => {
  // Replaced by the promise's own `done`, so the test decides when the storage answers.
  let storageAnswers = () => {};
  const storage = new Promise<void>((done) => {
    storageAnswers = done;
  });
  // Holds back just the first opening; the second one below asks the real store.
  vi.spyOn(drawingStore, 'whenHydrated').mockReturnValueOnce(storage);
  await openScreen();
  await expect.element(page.getByRole('status')).toBeVisible();
  await expect.poll(engine).toBeTruthy();
  // The clock stands nine seconds ahead until the gate opens. The veil has to outlast that gate,
  // since the storage still hasn't answered.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 9000);
  await whenGate('restored');
  clock.mockRestore();
  await expect.element(veil).toBeVisible();
  await finger.tap(100, 100);
  // The tap under the veil must leave no stroke, or it would mix with the drawing that is yet to
  // come.
  expect(engine().itemCount!()).toBe(0);

  storageAnswers();
  await expect.element(veil).not.toBeInTheDocument();
  // On a busy machine a tap lasts as long as a hold.
  engine().setLongPressDelay!(10);
  await finger.tap(100, 100);
  await expect.poll(() => engine().itemCount!()).toBe(1);

  // Kept for comparison, to make sure that the count below comes from a new engine and not from
  // this one.
  const first = engine();
  settingsStore.setNudgeFps(60);
  await cleanup();
  await openScreen();
  // Yields false while the old engine is still there, so a single poll waits for both the new
  // engine and its one restored item.
  await expect.poll(() => engine() !== first && engine().itemCount!()).toBe(1);
  // The quality that the user chose comes along.
  expect(engine().getNudgeFps!()).toBe(60);
});

test('a canvas that fails starts again, and gives up the third time', async () => {
  // An engine that can be created but fails to start its graphics, unlike the error further down,
  // where creating it fails already.
  const blind = createEngine();
  blind.initGLES = () => false;
  phone.answer('VynEngine', 'create', blind, 2);
  await openScreen();
  await expect.element(veil).not.toBeInTheDocument();
  // Nothing is drawn in this test: the item is the stroke that the test before left in storage, so
  // their order matters.
  await expect.poll(() => engine().itemCount!()).toBe(1);
  await cleanup();

  // However far apart the faults are: no engine has got ready in between.
  let now = Date.now();
  // Every look at the clock moves it on by 40 seconds, so giving up can't depend on the faults
  // coming close together.
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => {
    now += 40_000;
    return now;
  });
  // The list of calls also holds those from earlier openings, so only the difference counts.
  const before = phone.calls('VynEngine', 'create').length;
  phone.answer('VynEngine', 'create', new Error('Out of memory'));
  await openScreen();
  await expect.element(page.getByText("Canvas couldn't recover. Restart the app to continue.")).toBeVisible();
  expect(phone.calls('VynEngine', 'create').length - before).toBe(3);
  // Takes the error back; the tests that follow need an engine.
  phone.answer('VynEngine', 'create', undefined);
  clock.mockRestore();
});

test('texts are written, opened again untouched, and changed', async () => {
  await openScreen();
  await expect.element(veil).not.toBeInTheDocument();
  // However long a busy machine takes over a tap, it is no hold.
  engine().setLongPressDelay!(60);
  engine().setToolMode(TOOL_MODE.Text);
  await expect.element(page.getByText('Tap to place text')).toBeVisible();
  await finger.tap(60, 200);
  // An empty text can't be sent.
  await expect.element(button('Send')).toBeDisabled();
  // Keys typed before the editor has the focus would go to the page instead.
  await editorHasFocus();
  await userEvent.keyboard('Hello');
  // The text reaches the engine while it is being typed, before Send is pressed.
  await expect.poll(texts).toEqual(['Hello']);
  await button('Send').click();
  await expect.element(button('Send')).not.toBeInTheDocument();

  engine().setToolMode(TOOL_MODE.Text);
  // A little right of and below the first tap, so it hits the text that stands there and opens it
  // instead of placing a second one.
  await finger.tap(80, 230);
  await editorHasFocus();
  expect(texts()).toEqual(['Hello']);
  // Selects everything first, so the typing replaces the old text; the list must still hold a
  // single entry.
  await userEvent.keyboard('{Control>}a{/Control}Bye');
  await expect.poll(texts).toEqual(['Bye']);
});

test('on the smallest phone the text field stands in sight above the keyboard', async () => {
  await page.viewport(320, 568);
  await openScreen();
  await expect.element(veil).not.toBeInTheDocument();
  engine().setToolMode(TOOL_MODE.Text);
  await finger.tap(60, 200);
  await editorHasFocus();
  // A keyboard of 253 leaves 315 of the 568. Send has to end above that line, and the editor must
  // not be pushed out at the top.
  phone.keyboard(253, 0);
  await expect.poll(() => button('Send').element().getBoundingClientRect().bottom).toBeLessThan(568 - 253);
  await expect.poll(() => document.activeElement!.getBoundingClientRect().top).toBeGreaterThan(0);
  // Keyboard and window size would otherwise carry over into the next test.
  phone.keyboard(0, 0);
  await page.viewport(412, 915);
});

test('what is selected is grouped, cut, and pasted where the canvas is held', async () => {
  await openScreen();
  await expect.element(veil).not.toBeInTheDocument();
  // The tests before left items in the stored drawing, and the counts below need an empty canvas.
  engine().clearAll!();
  const ids = [50, 250].map((y) => engine().addRichText('Text', 60, y, 48, 0, 0, 0, 1, ''));
  engine().setToolMode(TOOL_MODE.Select);
  await expect.element(button('Lasso select')).toBeVisible();
  // Exactly one button is pressed, so the rectangle is the starting choice and the lasso is off.
  expect(page.getByRole('button', { pressed: true }).elements()).toEqual([button('Rectangle select').element()]);
  for (const id of ids) engine().selectionAddItem(id);
  await expect.element(page.getByTestId('tcxSelCount')).toHaveTextContent('2');

  await button('Stack').click();
  await button('Group objects').click();
  // A group counts as one selected item. With nothing more to group, the menu offers only to
  // ungroup it.
  await expect.element(page.getByTestId('tcxSelCount')).toHaveTextContent('1');
  await button('Stack').click();
  await expect.element(button('Group objects')).not.toBeInTheDocument();
  await button('Ungroup objects').click();
  expect(engine().itemCount!()).toBe(2);

  await button('Cut').click();
  // Both texts go, which shows that ungrouping left them selected.
  expect(engine().itemCount!()).toBe(0);
  // The spy still calls the real method, so the place can be checked and the items are pasted all
  // the same.
  const paste = vi.spyOn(engine(), 'selectionPasteAtScreen');
  // The finger stays down until the menu is there, and the menu has to survive its lifting.
  await finger.press(200, 400);
  await expect.element(page.getByRole('menuitem', { name: 'Paste' })).toBeVisible();
  await finger.lift();
  await page.getByRole('menuitem', { name: 'Paste' }).click();
  expect(paste.mock.calls.map((at) => at.map(Math.round))).toEqual([[200, 400]]);
  expect(engine().itemCount!()).toBe(2);
});

test('what the open library covers is out of reach of keys and screen readers', async () => {
  await openScreen();
  await expect.element(button('Menu')).toBeVisible();
  drawingStore.set('managerOpen', true);
  await expect.element(button('Close')).toBeVisible();
  // A search by role skips what is hidden from assistive technology, so the button may still be
  // mounted beneath the library.
  await expect.element(button('Menu')).not.toBeInTheDocument();
  const close = button('Close').element() as HTMLElement;
  // The starting point of the round: Tab is pressed until the focus is back here, and every stop
  // on the way must lie inside the modal.
  close.focus();
  // Once round.
  do {
    await userEvent.keyboard('{Tab}');
    expect(document.activeElement?.closest('[aria-modal="true"]')).toBeTruthy();
  } while (document.activeElement !== close);
  // Escape closes the library and makes the canvas's buttons reachable again.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Menu')).toBeVisible();
});
