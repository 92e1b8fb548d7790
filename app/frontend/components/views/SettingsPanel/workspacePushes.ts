/*
 * Carries changed workspace settings over to the engine. Each entry lists the settings that
 * concern it and a push that gets the engine, the settings as they are now and, where it matters,
 * those from before. Some pushes make the engine change more than was asked, so they end by
 * reading its state back into the settings. That reading has to come last, or the panel would show
 * figures the engine has already left behind.
 */
import { BG_PRESETS, BG_TYPE } from '#/lib/canvas/backgrounds';
import { loadTexture } from '#/lib/workspaceSnapshot';
import type { VynEngine, Workspace } from '#/native-package';
import { ARTBOARD_PRESET } from '#/native-package/engineCodes';
import { lookAt } from '../MeasurePanel/viewCommits';
import { GRID_TYPE, OWN_SIZE } from './constants';
import { adoptFromEngine, type EnginePush } from './enginePush';
import { readArtboard, readGridLook } from './readEngine';

type LineColor = readonly [red: number, green: number, blue: number, opacity: number];
/**
 * Channels run from 0 to 1. Minor lines have half the opacity of major ones: 0.5 to 0.25, and 0.8
 * to 0.4.
 */
const LINE_COLORS: Record<'dark' | 'light', { major: LineColor; minor: LineColor }> = {
  dark: { major: [0, 0, 0, 0.5], minor: [0, 0, 0, 0.25] },
  light: { major: [1, 1, 1, 0.8], minor: [1, 1, 1, 0.4] },
};

/** Whoever switches the artboard on sees it: one that nobody has moved comes to the view, and the view goes to another. */
function bringArtboardIntoSight(engine: VynEngine) {
  // An engine without this call gives an empty artboard, which has no position and so counts as
  // not moved.
  const { artboard, dpr = 1 }: Workspace = JSON.parse(engine.getWorkspaceStateJson?.() || '{"artboard":{}}');
  // Both must be 0 or missing. An artboard at x 0 and y 500 has been moved, and the view goes
  // there.
  if (!artboard.x && !artboard.y) return engine.recenterArtboardToViewport?.();
  // Half a side, scaled by dpr, leads from the corner to the middle: with x 100, width 800 and dpr
  // 2, the view looks at 100 + 800 = 900. An unknown side counts as 0, and the view then looks at
  // the corner.
  const half = (size: number | undefined) => ((size ?? 0) * dpr) / 2;
  lookAt(engine, artboard.x + half(engine.getArtboardWidth?.()), artboard.y + half(engine.getArtboardHeight?.()));
}

/** A change of the artboard may change its other properties too. */
const adoptArtboard = (engine: VynEngine) => adoptFromEngine(readArtboard(engine));

