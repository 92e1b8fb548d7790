/**
 * What the engine's modules share: the drawing as plain data, and the few interfaces through which they meet.
 *
 *   document, edits, selection, history, labs  own the content and change it; like the next two rows, they need no canvas
 *   wholeDrawings, storage                     open, save and keep it
 *   tools, view, workspace                     hold what is in the hand, where one looks, what lies below the drawing
 *   brushes                                    turns one stroke into ink
 *   render, input, text, formulas, export      show the content and turn pointers into calls
 *   handle                                     answers the app's calls by asking the module that knows
 *
 * All geometry here is in canvas units (CSS pixels at zoom 1).
 */

import type { EngineEvents } from '#/native-package/engineEventTypes';
import type {
  BrushRecord,
  BrushState,
  Cu,
  Frac,
  Item,
  LabResizeCaps,
  Layer,
  Overlays,
  Paragraph,
  Rad,
  Wire,
  Workspace,
} from '#/native-package/engineTypes';
import type { Told } from './events.ts';

/** Axis-aligned box, in the form of the spatial index. */
export interface Box {
  minX: Cu;
  minY: Cu;
  maxX: Cu;
  maxY: Cu;
}

/** p → c + t + R(rotation) · S(sx, sy) · (p − c) */
export interface Transform {
  cx: Cu;
  cy: Cu;
  tx: Cu;
  ty: Cu;
  sx: number;
  sy: number;
  rotation: Rad;
}

// ---------------------------------------------------------------- content

interface NodeBase {
  readonly id: Item;
  wire: Wire;
  owner: string;
  layer: LayerNode;
  /** The group that holds it, or none. */
  parent: GroupNode | null;
  /** Place among the siblings, rising to the front; fractions stand between neighbours. */
  order: number;
  visible: boolean;
  locked: boolean;
  opacity: Frac;
  mirrorY: boolean;
  /** Everything the node paints lies within it, line width included. */
  bounds: Box;
}

/** Numbers per point in `StrokeNode.points`: x, y, pressure, speed, altitude, azimuth; NaN = the device gave none. */
export const POINT_SIZE = 6;

export interface StrokeNode extends NodeBase {
  kind: 'stroke';
  brushId: string;
  state: BrushState;
  points: Float64Array;
  /** The same for a quick look: whoever looks at the next stroke overwrites them. */
  readonly passingPoints: Float64Array;
  /** The box of the points alone, without the width of the line. */
  box: Box;
  /** How far the curve through the points may leave their box. */
  readonly stray: Cu;
  /** Erases what lies below it in its layer. */
  isEraser: boolean;
}

export interface TextNode extends NodeBase {
  kind: 'text';
  /** Already reduced to the harmless tags and styles. */
  html: string;
  x: Cu;
  y: Cu;
  width: Cu;
  height: Cu;
  rotation: Rad;
  fontSize: Cu;
  color: [Frac, Frac, Frac, Frac];
  fontFamily: string;
}

export interface RichTextNode extends NodeBase {
  kind: 'richtext';
  paragraph: Paragraph;
  html?: string;
  x: Cu;
  y: Cu;
  width: Cu;
  height: Cu;
  rotation: Rad;
}

export interface ImageNode extends NodeBase {
  kind: 'image';
  src: string;
  x: Cu;
  y: Cu;
  width: Cu;
  height: Cu;
  rotation: Rad;
  /** One of `IMAGE_FILTER`. */
  filter: number;
  /** The SVG text of an SVG item; always drawn as an image. */
  svg?: string;
  /** A box only: the source is never read. */
  placeholder?: boolean;
  /** It stands for an item of this device that is more than the canvas can bear, and is saved as that one was. */
  sealed?: Sealed;
}

export interface Sealed {
  kind: string;
  /** The item's own members, as texts hold them, up to the points. */
  members: string;
  /** Of a stroke. */
  points: Pick<StrokeNode, 'passingPoints'> | null;
}

export interface GroupNode extends NodeBase {
  kind: 'group';
  /** Back first. */
  children: Node[];
}

export type Node = StrokeNode | TextNode | RichTextNode | ImageNode | GroupNode;
export type Leaf = Exclude<Node, GroupNode>;

