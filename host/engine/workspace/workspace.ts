/** What surrounds the drawing: background, grid and artboard. */
import { isBearable } from '#/native-package/bearable';
import { clamp } from '#/native-package/clamp';
import { ARTBOARD_PRESET, BACKGROUND_TYPE, GRID_TYPE } from '#/native-package/engineCodes';
import type { Cu, Workspace } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';

type Grid = Workspace['grid'];
/** These are remembered for each grid type. */
type GridLook = Pick<Grid, 'spacingCm' | 'subdivisions' | 'lineWeight' | 'opacity'>;

/** The sizes of the presets; any other code has none. */
const PRESET_CM: Record<number, [width: number, height: number]> = { [ARTBOARD_PRESET.A4]: [21, 29.7] };
/**
 * Canvas units, which calibration leaves alone, unlike the centimetres above.
 */
const PRESET_UNITS: Record<number, [width: Cu, height: Cu]> = { [ARTBOARD_PRESET.FullHd]: [1920, 1080] };

const newLook = (): GridLook => ({ spacingCm: 1, subdivisions: 4, lineWeight: 1.5, opacity: 0.4 });

export type WorkspaceState = ReturnType<typeof createWorkspace>;

export function createWorkspace(report: (event: 'backgroundChanged' | 'gridChanged' | 'artboardChanged') => void) {
  // Filled by `setGrid` at each change, so `setGridType` need not save the look it leaves behind.
  const looks = new Map<number, GridLook>();
  const textures = new Map<number, string>();
  // CSS counts 96 pixels to the inch of 2.54 cm, about 37.8 to the centimetre: A4 is 793.7 units
  // wide until a calibration says otherwise.
  let unitsPerCm: Cu = 96 / 2.54;
  // Swaps the sides only when `artboardSize` is read; the preset tables and `custom` stay
  // unturned.
  let turned = false;
  // Kept in the unit it was given in: a size in cm follows a later calibration, one in canvas
  // units doesn't.
  let custom: { unit: 'cm' | 'cu'; width: number; height: number } = { unit: 'cu', width: 1920, height: 1080 };

  const state: Workspace = {
    background: { type: BACKGROUND_TYPE.White, r: 1, g: 1, b: 1 },
    grid: { type: GRID_TYPE.None, ...newLook(), angle: 0, autoColor: true },
    artboard: {
      preset: ARTBOARD_PRESET.Endless,
      widthCm: 0,
      heightCm: 0,
      enabled: false,
      confineGrid: false,
      showBorder: true,
      dimOutside: true,
      dimOpacity: 0.5,
      x: 0,
      y: 0,
    },
    dpr: 1,
  };

  /** Canvas units; 0, 0 = endless. */
  function artboardSize(): { width: Cu; height: Cu } {
    const { preset } = state.artboard;
    let [width, height] = PRESET_UNITS[preset] ?? [0, 0];
    // Worked out anew at each call, so that a new calibration counts at once.
    if (PRESET_CM[preset]) [width, height] = PRESET_CM[preset].map((cm) => cm * unitsPerCm);
    if (preset === ARTBOARD_PRESET.OwnSize) {
      const factor = custom.unit === 'cm' ? unitsPerCm : 1;
      [width, height] = [custom.width * factor, custom.height * factor];
    }
    return turned ? { width: height, height: width } : { width, height };
  }

  /** Another sheet lies where the one before had its middle. */
  function keepMiddle(change: () => void) {
    // `change` alters what `artboardSize` reads (preset, own size, turn), so the old size has to
    // be taken first.
    const before = artboardSize();
    change();
    const after = artboardSize();
    // An endless sheet has no middle, so going to or from one leaves the corner where it is.
    if (!before.width || !after.width) return;
    // The sizes are in canvas units, the corner in world pixels, hence `dpr`. From 1000 to 600
    // wide at a `dpr` of 2, the corner moves right by 200 units, which is 400 pixels.
    state.artboard.x += ((before.width - after.width) / 2) * state.dpr;
    state.artboard.y += ((before.height - after.height) / 2) * state.dpr;
  }

  function artboardChanged() {
    const { width, height } = artboardSize();
    // The sizes in cm are derived, and overwritten here whatever was merged into them. 1920 units
    // at the initial scale give 50.8 cm.
    state.artboard.widthCm = width / unitsPerCm;
    state.artboard.heightCm = height / unitsPerCm;
    report('artboardChanged');
  }

  function setGrid(fields: Partial<Grid>) {
    if (!isBearable(fields)) return;
    Object.assign(state.grid, fields);
    const { spacingCm, subdivisions, lineWeight, opacity } = state.grid;
    // All four are stored even if only the angle or a colour changed. Those two are not part of a
    // look and stay the same when the type changes.
    looks.set(state.grid.type, { spacingCm, subdivisions, lineWeight, opacity });
    report('gridChanged');
  }

  return {
    state,
    /** As drawings keep it. A preset has no word for a turned sheet: that one is kept by its size. */
    snapshot(): Workspace {
      const { artboard } = state;
      // `widthCm` and `heightCm` have the turned sides already, so together with the preset for
      // own sizes they describe the sheet in full. The live state keeps its real preset.
      return { ...state, artboard: { ...artboard, preset: turned ? ARTBOARD_PRESET.OwnSize : artboard.preset } };
    },
    textures,
    get unitsPerCm() {
      return unitsPerCm;
    },
    artboardSize,
    /** In canvas units; the stored corner is in world pixels. */
    artboardBox(): Box | null {
      const { width, height } = artboardSize();
      const { enabled, x, y } = state.artboard;
      // Null means that no sheet bounds the drawing: it is switched off or endless.
      if (!enabled || !(width > 0) || !(height > 0)) return null;
      const minX = x / state.dpr;
      const minY = y / state.dpr;
      return { minX, minY, maxX: minX + width, maxY: minY + height };
    },

    setCalibration(cssPxPerCm: number) {
      // Written as a negation so that NaN is refused too. The lower limit also keeps the divisor
      // in `artboardChanged` away from zero.
      if (!(cssPxPerCm > 0.1) || !Number.isFinite(cssPxPerCm)) return;
      unitsPerCm = cssPxPerCm;
      artboardChanged();
      // The grid's fields are the same, but its spacing is in cm and now means another number of
      // canvas units.
      report('gridChanged');
    },
    loadTexture(type: number, file: string) {
      textures.set(type, file);
      report('backgroundChanged');
    },
    setBackground(type: number, r: number, g: number, b: number) {
      // `|| 0` makes black of a channel that comes out as NaN.
      state.background = { type, r: clamp(r, 0, 1) || 0, g: clamp(g, 0, 1) || 0, b: clamp(b, 0, 1) || 0 };
      report('backgroundChanged');
    },

    setGridType(type: number) {
      // `type` comes last; a look has none of its own, and the next `setGrid` files its look under
      // this one.
      Object.assign(state.grid, looks.get(type) ?? newLook(), { type });
      report('gridChanged');
    },
    setGridSpacing: (cm: number) => cm > 0 && Number.isFinite(cm) && setGrid({ spacingCm: cm }),
    // 0 and NaN are ignored rather than clamped, while 0.4 rounds to 0 and becomes 1.
    setGridSubdivisions: (n: number) => n && setGrid({ subdivisions: clamp(Math.round(n), 1, 10) }),
    setGridLineWeight: (weight: number) => weight && setGrid({ lineWeight: clamp(weight, 0.25, 4) }),
    // Here 0 is a proper value, fully transparent, so the check can't be for truthiness as above.
    setGridOpacity: (opacity: number) => Number.isFinite(opacity) && setGrid({ opacity: clamp(opacity, 0, 1) }),
    setGridAngle: (angle: number) => Number.isFinite(angle) && setGrid({ angle }),
    setGridAutoColor: (autoColor: boolean) => setGrid({ autoColor }),
    setGridMajorColor: (majorColor: [number, number, number, number]) => setGrid({ majorColor }),
    setGridMinorColor: (minorColor: [number, number, number, number]) => setGrid({ minorColor }),

    setArtboard(fields: Partial<Workspace['artboard']>) {
      if (!isBearable(fields)) return;
      keepMiddle(() => {
        // Has to run before the merge, which would make the two presets equal. Naming the current
        // preset again keeps the turn.
        if (fields.preset !== undefined && fields.preset !== state.artboard.preset) turned = false;
        Object.assign(state.artboard, fields);
      });
      artboardChanged();
    },
    setCustomSize(unit: 'cm' | 'cu', width: number, height: number) {
      if (!(width > 0) || !(height > 0) || !isBearable([width, height])) return;
      keepMiddle(() => {
        // Width and height are taken as the sides to be seen, so an earlier turn must not swap
        // them.
        custom = { unit, width, height };
        state.artboard.preset = ARTBOARD_PRESET.OwnSize;
        turned = false;
      });
      artboardChanged();
    },
    /** Turns about the middle. */
    flipArtboard() {
      const { width, height } = artboardSize();
      if (!(width > 0)) return;
      turned = !turned;
      // Both sides are those from before the turn. 1080 by 540 at a `dpr` of 1 moves the corner by
      // 270 to the right and 270 up, and the middle stays.
      state.artboard.x += ((width - height) / 2) * state.dpr;
      state.artboard.y += ((height - width) / 2) * state.dpr;
      artboardChanged();
    },
  };
}
