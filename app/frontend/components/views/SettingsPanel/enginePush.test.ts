import { expect, test } from 'vitest';
import type { VynEngine, Workspace } from '#/native-package';
import { createEngine } from '../../../../../host/engine/createEngine';
import { pushAll, pushChanges } from './enginePush';
import { seedSettingsFromEngine } from './engineSeeding';
import { INTERACTION_PUSHES } from './interactionPushes';
import { PERFORMANCE_PUSHES } from './performancePushes';
import { settingsStore } from './settingsStore';
import { WORKSPACE_PUSHES } from './workspacePushes';

/** Notes what it is told, and says nothing of itself. */
function recordingEngine() {
  // One entry for each method, holding the arguments of its last call; an earlier call of the same
  // method is overwritten.
  const told: Record<string, unknown[]> = {};
  // Any name that starts with "get" reads as undefined, as if the engine lacked it, and any other
  // name is a function that records its arguments.
  const engine = new Proxy({} as VynEngine, {
    get: (_, name: string) => (name.startsWith('get') ? undefined : (...values: unknown[]) => (told[name] = values)),
  });
  return { engine, told };
}

test('an artboard that is switched on is in sight; opening a drawing moves nothing', () => {
  const engine = createEngine();
  // Makes the middle of the screen 400, 300, which `offMiddle` relies on.
  engine.initGLES!(800, 600);
  // Far off, zoomed and turned, so that an artboard at some fixed place would not be in sight by
  // chance.
  engine.setViewTransform(-9000, 4000, 2, 0.5);
  // What the engine reports becomes what it was last told, so the pushes below carry only the
  // switch.
  seedSettingsFromEngine(engine);
  const artboard = () => (JSON.parse(engine.getWorkspaceStateJson!()) as Workspace).artboard;
  const switchOn = (on: boolean) => {
    settingsStore.setArtboardEnabled(on);
    pushChanges(engine, WORKSPACE_PUSHES);
  };
  // The distance in world units between the middle of the artboard and the world point under the
  // middle of the screen.
  const offMiddle = () => {
    const [x, y] = engine.screenToWorld(400, 300).split(',').map(Number);
    const { x: left, y: top } = artboard();
    return Math.hypot(left + engine.getArtboardWidth!() / 2 - x, top + engine.getArtboardHeight!() / 2 - y);
  };
  switchOn(true);
  expect(offMiddle()).toBeLessThan(1);
  const placed = artboard();
  switchOn(false);
  engine.setViewTransform(0, 0, 1, 0);
  switchOn(true);
  // The second time the artboard is back in the middle although its place is unchanged, so it is
  // the view that has moved.
  expect([offMiddle() < 1, artboard()]).toEqual([true, placed]);

  engine.setViewTransform(0, 0, 1, 0);
  // The artboard is on by now and is read as such. The push finds no difference, so nothing is
  // centred and the pan stays 0.
  seedSettingsFromEngine(engine);
  pushChanges(engine, WORKSPACE_PUSHES);
  expect(engine.getViewPanX!()).toBe(0);
});

