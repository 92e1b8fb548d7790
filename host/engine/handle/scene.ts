/** Layers, background, grid, artboard and guide. */
import type { Flag, VynEngine } from '#/native-package/engineTypes';
import type { Modules } from '../assemble.ts';
import { layerIds } from '../document/ids.ts';
import { layersText } from '../document/layerList.ts';
import { asFlag, isOn } from './convert.ts';

export function sceneCalls(modules: Modules) {
  const { context, layers, layerList, workspace, guide, screen } = modules;
  // Drawing and view are taken out once, for as long as the handle lives; their properties are
  // read anew at each call.
  const { drawing, view } = context;
  // The getters below read these two objects for good, so the workspace has to change them in
  // place. Putting a new grid or artboard into its state would leave the getters with the old
  // values.
  const { grid, artboard } = workspace.state;
  // Makes the setter for one switch: artboardFlag('enabled') gives a function that sends {
  // enabled: true } or { enabled: false } and no other field.
  const artboardFlag = (name: 'enabled' | 'confineGrid' | 'showBorder' | 'dimOutside') => (on: Flag) =>
    workspace.setArtboard({ [name]: isOn(on) });
  return {
    // Detail needs both the switch of setLayerTreeDetail and a caller who does not say false.
    // Leaving the argument out counts as yes, but true cannot overrule a switch that is off.
    getLayersJson: (detail) => layersText(drawing, layerList.detail && detail !== false),
    setLayerTreeDetail(on) {
      layerList.detail = on;
      // Whoever got the list without detail needs it again now; switching off calls for no such
      // news.
      if (on) layerList.tellAgain();
    },
    setLayerCollabId: layers.setWire,
    // A layer that does not exist and one without a wire id give the same empty text.
    getLayerCollabId: (id) => drawing.layer(id)?.wire ?? '',
    activeLayerId: () => drawing.activeLayer.id,
    setActiveLayer: layers.activate,
    peekNextLayerId: layerIds.peek,
    createLayer: layers.create,
    removeLayer: layers.remove,
    renameLayer: layers.rename,
    setLayerVisible: (id, on) => layers.setVisible(id, isOn(on)),
    setLayerLocked: (id, on) => layers.setLocked(id, isOn(on)),
    setLayerOpacity: layers.setOpacity,
    setLayerBlendMode: layers.setBlendMode,
    reorderLayer: layers.move,
    layerCount: () => drawing.layers.length,
    // Nothing happens while there is no display.
    cacheLayerThumbnail: (id, width, height) => screen.display?.thumbnail(id, width, height),
    clear: layers.clearStrokes,
    clearAll: layers.clearAll,

    getWorkspaceStateJson: () => JSON.stringify(workspace.snapshot()),
    getOverlaysStateJson: () => JSON.stringify(guide.overlays),
    loadBackgroundTexture: workspace.loadTexture,
    setBackground: workspace.setBackground,
    setGridType: workspace.setGridType,
    getGridType: () => grid.type,
    setGridSpacingCm: workspace.setGridSpacing,
    getGridSpacingCm: () => grid.spacingCm,
    setGridSpacing: workspace.setGridSpacing,
    // Both pairs of spacing calls work on the same value in centimetres, so setting one changes
    // what the other reads.
    getGridSpacing: () => grid.spacingCm,
    setGridSubdivisions: workspace.setGridSubdivisions,
    getGridSubdivisions: () => grid.subdivisions,
    setGridLineWeight: workspace.setGridLineWeight,
    getGridLineWeight: () => grid.lineWeight,
    setGridOpacity: workspace.setGridOpacity,
    getGridOpacity: () => grid.opacity,
    setGridAngle: workspace.setGridAngle,
    setGridAutoColor: (on) => workspace.setGridAutoColor(isOn(on)),
    getGridAutoColor: () => asFlag(grid.autoColor),
    // The parts come as separate arguments and go on as one list.
    setGridMajorColor: (...color) => workspace.setGridMajorColor(color),
    setGridMinorColor: (...color) => workspace.setGridMinorColor(color),

    setArtboardEnabled: artboardFlag('enabled'),
    getArtboardEnabled: () => asFlag(artboard.enabled),
    setArtboardPreset: (preset) => workspace.setArtboard({ preset }),
    getArtboardPreset: () => artboard.preset,
    setArtboardCustomSize: (width, height) => workspace.setCustomSize('cu', width, height),
    setArtboardCustomSizeCm: (width, height) => workspace.setCustomSize('cm', width, height),
    // Width and height are worked out by artboardSize at each call, while the centimetre getters
    // read what is stored.
    getArtboardWidth: () => workspace.artboardSize().width,
    getArtboardHeight: () => workspace.artboardSize().height,
    getArtboardWidthCm: () => artboard.widthCm,
    getArtboardHeightCm: () => artboard.heightCm,
    flipArtboardOrientation: workspace.flipArtboard,
    recenterArtboardToViewport() {
      const { width, height } = workspace.artboardSize();
      const middle = view.centre();
      // The middle less half the size is the corner, and the artboard keeps its position
      // multiplied by the pixel ratio. With the middle at 500, a width of 200 and a ratio of 2, x
      // is (500 - 100) * 2 = 800.
      workspace.setArtboard({ x: (middle.x - width / 2) * view.dpr, y: (middle.y - height / 2) * view.dpr });
    },
    // One test serves for both: NaN or an infinite value in either makes the sum not finite, and
    // the old position stays.
    setArtboardPosition: (x, y) => Number.isFinite(x + y) && workspace.setArtboard({ x, y }),
    setArtboardConfineGrid: artboardFlag('confineGrid'),
    getArtboardConfineGrid: () => asFlag(artboard.confineGrid),
    setArtboardShowBorder: artboardFlag('showBorder'),
    setArtboardDimOutside: artboardFlag('dimOutside'),
    // NaN has to be turned away first, because Math.min and Math.max would pass it on. What is
    // finite is held within the range, so 1.5 becomes 1.
    setArtboardDimOpacity: (opacity) =>
      Number.isFinite(opacity) && workspace.setArtboard({ dimOpacity: Math.max(0, Math.min(1, opacity)) }),

    // Reached through guide.overlays at each call, so unlike grid and artboard it may be replaced
    // there.
    guideIsVisible: () => asFlag(guide.overlays.guide.visible),
    guideSetVisible: (on) => guide.set({ visible: isOn(on) }),
    // Each of these setters sends only its own fields and counts on guide.set to leave the others
    // as they are.
    guideSetOrigin: (originX, originY) => guide.set({ originX, originY }),
    guideSetRotation: (rotation) => guide.set({ rotation }),
    guideSetRadii: (radius1, radius2) => guide.set({ radius1, radius2 }),
    guideSetViewScale: (viewScale) => guide.set({ viewScale }),
    guideSetSector: (sectorStart, sectorEnd) => guide.set({ sectorStart, sectorEnd }),
    setGuideAutoColor: (on) => guide.set({ autoColor: isOn(on) }),
    // All ten switches are set at each call, so the caller has to repeat those that stay the same.
    // They are told apart by position alone, and two that changed places would raise no error.
    guideSetFlags: (ruler, protractor, crosshair, radii, chord, arc, circle1, circle2, ellipse, rect) =>
      guide.set({
        showRuler: isOn(ruler),
        showProtractor: isOn(protractor),
        showCrosshair: isOn(crosshair),
        showRadii: isOn(radii),
        showChord: isOn(chord),
        showArc: isOn(arc),
        showCircle1: isOn(circle1),
        showCircle2: isOn(circle2),
        showEllipse: isOn(ellipse),
        showRect: isOn(rect),
      }),
  } satisfies Partial<VynEngine>;
}