export interface LayerNode {
  readonly id: Layer;
  /** Names it in a room. */
  wire: Wire;
  /** Raised by every visible change of its content. */
  revision: number;
  name: string;
  visible: boolean;
  locked: boolean;
  opacity: Frac;
  /** One of `BLEND_MODE`. */
  blendMode: number;
  /** Back first. */
  children: Node[];
}

/** What changed, for whoever draws. Raised inside the call that changed it, after the change. */
export type Change =
  /** New on top of its layer: adding its ink to the layer's picture is enough. */
  | { type: 'appended'; node: Node }
  /**
   * The pictures of this layer are out of date inside the box. `live`: under a hand, and soon again. `leaf`: nothing else
   * has changed there.
   */
  | { type: 'damaged'; layer: LayerNode; box: Box; live?: boolean; leaf?: Leaf }
  /** A stroke under somebody else's pen has that many new points at its end. */
  | { type: 'grown'; stroke: StrokeNode; count: number }
  /** Opacity, visibility, blend mode or order of layers: the layers' own pictures stand. */
  | { type: 'layers' }
  /** Everything is new. */
  | { type: 'reset' };

/** The drawing as everybody reads it. `document` implements it. */
export interface Content {
  /** Back first; never empty. */
  readonly layers: readonly LayerNode[];
  readonly activeLayer: LayerNode;
  get(id: Item): Node | undefined;
  /** The leaves whose bounds meet the box, in painting order when `sorted`. */
  search(box: Box, sorted?: boolean): Leaf[];
  /** The number of all nodes. */
  readonly size: number;
  subscribe(listener: (change: Change) => void): () => void;
}

// ---------------------------------------------------------------- view

/** The view onto the canvas; pan in surface pixels, see `ViewState` in `view.ts`. */
export interface View {
  readonly panX: number;
  readonly panY: number;
  readonly zoom: number;
  readonly rotation: Rad;
  /** Surface pixels per canvas unit at zoom 1. */
  readonly dpr: number;
  /** Surface size in surface pixels. */
  readonly width: number;
  readonly height: number;
}

// ---------------------------------------------------------------- brushes

/** A stroke on its way to the canvas, or a finished one. */
export interface Ink {
  brushId: string;
  state: BrushState;
  points: Float64Array;
}

export interface LiveInk {
  /**
   * Takes the points added since the last call and draws just their ink. `context` is a transparent canvas of its own,
   * already transformed to canvas units, which keeps what earlier calls drew. Gives the box that changed.
   */
  extend(context: CanvasRenderingContext2D, points: Float64Array, count: number): Box | null;
  /** How that canvas lies over the drawing while the pen is down. */
  readonly opacity: Frac;
  readonly erases: boolean;
  /** The look needs the whole outline (a fill): the canvas is cleared before each call. */
  readonly redraws: boolean;
}

/** Turns strokes into ink. `brushes` implements it; it never reads the content. */
export interface Inker {
  /** How far the ink may reach beyond the box of the points, in canvas units. */
  reach(ink: Ink): Cu;
  /** Half the width of the line at its thickest place within the box; 0 = none of it is there. */
  thickness(ink: Ink, box: Box): Cu;
  /** Draws a finished stroke; `context` is transformed to canvas units, `scale` = its pixels per unit. */
  paint(context: CanvasRenderingContext2D, ink: Ink, scale: number): void;
  /** A stroke that grows under the pen and ends up looking exactly as `paint` draws it. */
  begin(brushId: string, state: BrushState, scale: number): LiveInk;
}

/** The installed brushes. `brushes` implements it; it runs without a canvas. */
export interface BrushShelf {
  /** All installed brushes, family by family in engine order. */
  readonly brushes: readonly BrushRecord[];
  get(id: string): BrushRecord | undefined;
  /** Reads the shipped packs from a folder of the file store. */
  load(folder: string): void;
  /** The family id, or "" when the pack is refused. Kept for later runs. */
  install(pack: Uint8Array): string;
  onChange(listener: () => void): () => void;
}