export const WORKSPACE_PUSHES: readonly EnginePush[] = [
  {
    keys: ['backgroundId', 'backgroundCustomRgb'],
    push(engine, { backgroundId, backgroundCustomRgb }, before) {
      // Sent even if the id is the same, since the color alone may have changed.
      if (backgroundId === 'custom') return engine.setBackground(BG_TYPE.CustomColor, ...backgroundCustomRgb);
      const preset = BG_PRESETS.find(({ id }) => id === backgroundId);
      // With a preset chosen, a new custom color changes nothing on the canvas, so the texture is
      // not loaded again.
      if (!preset || backgroundId === before.backgroundId) return;
      loadTexture(engine, preset.type);
      // A preset without a color of its own sends black, as the call takes three channels.
      engine.setBackground(preset.type, ...(preset.rgb ?? ([0, 0, 0] as const)));
    },
  },
  {
    keys: ['gridEnabled', 'gridType'],
    push(engine, { gridEnabled, gridType }, before) {
      // Off is a grid type of its own to the engine; the chosen type stays in the settings. This
      // must come before the look is read, which is that of the type now set.
      engine.setGridType(gridEnabled ? gridType : GRID_TYPE.None);
      if (!gridEnabled || gridType === before.gridType) return;
      try {
        // The engine remembers how each type looks.
        adoptFromEngine(readGridLook(engine));
      } catch {
        // The grid shows; only the panel's figures are those of the type before.
      }
    },
  },
  {
    keys: ['gridSpacing'],
    push(engine, { gridSpacing }) {
      // Written this way round it also stops NaN, which "gridSpacing <= 0" would let through.
      if (!(gridSpacing > 0)) return;
      if (engine.setGridSpacingCm) engine.setGridSpacingCm(gridSpacing);
      else engine.setGridSpacing(gridSpacing);
    },
  },
  { keys: ['gridSubdivisions'], push: (engine, settings) => engine.setGridSubdivisions(settings.gridSubdivisions) },
  { keys: ['gridLineWeight'], push: (engine, settings) => engine.setGridLineWeight(settings.gridLineWeight) },
  { keys: ['gridOpacity'], push: (engine, settings) => engine.setGridOpacity(settings.gridOpacity) },
  {
    keys: ['gridLineColorMode', 'gridAutoColor'],
    push(engine, { gridLineColorMode }) {
      engine.setGridAutoColor(gridLineColorMode === 'auto' ? 1 : 0);
      // Must return here: LINE_COLORS has no entry for 'auto'.
      if (gridLineColorMode === 'auto') return;
      const { major, minor } = LINE_COLORS[gridLineColorMode];
      engine.setGridMajorColor(...major);
      engine.setGridMinorColor(...minor);
    },
  },
  {
    keys: ['gridConfineToArtboard'],
    push: (engine, settings) => engine.setArtboardConfineGrid(settings.gridConfineToArtboard ? 1 : 0),
  },
  {
    keys: ['artboardEnabled'],
    push(engine, { artboardEnabled, artboardPreset }) {
      engine.setArtboardEnabled(artboardEnabled ? 1 : 0);
      // An endless artboard would show nothing.
      if (artboardEnabled && artboardPreset === ARTBOARD_PRESET.Endless) engine.setArtboardPreset(ARTBOARD_PRESET.A4);
      // After the preset, because the middle is worked out from the size the engine has by now.
      if (artboardEnabled) bringArtboardIntoSight(engine);
      // Brings the A4 from above into the settings too, if it replaced the endless preset.
      adoptArtboard(engine);
    },
  },
  {
    keys: ['artboardPreset'],
    push(engine, { artboardPreset, artboardCustomWidth, artboardCustomHeight }) {
      // The engine's own size may be that of another drawing.
      if (artboardPreset === OWN_SIZE) engine.setArtboardCustomSize(artboardCustomWidth, artboardCustomHeight);
      else engine.setArtboardPreset(artboardPreset);
      // A preset brings its own measures, which the settings learn only from the engine.
      adoptArtboard(engine);
    },
  },
  {
    keys: ['artboardCustomWidth', 'artboardCustomHeight'],
    push(engine, { artboardCustomWidth, artboardCustomHeight }) {
      // Both sides go together, even if only one has changed.
      engine.setArtboardCustomSize(artboardCustomWidth, artboardCustomHeight);
      adoptArtboard(engine);
    },
  },
  {
    keys: ['artboardOrientation'],
    push(engine, { artboardOrientation }) {
      // The engine can only flip, so its present shape decides whether to. At 794 by 1123 with
      // landscape wanted, false differs from true and it flips; asked again, it only recenters. A
      // square counts as landscape.
      const isLandscape = (engine.getArtboardWidth?.() ?? 0) >= (engine.getArtboardHeight?.() ?? 0);
      if (isLandscape !== (artboardOrientation === 'landscape')) engine.flipArtboardOrientation();
      else engine.recenterArtboardToViewport?.();
      adoptArtboard(engine);
    },
  },
  {
    keys: ['artboardShowBorder'],
    // Switches go to the engine as 1 or 0, not as booleans.
    push: (engine, settings) => engine.setArtboardShowBorder(settings.artboardShowBorder ? 1 : 0),
  },
  {
    keys: ['artboardDimOutside'],
    push: (engine, settings) => engine.setArtboardDimOutside(settings.artboardDimOutside ? 1 : 0),
  },
  {
    keys: ['artboardDimOpacity'],
    push: (engine, settings) => engine.setArtboardDimOpacity(settings.artboardDimOpacity),
  },
];