test('each setting reaches the engine as itself', () => {
  // Values that are easily swapped differ from each other, such as 21 to 24 for the four frame
  // rates in a row, so a setting sent to the wrong method shows.
  settingsStore.hydrate({
    backgroundId: 'custom',
    backgroundCustomRgb: [0.1, 0.2, 0.3],
    gridEnabled: true,
    gridType: 3,
    gridSpacing: 2,
    gridSubdivisions: 7,
    gridLineWeight: 2.5,
    gridOpacity: 0.8,
    gridLineColorMode: 'dark',
    gridConfineToArtboard: true,
    artboardEnabled: true,
    artboardPreset: 22,
    artboardOrientation: 'portrait',
    artboardCustomWidth: 640,
    artboardCustomHeight: 480,
    artboardShowBorder: false,
    artboardDimOutside: false,
    artboardDimOpacity: 0.3,
    renderScale: 1.5,
    wetScale: 0.5,
    targetFps: 60,
    maxFps: 240,
    resizeFps: 21,
    nudgeFps: 22,
    sliceFps: 23,
    viewportFps: 24,
    snapshotMode: true,
    liveInstanceCeilingM: 9,
    autoQualityViewport: false,
    autoQualityWet: true,
    autoQualityPreview: false,
    autoQualitySelection: true,
    strokePrediction: true,
    debugRebuildFlash: false,
    twoFingerZoom: false,
    twoFingerRotation: true,
    viewPanLock: true,
    twoFingerZoomSnap: false,
    twoFingerRotationSnap: true,
    tapHoldBehavior: 'ColorPicker',
    tapHoldActivationTime: 700,
    tapHoldHighlightSelection: true,
    tapHoldDragAndDrop: false,
    drawHoldShapeRecognition: true,
    drawHoldActivationTime: 900,
    stylusPressureEnabled: false,
    stylusPressureMin: 0.2,
    stylusPressureMax: 0.9,
    stylusTiltEnabled: true,
    stylusTapAndHoldEnabled: false,
    stylusArtboardDragEnabled: true,
    defaultSelectType: 'Lasso',
    oneFingerAction: 'Pan',
  });
  const { engine, told } = recordingEngine();
  // `pushAll` compares nothing and runs every push. It also swallows what a push throws, so a
  // failed one shows only as a missing entry below.
  pushAll(engine, [...WORKSPACE_PUSHES, ...PERFORMANCE_PUSHES, ...INTERACTION_PUSHES]);
  // The whole record is compared, so an extra call fails too. Some values change on the way: 700
  // ms become 0.7 s, and four switches off, on, off, on become the bits 1010, lowest first. In
  // `setViewLocks` zoom and rotation are turned round, as a gesture that is allowed is not locked,
  // while `viewPanLock` goes through as it is.
  expect(told).toEqual({
    setBackground: [1, 0.1, 0.2, 0.3],
    setGridType: [3],
    setGridSpacingCm: [2],
    setGridSubdivisions: [7],
    setGridLineWeight: [2.5],
    setGridOpacity: [0.8],
    setGridAutoColor: [0],
    setGridMajorColor: [0, 0, 0, 0.5],
    setGridMinorColor: [0, 0, 0, 0.25],
    setArtboardConfineGrid: [1],
    setArtboardEnabled: [1],
    recenterArtboardToViewport: [],
    setArtboardPreset: [22],
    setArtboardCustomSize: [640, 480],
    flipArtboardOrientation: [],
    setArtboardShowBorder: [0],
    setArtboardDimOutside: [0],
    setArtboardDimOpacity: [0.3],
    setRenderScale: [1.5],
    setWetScale: [0.5],
    setTargetFps: [60],
    setMaxFps: [240],
    setResizeFps: [21],
    setNudgeFps: [22],
    setSliceFps: [23],
    setViewportFps: [24],
    setSnapshotMode: [1],
    setLiveInstanceCeiling: [9],
    // The second and the fourth kind of work.
    setAutoQuality: [0b1010],
    setLivePrediction: [true],
    setDebugRebuildFlash: [false],
    // Zoom, rotation, panning.
    setViewLocks: [1, 0, 1],
    setZoomSnap: [false],
    setRotationSnap: [true],
    setLongPressEnabled: [true],
    setLongPressAction: [2],
    setLongPressDelay: [0.7],
    setHighlightSelection: [true],
    setSelectionDragEnabled: [false],
    setDrawAndHoldEnabled: [true],
    setDrawAndHoldDelay: [0.9],
    setPressureEnabled: [false],
    setPressureRange: [0.2, 0.9],
    setTiltEnabled: [true],
    setStylusLongPressEnabled: [false],
    setArtboardDragEnabled: [true],
    setStrokeInputCapFps: [0],
    setLassoMode: [1],
    setFingerAction: [2],
  });
});
