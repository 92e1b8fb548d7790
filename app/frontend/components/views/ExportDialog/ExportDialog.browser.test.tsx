/*
 * Runs the real dialog in a browser against a fake engine, whose exports end only when a test
 * calls `finish`. Before each test a fresh engine is put in place, the dialog is opened through
 * its slot, and the setup waits until the preview's export has begun. Each test thus starts with
 * one export under way. Whatever reaches the share sheet is read back from its file into `shared`,
 * where the tests compare it.
 */
import { NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DoubleTapGuard } from '#/components/ui/DoubleTapGuard';
import { PortalHost } from '#/components/ui/Portal';
import {
  type EngineEventName,
  EngineProvider,
  installEngineEventMux,
  setVynValue,
  useEngine,
  type VynEngine,
  VynFs,
} from '#/native-package';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { ExportDialog } from './ExportDialog';

const SLOT = 'ui:dialogExport';
const shared: string[] = [];
/**
 * One spy serves the whole module; its behaviour is set again before each test, since one of them
 * replaces it.
 */
const shareFile = vi.spyOn(NativeModules.VynSystemModule, 'shareFile');

/** Exports the text `drawing` once `finish` is called. */
function createFakeEngine() {
  let error = '';
  // The resolvers of exports under way, oldest first; `finish` ends the one in front.
  const running: ((bytes: Uint8Array) => void)[] = [];
  const engine = {
    drawing: 'A',
    size: '30,20',
    // Does nothing until `setOnEvent` puts the listener in its place. After that a test calls it
    // to play an event of the engine.
    emit: (_name: EngineEventName, _payload: string) => {},
    setOnEvent(listener: (name: EngineEventName, payload: string) => void) {
      engine.emit = listener;
    },
    exportPixelSize: () => engine.size,
    exportDrawingAsync: vi.fn(() => new Promise<Uint8Array>((resolve) => running.push(resolve))),
    exportError: () => error,
    exportExt: () => 'png',
    // Giving up ends the export as a failure does, with an error text and no bytes.
    cancelExport: () => engine.finish('cancelled'),
    // The error is set before the promise resolves, so whoever waits for the bytes finds it there.
    // A failure resolves with zero bytes and doesn't reject. The text is taken from `drawing` now,
    // not when the export began.
    finish(failure = '') {
      error = failure;
      running.shift()?.(new TextEncoder().encode(failure ? '' : engine.drawing));
    },
  };
  return engine;
}

let engine: ReturnType<typeof createFakeEngine>;

function Holder() {
  // Set while rendering, and ahead of the dialog in the tree, because the dialog asks for the
  // engine during its own first render.
  useEngine().setEngine(engine as unknown as VynEngine);
  return null;
}

beforeEach(async () => {
  shared.length = 0;
  // The file is read at the moment of sharing, so `shared` holds contents, not addresses.
  shareFile.mockImplementation(async (uri) => void shared.push(await VynFs.readAsStringAsync(uri as string)));
  engine = createFakeEngine();
  installEngineEventMux(engine);
  setVynValue(SLOT, 1);
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <Holder />
        <DoubleTapGuard>
          <PortalHost>
            <ExportDialog openBind={SLOT} onClose={() => setVynValue(SLOT, 0)} />
          </PortalHost>
        </DoubleTapGuard>
      </EngineProvider>
    </StyleProvider>,
  );
  // A `finish` before this point would find no resolver and end nothing.
  await expect.poll(() => engine.exportDrawingAsync.mock.calls.length).toBe(1);
});

const saveButton = () => page.getByRole('button', { name: 'Save & Share' });
const save = () => saveButton().click();
/**
 * The size comes from the engine's `size`, and the one byte is the single letter in `drawing`.
 */
const previewIsDone = () => expect.element(page.getByText('30 × 20 px · 1 B · image/png')).toBeVisible();

test('the preview is saved as it is, and the next time the canvas as it is then', async () => {
  engine.finish();
  await previewIsDone();
  await save();
  await expect.poll(() => shared).toEqual(['A']);
  // Still the one export of the preview: saving has used its bytes.
  expect(engine.exportDrawingAsync).toHaveBeenCalledOnce();

  await page.getByRole('button', { name: 'Close' }).click();
  engine.drawing = 'B';
  setVynValue(SLOT, 1);
  await save();
  engine.finish();
  await expect.poll(() => shared).toEqual(['A', 'B']);
});

test('until the share sheet has come a second press shares nothing more', async () => {
  engine.finish();
  await previewIsDone();
  // True when the button, or something inside it, is the topmost element at its centre; anything
  // laid over it makes this false.
  const isBare = () => {
    const button = saveButton().element();
    const { x, y, width, height } = button.getBoundingClientRect();
    return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  };
  const atSharing = vi.fn();
  // Sharing resolves at once, but the look at the button waits for a timer, so the cover must
  // outlast the call itself.
  shareFile.mockImplementation(async () => void setTimeout(() => atSharing(isBare())));
  // The dialog may be on its way still, and the last test's press guarded.
  await expect.poll(isBare).toBe(true);
  await save();
  // Proves two things: there was one share, and the button was covered at that time.
  await expect.poll(() => atSharing.mock.calls).toEqual([[false]]);
  await expect.poll(isBare).toBe(true);
});

test('a finished preview is worth nothing once the canvas has changed', async () => {
  engine.finish();
  await previewIsDone();
  engine.drawing = 'B';
  // Tells the dialog of the change; the letter alone is swapped behind its back.
  engine.emit('itemAdded', '{}');
  await save();
  engine.finish();
  await expect.poll(() => shared).toEqual(['B']);
});

test('saving takes the engine from the preview, and can itself be given up', async () => {
  // The preview's export from the setup is still running at this press.
  await save();
  await expect.element(page.getByText('Saving…')).toBeVisible();
  // 0.426 is rounded to 43%, and the phase `walk` reads "Drawing…".
  engine.emit('exportProgress', '{"phase":"walk","fraction":0.426}');
  await expect.element(page.getByText('Drawing… 43%')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel export' }).click();
  await expect.element(page.getByRole('button', { name: 'Save & Share' })).toBeVisible();
  // Giving up is the user's wish, so the engine's error text must not appear as a failure.
  await expect.element(page.getByRole('alert').getByText('cancelled')).not.toBeInTheDocument();
  expect(shared).toEqual([]);
});

test('a failure is told in the dialog', async () => {
  engine.finish('Out of memory');
  await expect.element(page.getByText('Out of memory')).toBeVisible();
  // The picture is now too large and is refused before the engine is asked: the only export
  // counted below is that of the failed preview.
  engine.size = '10001,10000';
  await save();
  await expect.element(page.getByText('Export too large: 10001 × 10000 px.')).toBeVisible();
  expect(engine.exportDrawingAsync).toHaveBeenCalledOnce();
});
