/*
 * Checks how the canvas component starts, resizes and ends its engine, in a real browser with a
 * fake engine behind the host driver. Each test begins with the engine created but held back at
 * the boot prefs; calling finishPrefs lets the start go on. The fake writes its calls to one log,
 * so the tests can compare order as well as arguments.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { type BootPrefs, readBootPrefs } from '#/lib/bootPrefs';
import { phone } from '../../../../../host/driver';
import { currentSurface } from '../../../../../host/views/surface';
import VynCanvasWebGPU from './VynCanvasWebGPU';

// Spying keeps the module's real functions, and beforeEach replaces just one call of
// readBootPrefs.
vi.mock('#/lib/bootPrefs', { spy: true });

const onReady = vi.fn();
const onFault = vi.fn();
let finishPrefs: () => void;
let setWidth: (width: number) => void;
let engine: Record<string, ReturnType<typeof vi.fn>>;
/** The calls so far, in their order. */
let log: string[];

function Canvas() {
  const [width, set] = useState(300);
  useEffect(() => {
    // Hands the state setter out, so a test can change the width from outside the component.
    setWidth = set;
  }, []);
  return (
    <View style={{ width, height: 200 }}>
      <VynCanvasWebGPU onReady={onReady} onFault={onFault} />
    </View>
  );
}

beforeEach(async () => {
  log = [];
  const operations = ['initGLES', 'resize', 'setMaxFps', 'setTargetFps', 'loadBrushPacks', 'initTex', 'shutdown'];
  const noted = (name: string) =>
    vi.fn((...values: unknown[]) => {
      // An entry is the name and its arguments, such as 'resize 350 200'; trim drops the space
      // left by a call without arguments.
      log.push(`${name} ${values.join(' ')}`.trim());
      return true;
    });
  engine = {
    ...Object.fromEntries(operations.map((name) => [name, noted(name)])),
    getBundledBrushPacksPath: vi.fn(() => 'packs'),
    getBundledMicroTexResPath: vi.fn(() => ''),
    setDevicePixelRatio: vi.fn(),
  };
  phone.answer('VynEngine', 'create', engine);
  const prefs = new Promise<BootPrefs>((done) => {
    finishPrefs = () => done({});
  });
  vi.mocked(readBootPrefs).mockReturnValueOnce(prefs);
  // Counted before rendering, so calls from earlier tests cannot satisfy the poll below.
  const madeBefore = phone.calls('VynEngine', 'create').length;
  await render(<Canvas />);
  await expect.poll(() => phone.calls('VynEngine', 'create').length).toBeGreaterThan(madeBefore);
});
afterEach(async () => {
  await cleanup();
  vi.clearAllMocks();
});

test('starts at its first size, then takes the one it has come to meanwhile', async () => {
  // Arrives before initGLES has run, so the new size is only remembered: the engine starts at 300
  // and is resized to 350 right after.
  setWidth(350);
  await expect.poll(() => currentSurface()?.width).toBe(350);
  engine.loadBrushPacks.mockImplementation(() => {
    throw new Error('A damaged pack');
  });
  vi.spyOn(console, 'error').mockReturnValue();
  finishPrefs();
  // One draws without the packs.
  await expect.poll(() => onReady.mock.calls).toEqual([[engine]]);
  expect(log).toEqual(['initGLES 300 200', 'resize 350 200', 'setMaxFps 120', 'setTargetFps 120']);
  setWidth(380);
  await expect.poll(() => log.at(-1)).toBe('resize 380 200');
  expect(onFault).not.toHaveBeenCalled();
});

test('a fault is told once, after the engine is gone', async () => {
  engine.initGLES.mockReturnValue(false);
  onFault.mockImplementation(() => log.push('fault'));
  finishPrefs();
  await expect.poll(() => onFault.mock.calls).toEqual([['engine.initGLES() returned false']]);
  // The engine has been let go by now, so this resize must reach nothing; the wait gives a stray
  // call time to show up.
  setWidth(350);
  await new Promise((done) => setTimeout(done, 100));
  expect(log).toEqual(['shutdown', 'fault']);
  expect(onReady).not.toHaveBeenCalled();
});

test('a canvas that has gone starts nothing', async () => {
  await cleanup();
  finishPrefs();
  await new Promise((done) => setTimeout(done, 50));
  // Unmounting shuts down the engine already created, and the start then stops after the prefs
  // without calling initGLES.
  expect(log).toEqual(['shutdown']);
});