// ---------------------------------------------------------------- drawing side

/**
 * What the handle asks of the part that draws. `render` makes one per engine when `initGLES` is called; without a canvas
 * (in Node.js) there is none, and the handle answers without it.
 */
export interface Display {
  resize(width: number, height: number): void;
  /** Draws soon; `settled` runs once the canvas shows the present content sharply. */
  refresh(settled?: () => void): void;
  /** The canvas as it is now, into a file. */
  capture(path: string, scale: number): boolean;
  /** The same, but the file follows within moments: for a picture that nobody reads yet. */
  captureSoon(path: string, scale: number): boolean;
  thumbnail(layer: Layer, width: number, height: number): void;
  export(options: ExportOptions): Promise<Uint8Array>;
  cancelExport(): void;
  /** A gesture is under way; a finger that only rests is none. */
  readonly gestureActive: boolean;
  /** Undoes what the hand is drawing; false when it draws nothing. */
  takeBack(): boolean;
  /** The stroke under the pen, or none. */
  readonly activeStroke: Ink | null;
  dispose(): void;
}

export interface ExportOptions {
  format: 0 | 1 | 2 | 3;
  /** What to show, in canvas units, along the canvas axes; for the viewport the view itself. */
  region: Box | 'viewport';
  /** Only these, for a selection. */
  only?: ReadonlySet<Item>;
  width: number;
  height: number;
  /** Region and size anew, when items have taken other room meanwhile. */
  measure(): Pick<ExportOptions, 'region' | 'width' | 'height'>;
  background: boolean;
  grid: boolean | null;
  artboard: boolean | null;
  quality: number;
  transparent: boolean;
  onProgress?(phase: 'region' | 'walk' | 'encode' | 'done', fraction: Frac): void;
}

/** Measures texts. `text` implements it with a canvas; a plain estimate serves without one. */
export interface TextMeasurer {
  measure(node: Pick<TextNode, 'html' | 'fontSize' | 'fontFamily'> | Pick<RichTextNode, 'paragraph' | 'html'>): {
    width: Cu;
    height: Cu;
  };
}

// ---------------------------------------------------------------- what the drawing side may do

/** The view as the hands change it; every change writes the view slots and raises the view event. */
export interface ViewControl extends View {
  set(panX: number, panY: number, zoom: number, rotation: Rad): void;
  /** A finger gesture is under way: the view event waits for its end unless the live stream is on. */
  beginGesture(): void;
  endGesture(): void;
  readonly isHeld: boolean;
  toCanvas(surfX: number, surfY: number): { x: Cu; y: Cu };
  toSurface(x: Cu, y: Cu): { x: number; y: number };
  subscribe(listener: () => void): () => void;
}

/** Settings that the handle's setters write and the hands read at each touch. */
export interface ToolSettings {
  /** One of `TOOL_MODE`. */
  mode: number;
  singleFingerPan: boolean;
  lasso: boolean;
  /** CSS pixels on the screen. */
  nudgeRadius: number;
  slice: { erasers: boolean; activeLayerOnly: boolean; locked: boolean };
  /** One of `FINGER_ACTION`. */
  fingerAction: number;
  lockZoom: boolean;
  lockRotation: boolean;
  lockPan: boolean;
  zoomSnap: boolean;
  rotationSnap: boolean;
  longPress: { enabled: boolean; delay: number; action: number; stylus: boolean; highlight: boolean };
  selectionDrag: boolean;
  /** The pen moves the artboard by its frame. */
  artboardDrag: boolean;
  /** What touches the canvas has closed something; a tap has done its work with that. */
  tapSpent: boolean;
  drawAndHold: { enabled: boolean; delay: number };
  pressure: { enabled: boolean; min: Frac; max: Frac };
  tilt: boolean;
  renderScale: number;
  wetScale: number;
  /** The live stroke of a slow brush is painted coarser. */
  adaptsWet: boolean;
  /** How many times a second a preview is drawn anew while the finger moves. */
  rates: Record<'target' | 'max' | 'resize' | 'nudge' | 'slice' | 'viewport', number>;
  /** A view under the fingers keeps its pictures until they let go. */
  snapshot: boolean;
  /** Ink runs ahead of the pen. */
  prediction: boolean;
  selectionOverlayHidden: boolean;
  followFrame: boolean;
  brush: { id: string; state: BrushState };
}

