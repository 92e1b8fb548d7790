/**
 * Every event of the engine with what it tells; a payload crosses the seam as JSON text. Who raises and who hears them
 * share this list, so that a wrong name or member fails the type check.
 */
import type { Cu, Frac, Item, Layer, LayerRecord, Point, Rad, Surf, Wire, World } from './engineTypes';

/** Nothing but that it happened. */
type Bare = Record<never, never>;

/** Places of whole items, in both units. */
interface TransformedItem {
  id: Item;
  live: false;
  x: World;
  y: World;
  cssX: Cu;
  cssY: Cu;
  width: World;
  height: World;
  rotation: Rad;
}

/** What became of a selection since it was taken hold of; items without wire id stand as "". */
interface SelectionTransform {
  items: Wire[];
  pivotX: Cu;
  pivotY: Cu;
  tx: Cu;
  ty: Cu;
  sx: number;
  sy: number;
  rot: Rad;
}

export interface EngineEvents {
  /** The pen went down or up, for a stroke or a slice. */
  strokeStateChanged: { isDrawing: boolean; slice: boolean };
  /** The pen was on a layer that takes no ink. A phone may never tell. */
  strokeRefused: { layer: Layer; why: 'locked' | 'hidden' };
  /** Also for what is pasted, comes from a peer or comes back; not while a whole document is applied. */
  itemAdded: { itemId: Item; type: 'stroke' | 'strokeCopy' | 'text' | 'image' | 'group' };
  /** Not when the whole canvas is cleared. */
  itemRemoved: { itemId: Item };
  /** A slice, or its undo, turned strokes into others; the new ones are readable already. */
  itemsReplaced: { removed: Item[]; added: Item[] };
  /** A whole document was applied: whoever keeps copies reads everything anew. */
  itemsRestored: Bare;
  itemsPasted: Bare;
  itemPropertyChanged: {
    itemId: Item;
    property: 'visible' | 'locked' | 'opacity' | 'imageFilter';
    value: boolean | number;
  };
  /** The index among the siblings, 0 = back. */
  itemReordered: { itemId: Item; newIndex: number };
  itemsTransformed: { items: TransformedItem[] };
  /** Strokes got new points for good. */
  itemsGeometryChanged: { items: Item[] };
  itemsFlipped: { items: Wire[]; axis: 'v' | 'h'; cx: Cu; cy: Cu };
  /** A stroke changes under the finger. */
  strokeGeometryLive: { itemId: Item; start: number; all: boolean; points: Point[] };
  /** In the order of selecting; an emptied selection is told too. */
  selectionChanged: { ids: readonly Item[]; count: number; hasGroup: boolean };
  selectionTransformBegan: { gid?: Item };
  /** Each frame, with the totals since the begin. */
  selectionTransformLive: SelectionTransform & { gid?: Item };
  /** At release, and for undo and redo, then with `bake`. */
  selectionTransformCommit: SelectionTransform & { itemIds: Item[]; bake?: true };
  /** After every transform, cancelled ones too. */
  selectionTransformEnded: { itemIds: Item[] };
  canvasCleared: Bare;
  /** The step named an item that somebody else has removed. */
  undoSkipped: { redo: boolean };
  undoStateChanged: Bare;
  layersChanged: LayerRecord[];
  activeLayerChanged: { layerId: Layer };
  layerPropertyChanged: {
    layerId: Layer;
    property: 'visible' | 'locked' | 'opacity' | 'name' | 'blendMode';
    value: boolean | number | string;
  };
  layerAdded: { layerId: Layer };
  layerRemoved: { layerId: Layer };
  layerReordered: { layerId: Layer };
  toolModeChanged: { mode: number };
  brushChanged: Bare;
  /** A colour was taken from the canvas; the engine draws with it already. */
  colorPicked: { r: Frac; g: Frac; b: Frac };
  /** A tap in text mode; `hitId` is the text there, or 0. */
  textTap: { hitId: Item; x: World; y: World };
  /** A finger or pen that has rested from the start. */
  longPress: { x: Surf; y: Surf; dpr: number };
  /** False when something could not be stored, true once all that waited is kept. */
  storageChanged: { kept: boolean };
  multiFingerTap: { count: number };
  viewTransformChanged: {
    panX: Surf;
    panY: Surf;
    zoom: number;
    rotation: Rad;
    cssW: Cu;
    cssH: Cu;
    panCssX: Cu;
    panCssY: Cu;
  };
  viewportSizeChanged: Bare;
  backgroundChanged: Bare;
  gridChanged: Bare;
  artboardChanged: Bare;
  guideChanged: Bare;
  /** Shown or hidden; "guideChanged" comes with it. */
  guideVisibleChanged: Bare;
  /** The engine has drawn what it was given at start. */
  bootRefreshDone: Bare;
  exportProgress: { phase: 'region' | 'walk' | 'encode' | 'done'; fraction: Frac };
  /** An item has a "lab://" source but no picture yet. */
  labSvgRequested: { src: string; itemId: Item };
  /** A dragged piece of apparatus snapped into an opening; degrees. */
  labSnapped: { itemId: Item; diameter: World; rotation: number };
  copicWheelShown: Bare;
  copicWheelHidden: Bare;
  rotationKnobShown: Bare;
  rotationKnobHidden: Bare;
}

export type EngineEventName = keyof EngineEvents;

/** The events that tell nothing but that they happened. */
export type BareEventName = {
  [Name in EngineEventName]: Bare extends EngineEvents[Name] ? Name : never;
}[EngineEventName];
