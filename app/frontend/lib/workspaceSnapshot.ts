/** What lies below and above the drawing, as the engine reports it, and the way back into the engine. */
import type { Overlays, VynEngine, Workspace } from '#/native-package';
import { ARTBOARD_PRESET } from '#/native-package/engineCodes';
import { backgroundFileOf } from './canvas/backgrounds';

type Artboard = Workspace['artboard'];
type ArtboardDetails = 'showBorder' | 'dimOutside' | 'dimOpacity' | 'x' | 'y';

/** What a snapshot lacks stays as it is on the canvas. */
export interface WorkspaceState {
  background?: Workspace['background'];
  grid?: Workspace['grid'];
  artboard?: Omit<Artboard, ArtboardDetails> & Partial<Pick<Artboard, ArtboardDetails>>;
  /** The pixel ratio of the device that took the snapshot: positions are in its pixels. */
  dpr?: number;
}

export interface OverlayState {
  guide?: Overlays['guide'];
  copic?: { visible: boolean };
  knob?: { visible: boolean };
}

const flag = (on: unknown) => (on ? 1 : 0);

/** Gives the engine the picture of a paper background. */
export function loadTexture(engine: Partial<VynEngine>, type: number) {
  try {
    const file = backgroundFileOf(type);
    const folder = engine.getBundledTexturesPath?.();
    if (file && folder) engine.loadBackgroundTexture?.(type, `${folder}/${file}`);
  } catch {
    // The background shows its plain colour then.
  }
}

function applyGrid(engine: Partial<VynEngine>, grid: Workspace['grid']) {
  engine.setGridType?.(grid.type);
  engine.setGridSpacingCm?.(grid.spacingCm);
  engine.setGridSubdivisions?.(grid.subdivisions);
  engine.setGridLineWeight?.(grid.lineWeight);
  engine.setGridOpacity?.(grid.opacity);
  engine.setGridAngle?.(grid.angle);
  engine.setGridAutoColor?.(flag(grid.autoColor));
  if (grid.majorColor) engine.setGridMajorColor?.(...grid.majorColor);
  if (grid.minorColor) engine.setGridMinorColor?.(...grid.minorColor);
}

function applyArtboard(engine: Partial<VynEngine>, artboard: NonNullable<WorkspaceState['artboard']>) {
  const { preset, widthCm, heightCm, showBorder, dimOutside, dimOpacity, x, y } = artboard;
  engine.setArtboardPreset?.(preset);
  if (preset === ARTBOARD_PRESET.OwnSize && widthCm > 0 && heightCm > 0)
    engine.setArtboardCustomSizeCm?.(widthCm, heightCm);
  engine.setArtboardEnabled?.(flag(artboard.enabled));
  engine.setArtboardConfineGrid?.(flag(artboard.confineGrid));
  if (typeof showBorder === 'boolean') engine.setArtboardShowBorder?.(flag(showBorder));
  if (typeof dimOutside === 'boolean') engine.setArtboardDimOutside?.(flag(dimOutside));
  if (typeof dimOpacity === 'number') engine.setArtboardDimOpacity?.(dimOpacity);
  if (Number.isFinite(x) && Number.isFinite(y)) engine.setArtboardPosition?.(x!, y!);
}

/** A snapshot comes from documents and peers: what the engine refuses ends the work quietly. */
export function applyWorkspaceSnapshot(engine: Partial<VynEngine>, workspace: WorkspaceState | null | undefined) {
  try {
    const { background, grid, artboard } = workspace ?? {};
    if (background) {
      loadTexture(engine, background.type);
      engine.setBackground?.(background.type, background.r, background.g, background.b);
    }
    if (grid) applyGrid(engine, grid);
    if (artboard) applyArtboard(engine, artboard);
  } catch {
    // The rest of the canvas matters more than its paper.
  }
}

/** Colour wheel and rotation knob are tools of the moment and stay away. */
export function restoreOverlays(engine: Partial<VynEngine>, overlays: OverlayState | null | undefined) {
  const guide = overlays?.guide;
  if (!guide) return;
  try {
    engine.guideSetVisible?.(flag(guide.visible));
    engine.guideSetOrigin?.(guide.originX, guide.originY);
    engine.guideSetRotation?.(guide.rotation);
    engine.guideSetRadii?.(guide.radius1, guide.radius2);
    engine.guideSetViewScale?.(guide.viewScale);
    engine.guideSetSector?.(guide.sectorStart, guide.sectorEnd);
    engine.guideSetFlags?.(
      flag(guide.showRuler),
      flag(guide.showProtractor),
      flag(guide.showCrosshair),
      flag(guide.showRadii),
      flag(guide.showChord),
      flag(guide.showArc),
      flag(guide.showCircle1),
      flag(guide.showCircle2),
      flag(guide.showEllipse),
      flag(guide.showRect),
    );
    engine.setGuideAutoColor?.(flag(guide.autoColor));
  } catch {
    // As above: a guide that the engine refuses costs nothing drawn.
  }
}