/** How the handles may change an item's size. */
export interface ResizeCaps {
  mode: LabResizeCaps['mode'];
  width: [least: Cu, most: Cu];
  height: [least: Cu, most: Cu];
}

/** A running transform: previewed by `Core.previews`, one undo step when it is committed. */
export interface TransformSession {
  /** The whole transform since the begin; replaces the last one. */
  update(transform: Transform): void;
  commit(): void;
  cancel(): void;
}

/** Encoded pictures by the `src` of their items. */
export interface PictureShelf {
  /** The bytes behind a file, "kv://", "data:" or web source; null = none here (yet). */
  read(src: string): Promise<Uint8Array | null>;
  /** Keeps it for later runs: by its file where the app has one, else a copy, for instance of a web picture. */
  keep(src: string, bytes: Uint8Array, file?: string): void;
  /** A source has a picture now, or another one: forget what was decoded from it. */
  onChange(listener: (src: string) => void): () => void;
}

/** The engine without its canvas, as the drawing side sees it. The handle's calls and these share one implementation. */
export interface Core {
  readonly content: Content;
  readonly view: ViewControl;
  readonly tools: ToolSettings;
  readonly workspace: Workspace;
  readonly overlays: Overlays;
  readonly shelf: BrushShelf;
  readonly pictures: PictureShelf;
  /** The texture file of each background type, as loaded. */
  readonly textures: ReadonlyMap<number, string>;
  /** Canvas units per centimetre, for the grid and the artboard. */
  readonly unitsPerCm: Cu;
  /** Where the artboard lies, or null while it is off or endless. */
  artboard(): Box | null;
  /** Selected items, in selection order. */
  readonly selection: readonly Item[];
  select(ids: readonly Item[]): void;
  /** Leaves and groups under transforms that are not committed yet: the user's own and peers'. Draw them so. */
  readonly previews: ReadonlyMap<Item, Transform>;
  /** Workspace, overlays, selection, previews, tools: something besides the content wants drawing. */
  onOverlayChange(listener: () => void): () => void;

  /** Whether hands may touch it: visible, unlocked (layer and groups too), and the user's own where that is enforced. */
  reachable(node: Node): boolean;
  /** Why the active layer takes no ink; null = it does. */
  inkRefused(): EngineEvents['strokeRefused'] | null;

  /** Pen down: raises the stroke event and writes "__strokeActive"; the hands write "__strokeX" and "__strokeY". */
  strokeBegan(slice: boolean): void;
  /** Pen up: raises the stroke event while `Display.activeStroke` still answers, then adds the ink (null = cancelled). */
  strokeEnded(ink: Ink | null): void;
  /** A slice: these strokes go, those pieces take their place, as one step. */
  replaceStrokes(pieces: ReadonlyMap<Item, Float64Array[]>): void;
  /** Nudging: new points from `start` on, live until the gesture ends. */
  reshapeLive(id: Item, start: number, points: Float64Array): void;
  reshapeDone(): void;
  beginTransform(ids: readonly Item[]): TransformSession;
  /** A dragged piece of apparatus is drawn to what it fits. */
  joinDragged(id: Item, transform: Transform): Transform;
  dragEnded(): void;
  /** None for items that can be stretched freely. */
  resizeCaps(id: Item): ResizeCaps | undefined;
  /** Fonts have arrived: every text is measured again. */
  fontsArrived(): void;
  moveGuide(x: Cu, y: Cu, rotation: Rad): void;
  moveArtboard(x: Cu, y: Cu): void;
  /** The surface has other pixels now. What lies on it keeps its place and size among the buttons. */
  moveToDensity(dpr: number, width: number, height: number): void;
  colorPicked(r: Frac, g: Frac, b: Frac): void;
  /** Any other event of the hands: "textTap", "longPress", "multiFingerTap", "exportProgress" … */
  emit(...event: Told): void;
  setToolMode(mode: number): void;
}
