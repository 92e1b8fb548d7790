/** What an engine says of itself, as settings. What it has no getter for is left out. */
import { BG_PRESETS, BG_TYPE } from '#/lib/canvas/backgrounds';
import { readRenderQuality } from '#/lib/rasterCap';
import type { Flag, VynEngine, Workspace } from '#/native-package';
import { ARTBOARD_PRESET } from '#/native-package/engineCodes';
import { type SettingsState, settingsStore } from './settingsStore';

type Patch = Partial<SettingsState>;

/**
 * Drops what the engine could not tell, so that merging the patch does not replace a known setting
 * with undefined. Zero, false and null stay in.
 */
const defined = (patch: Patch): Patch =>
  Object.fromEntries(Object.entries(patch).filter(([, value]) => value !== undefined));
/**
 * 59.94 becomes 60; undefined passes through, for `defined` to drop.
 */
const whole = (value: number | undefined) => (value === undefined ? undefined : Math.round(value));
/**
 * `Number` makes true and 1 both count as on. Undefined stays "not known" instead of turning into
 * off.
 */
const isOn = (flag: Flag | undefined) => (flag === undefined ? undefined : Number(flag) === 1);

/**
 * The centimetre getter wins wherever it exists, whatever it returns; the other is asked only
 * without it.
 */
export const readGridLook = (engine: VynEngine): Patch =>
  defined({
    gridSpacing: engine.getGridSpacingCm ? engine.getGridSpacingCm() : engine.getGridSpacing?.(),
    gridSubdivisions: engine.getGridSubdivisions?.(),
    gridLineWeight: engine.getGridLineWeight?.(),
    gridOpacity: engine.getGridOpacity?.(),
  });

/** Of an engine that says only that it does not choose the colour itself. */
function ownLineColor() {
  const { gridLineColorMode } = settingsStore.getState();
  // A stored 'auto' cannot stand here, so it becomes 'dark'; only 'light' is kept.
  return gridLineColorMode === 'light' ? 'light' : 'dark';
}

function readGrid(engine: VynEngine): Patch {
  // Below 0 means hidden: -1 gives `gridEnabled` false and no `gridType`, while 0 is a type like
  // the others. Undefined leaves both out.
  const type = engine.getGridType?.();
  const isAuto = isOn(engine.getGridAutoColor?.());
  return defined({
    ...readGridLook(engine),
    gridEnabled: type === undefined ? undefined : type >= 0,
    // A hidden grid has no type: the one it had comes back with it.
    gridType: type !== undefined && type >= 0 ? type : undefined,
    gridAutoColor: isAuto,
    gridLineColorMode: isAuto === undefined ? undefined : isAuto ? 'auto' : ownLineColor(),
    gridConfineToArtboard: isOn(engine.getArtboardConfineGrid?.()),
  });
}

/** A turned sheet is kept by its size: it is still that sheet. */
function presetOf(engine: VynEngine) {
  const preset = engine.getArtboardPreset?.();
  // Only an own size is compared with the known sheets; other answers, undefined included, are
  // passed on.
  if (preset !== ARTBOARD_PRESET.OwnSize) return preset;
  const isSheet = (
    sides: readonly [number | undefined, number | undefined],
    [short, long]: readonly [number, number],
  ) => {
    // Sorted by length, so 29.7 × 21 and 21 × 29.7 are the same sheet. A side without a getter
    // counts as 0 and matches none.
    const [a, b] = sides.map((side = 0) => side).sort((one, other) => one - other);
    // One percent of each side: a short side of 21 accepts what lies between 20.79 and 21.21.
    return Math.abs(a - short) < 0.01 * short && Math.abs(b - long) < 0.01 * long;
  };
  if (isSheet([engine.getArtboardWidthCm?.(), engine.getArtboardHeightCm?.()], [21, 29.7])) return ARTBOARD_PRESET.A4;
  if (isSheet([engine.getArtboardWidth?.(), engine.getArtboardHeight?.()], [1080, 1920])) return ARTBOARD_PRESET.FullHd;
  return preset;
}

export function readArtboard(engine: VynEngine): Patch {
  const width = engine.getArtboardWidth?.() ?? 0;
  const height = engine.getArtboardHeight?.() ?? 0;
  // Without both sides there is neither an orientation nor a custom size to report. A square, such
  // as 1080 × 1080, counts as landscape.
  const hasSize = width > 0 && height > 0;
  const preset = presetOf(engine);
  return defined({
    artboardPreset: preset,
    ...(preset === ARTBOARD_PRESET.OwnSize && hasSize && { artboardCustomWidth: width, artboardCustomHeight: height }),
    artboardEnabled: isOn(engine.getArtboardEnabled?.()),
    artboardOrientation: !hasSize ? undefined : width >= height ? 'landscape' : 'portrait',
  });
}

/** Engines may round what they are given. */
const isSameColor = (a: readonly number[], b: readonly number[]) => a.every((part, i) => Math.abs(part - b[i]) < 0.002);

function asBackground({ type, r, g, b }: Workspace['background']): Patch {
  const rgb = [r, g, b] as const;
  // The type alone identifies a preset, except among custom colours, where the colour has to match
  // too.
  const preset = BG_PRESETS.find(
    (each) => each.type === type && (type !== BG_TYPE.CustomColor || isSameColor(each.rgb!, rgb)),
  );
  if (preset) return { backgroundId: preset.id };
  const { backgroundCustomRgb: current } = settingsStore.getState();
  // The store compares by identity, so an equal colour in a new array would count as a change. The
  // array it already holds is handed back instead.
  return { backgroundId: 'custom', backgroundCustomRgb: isSameColor(current, rgb) ? current : rgb };
}

/** What has no getter of its own. */
function readSnapshot(engine: VynEngine): Patch {
  if (!engine.getWorkspaceStateJson) return {};
  const { background, grid, artboard }: Workspace = JSON.parse(engine.getWorkspaceStateJson());
  const [red, green, blue] = grid.majorColor ?? [];
  // The three parts add up to 3 at most, and 1.5 is the middle: 0.8 each gives 2.4, light; 0.2
  // each gives 0.6, dark.
  return {
    ...asBackground(background),
    ...(!grid.autoColor && grid.majorColor && { gridLineColorMode: red! + green! + blue! > 1.5 ? 'light' : 'dark' }),
    artboardShowBorder: artboard.showBorder,
    artboardDimOutside: artboard.dimOutside,
    artboardDimOpacity: artboard.dimOpacity,
  };
}

/**
 * The order of the spreads matters: the line colour mode from the snapshot must come after the one
 * that `readGrid` infers, to replace it.
 */
export const readEngine = (engine: VynEngine): Patch =>
  defined({
    texturesBase: engine.getBundledTexturesPath ? engine.getBundledTexturesPath() || '' : undefined,
    renderScale: engine.getRenderScale ? readRenderQuality(engine) : undefined,
    targetFps: whole(engine.getTargetFps?.()),
    maxFps: whole(engine.getMaxFps?.()),
    resizeFps: whole(engine.getResizeFps?.()),
    nudgeFps: whole(engine.getNudgeFps?.()),
    sliceFps: whole(engine.getSliceFps?.()),
    viewportFps: whole(engine.getViewportFps?.()),
    ...readGrid(engine),
    ...readArtboard(engine),
    ...readSnapshot(engine),
  });
