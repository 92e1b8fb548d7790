/**
 * Everything that crosses the seam to the drawing engine: the handle's operations and the records
 * they take and give. On a phone the handle is a native object, in the browser the class in `host/engine`.
 * An operation marked `?` may be missing on older engines: test for it before calling.
 */

import type {
  CodeOf,
  EXPORT_FORMAT,
  EXPORT_REGION,
  FINGER_ACTION,
  LONG_PRESS_ACTION,
  REORDER,
  RESIZE_MODE,
  TOOL_MODE,
} from './engineCodes';
import type { EngineEventName } from './engineEventTypes';

/** Surface pixel = CSS pixel × pixel ratio, from the canvas's top left corner. */
export type Surf = number;
/** World pixel: one surface pixel at zoom 1. */
export type World = number;
/** Canvas unit = world pixel ÷ pixel ratio; the same on every device. */
export type Cu = number;
/** Radians, clockwise on the screen (y grows downwards). */
export type Rad = number;
/** 0 to 1. */
export type Frac = number;
/** true and false are accepted too; getters give the number. */
export type Flag = 0 | 1 | boolean;
/** Local ids, above 0; 0 = none, refused or failed. */
export type Item = number;
export type Layer = number;
/** Wire id: names an item on every device and in documents; "" = none. */
export type Wire = string;
/** JSON text of T. */
// biome-ignore lint/correctness/noUnusedVariables: T documents what the text holds
export type Json<T> = string;
/** With or without "file://". */
export type Path = string;
/** Given out as Uint8Array; ArrayBuffer is accepted too. */
export type Bytes = Uint8Array;

export type Point = { x: Cu; y: Cu; p: Frac; s?: number; al?: Rad; az?: Rad };
// p pressure; s speed, al altitude, az azimuth are copied along. When read: p, else pressure, else 0.5

export type Common = {
  // members in this order
  lid: Item;
  id: Wire; // id = wire id, else "host-init-" + lid
  kind: 'stroke' | 'text' | 'richtext' | 'image' | 'group'; // none = stroke
  layerId: Layer;
  owner?: string;
  order?: number; // place among the siblings, rising to the front; only a moved item's text changes
  visible?: false;
  locked?: true;
  opacity?: Frac;
  mirrorY?: 1; // only when not the default
}; // a bulk apply obeys order to mirrorY, peers ignore them
export type DocumentItem = Common &
  (
    | { kind: 'stroke'; brushId: string; brushState: BrushState; points: Point[] }
    | {
        kind: 'text';
        html: string;
        x: Cu;
        y: Cu;
        fontSize: Cu;
        r: Frac;
        g: Frac;
        b: Frac;
        a: Frac;
        fontFamily: string;
        rotation: Rad;
      }
    | { kind: 'richtext'; paragraph: Paragraph; html?: string; x: Cu; y: Cu; rotation: Rad }
    | { kind: 'image'; src: string; x: Cu; y: Cu; width: Cu; height: Cu; rotation: Rad; opacity: Frac; filter?: number }
    | { kind: 'group'; children: Wire[] }
  ); // the members' ids as in their own records
export type WirePayload = DocumentItem; // of one item, without lid and id; a group adds childIds: Item[]
// image src: "kv://<key>", file path, "collab://files/<id>", web address, "lab://…", "data:", "blob:"

export type BrushState = {
  brushId: string;
  width: Cu;
  opacity: Frac;
  smoothness: Frac;
  color: [Frac, Frac, Frac];
  [more: string]: unknown;
};
// everything the look needs, independent of ratio and zoom; free beyond that, but never a member named lid
export type Paragraph = { runs: { kind: string; text?: string; color?: number; size?: Cu; family?: string }[] };
// kind "br" = line break; color = 32-bit ARGB

export type ApplyReply = { ids?: Record<Wire, Item>; groups?: DocumentItem[]; missingBrushes?: string[] };

export type LayerRecord = {
  /** Raised by every visible change on the layer. */
  revision?: number;
  id: Layer;
  name: string;
  visible: boolean;
  locked: boolean;
  opacity: Frac;
  blend_mode: number;
  parent_id: 0;
  is_group: false;
  has_erasers: boolean;
  active: boolean;
  children: LayerItem[];
};
export type LayerItem = {
  // back first; members only inside their group
  id: Item;
  type: 'stroke' | 'image' | 'text' | 'group';
  visible: boolean;
  locked: boolean;
  opacity: Frac;
  owner?: string;
  children?: LayerItem[];
};

export type ItemInfo = {
  id: Item;
  kind: string;
  src?: string;
  x: World;
  y: World;
  w: World;
  h: World; // centre, unrotated box
  rotation: Rad;
  scale: 1;
  mirrorY: Flag;
  opacity: Frac;
  visible: Flag;
  locked: Flag;
  layerId: Layer;
  svg: Flag;
  svgHash: number; // FNV-1a 32 over the UTF-8 bytes of the SVG text held, 0 = none
  gid?: Item; // only while its group is transformed; never 0
  vec?: Flag;
  params?: Record<string, number>;
  pfx?: Frac;
  pfy?: Frac;
};

/** A bound of 0 is none. */
export type LabResizeCaps = {
  mode: CodeOf<typeof RESIZE_MODE>;
  minW: World;
  maxW: World;
  minH: World;
  maxH: World;
};

/** In the units of the item's drawing, whose box begins at x0, y0. */
export type LabSnapping = {
  box: { x0: number; y0: number; w: number; h: number };
  snaps: LabSnap[];
  hull: { x: number; y: number }[];
};
/** `angle`: the way it faces, in degrees, 0 = up. `d` is a bore, `length` the extent of a surface or rod. */
export type LabSnap = {
  kind: string;
  at: { x: number; y: number };
  angle: number;
  d?: number;
  length?: number;
  plug?: boolean;
};

export type Workspace = {
  background: { type: number; r: Frac; g: Frac; b: Frac };
  grid: {
    type: number;
    spacingCm: number;
    subdivisions: number;
    lineWeight: number;
    opacity: Frac;
    angle: number;
    autoColor: boolean;
    majorColor?: [Frac, Frac, Frac, Frac];
    minorColor?: [Frac, Frac, Frac, Frac];
  };
  artboard: {
    preset: number;
    widthCm: number;
    heightCm: number;
    enabled: boolean;
    confineGrid: boolean;
    showBorder: boolean;
    dimOutside: boolean;
    dimOpacity: Frac;
    x: World;
    y: World;
  };
  dpr: number;
}; // lets a reader rescale x and y
export type Overlays = {
  guide: {
    visible: boolean;
    originX: World;
    originY: World;
    rotation: Rad;
    radius1: number;
    radius2: number;
    viewScale: number;
    sectorStart: number;
    sectorEnd: number;
    showRuler: boolean;
    showProtractor: boolean;
    showCrosshair: boolean;
    showRadii: boolean;
    showChord: boolean;
    showArc: boolean;
    showCircle1: boolean;
    showCircle2: boolean;
    showEllipse: boolean;
    showRect: boolean;
    autoColor: boolean;
  };
  copic: { visible: false };
  knob: { visible: false };
};

export type BrushRecord = {
  id: string;
  name: string;
  packName: string;
  packId: string; // as the manifest of brush packs writes it, letter case too
  minWidth: Cu;
  maxWidth: Cu;
  widthBookmarks: number[];
  renderTypeName?: string;
  brushType?: string | number;
  isEraser: boolean;
  isSlice: boolean;
  defaultColor?: [Frac, Frac, Frac];
  minShapeSpacing: number;
  maxShapeSpacing: number;
  minShapeScatter: number;
  maxShapeScatter: number;
  minRotation: number;
  maxRotation: number;
  rotateAlongPath: boolean; // degrees
  forcedMinSpeed: number;
  forcedMaxSpeed: number;
  forcedMinPressure: Frac;
  forcedMaxPressure: Frac;
  forcedMinTilt: number;
  forcedMaxTilt: number;
  shapeTextures: Path[];
  grainTexture?: Path;
  grainScale: number;
  grainRotation: number;
  lockGrainPosition: boolean;
  filterShape: boolean;
  // nine curves of 25 numbers, 1 = no effect: size, opacity, spacing × Pressure, Speed, Tilt
  sizePressure: number[];
  sizeSpeed: number[];
  sizeTilt: number[];
  opacityPressure: number[];
  opacitySpeed: number[];
  opacityTilt: number[];
  spacingPressure: number[];
  spacingSpeed: number[];
  spacingTilt: number[];
};

/**
 * The handle of one drawing engine; one exists per mount of the canvas surface. A call has done all it does when it
 * returns, and the events it raises have been told by then. An id that names nothing, or a text that can't be read, makes
 * it do nothing and give 0, "" or null.
 */
export interface VynEngine {
  // Life cycle and surface
  /** The one listener for everything that the engine raises; a new one takes the place of the old. */
  setOnEvent(cb: (name: EngineEventName, payload: string) => void): void;
  /** Starts drawing into the mounted surface. False = it can't: the canvas has failed. */
  initGLES(width: Surf, height: Surf): boolean;
  /** The surface has another size; the view stays. Raises "viewportSizeChanged". */
  resize(width: Surf, height: Surf): void;
  /** Surface pixels per CSS pixel; set once, before anything is drawn. */
  setDevicePixelRatio(ratio: number): void;
  getDevicePixelRatio?(): number;
  /** The resolution of drawing against the surface's, 0.25 to 2; changes no size and no place. */
  setRenderScale?(scale: number): void;
  getRenderScale?(): number;
  /** The surface's size times the render scale, not rounded. */
  getRenderWidth(): number;
  getRenderHeight(): number;
  /** The folder of the brush packs that come with the app; "" = none. */
  getBundledBrushPacksPath(): Path;
  /** Lists the brushes found there. Raises nothing. */
  loadBrushPacks(path: Path): void;
  /** What formulas are laid out with: hand it to `initTex`. */
  getBundledMicroTexResPath(): Path;
  initTex(path: Path): void;
  /** The folder of the paper pictures, without a closing "/". */
  getBundledTexturesPath?(): Path;
  /** Withholds events of that name, or tells them again; all are told at first. Does not count its callers. */
  setEventForwardedToJs(name: EngineEventName, on: boolean): void;
  /** On: "viewTransformChanged" at each frame of a gesture; off, as at first: at its end. */
  setViewStreamLive?(on: boolean): void;
  /** On while a document is filled in: no undo steps, nobody's ownership, and items may appear one by one. */
  setProgressiveFill?(on: boolean): void;
  /** "bootRefreshDone" follows once everything given so far has been drawn. */
  requestBootRefresh?(): void;
  /** 0 = none. A finger that only rests is none. */
  isAnyGestureActive(): number;
  /** Shows that the canvas follows somebody else's view. */
  setFollowFrame?(on: boolean): void;
  /** Ends drawing and events for good. Reading goes on answering with the last state, and storage goes on working. */
  shutdown?(): void;

  // View
  /** Where the canvas's origin lies on the surface. */
  getViewPanX?(): Surf;
  getViewPanY?(): Surf;
  /** 0.01 to 64; never 0. */
  getViewZoom?(): number;
  getViewRotation?(): Rad;
  /** Moves the view, whatever the locks say. Raises "viewTransformChanged"; the view's slots follow at once. */
  setViewTransform(panX: Surf, panY: Surf, zoom: number, rotation: Rad): void;
  /** Shows what somebody else sees, fitted into this surface; sizes and pan in the sender's CSS pixels. */
  applyRemoteViewport?(width: Cu, height: Cu, panX: Cu, panY: Cu, zoom: number, rotation: Rad): void;
  /** "x,y" of the canvas point under that place. */
  screenToWorld(x: Surf, y: Surf): string;
  /** Moves the view until the item is in it; selects nothing. */
  focusItem(id: Item): void;
  /** 1 = fingers can't change it; calls still can. */
  setViewLocks?(zoom: Flag, rotation: Flag, pan: Flag): void;
  /** Fingers come to rest at 100 % and its like, and at every eighth of a turn. */
  setZoomSnap?(on: boolean): void;
  setRotationSnap?(on: boolean): void;

  // Tools and input
  /** Raises "toolModeChanged" when it was another. */
  setToolMode(mode: CodeOf<typeof TOOL_MODE>): void;
  /** While drawing, one finger moves the view instead. */
  setSingleFingerPan?(on: Flag): void;
  /** 1 = selects with a lasso, 0 = with a rectangle. */
  setLassoMode(mode: Flag): void;
  /** How far around the finger strokes are pushed: 5 to 300 CSS pixels on the screen. */
  setNudgeRadius?(radius: number): void;
  getNudgeRadius?(): number;
  /** What the slice brush cuts: eraser strokes too, only the active layer, locked items too. */
  setSliceSettings?(erasers: Flag, activeLayerOnly: Flag, locked: Flag): void;
  setFingerAction?(code: CodeOf<typeof FINGER_ACTION>): void;
  /** Whether a finger that rests raises "longPress". */
  setLongPressEnabled?(on: boolean): void;
  setLongPressDelay?(seconds: number): void;
  /** What a long press does besides. Taking the colour there raises "colorPicked". */
  setLongPressAction?(code: CodeOf<typeof LONG_PRESS_ACTION>): void;
  /** What a long press selects lights up. */
  setHighlightSelection?(on: boolean): void;
  setSelectionDragEnabled?(on: boolean): void;
  /** A pen that starts on the artboard's frame moves the artboard. */
  setArtboardDragEnabled?(on: boolean): void;
  /** The touch on the canvas has closed something: should it be no more than a tap, it leaves no ink. */
  spendTap?(): void;
  /** A stroke held at its end becomes the clean shape that it means. */
  setDrawAndHoldEnabled?(on: boolean): void;
  setDrawAndHoldDelay?(seconds: number): void;
  setPressureEnabled?(on: boolean): void;
  /** The pressures that count as none and as full; may be equal or in the wrong order. */
  setPressureRange?(min: Frac, max: Frac): void;
  setTiltEnabled?(on: boolean): void;
  setStylusLongPressEnabled?(on: boolean): void;
  /** 0 = every point of the pen counts. */
  setStrokeInputCapFps?(fps: number): void;

  // Brushes and colour
  /** Every installed brush, family by family. */
  getBrushesJson(): Json<BrushRecord[]>;
  /**
   * The brush to draw with, at its own width, opacity and smoothness. Raises "brushChanged", also when it was active.
   */
  selectBrush(id: string): void;
  getActiveBrushId?(): string;
  getActiveBrushName(): string;
  /** Of the active brush, like opacity and smoothness; the getters give back what was set. */
  setWidth(w: Cu): void;
  getWidth(): Cu;
  setOpacity(o: Frac): void;
  getOpacity(): Frac;
  setSmoothness(s: Frac): void;
  getSmoothness(): Frac;
  /** One colour for all brushes and for new texts. */
  setColor(r: Frac, g: Frac, b: Frac, a: Frac): void;
  getColorR(): Frac;
  getColorG(): Frac;
  getColorB(): Frac;
  getColorA?(): Frac;
  /** The brush is as its pack made it, before the call returns. */
  resetBrush?(id: string): void;
  /** Adds a family for good; strokes that waited for it take their look. Below 0 = refused. */
  installBrushPack(pack: Bytes): number | Promise<number>;
  /** The same for the letters of formulas. */
  installMathFonts(pack: Bytes): number | Promise<number>;
  /** The user's settings of each brush, to be handed back in a later run; free beyond the id. */
  getUserBrushStates?(): Json<{ id: string }[]>;
  /** May come before the brushes do. */
  applyUserBrushStates?(states: Json<{ id: string }[]>): void;
  /** True once `VynBrushPreview` can show the brush's stroke. */
  loadBakedBrushPreview(id: string): Promise<boolean>;
  /** The same for many ids, joined by line feeds; missing pictures are made. */
  loadBakedBrushPreviews(ids: string): Promise<unknown>;

  // Items and their payloads
  /** Items of every kind, groups and their members too. */
  itemCount?(): number;
  /** The id that the next new item gets; of several copies the first. */
  peekNextItemId(): Item;
  /** "" when the item is gone. */
  getItemInfo(id: Item): Json<ItemInfo>;
  /** The item as a room gets it; "" when it is gone. An image's `src` is "" until its size is final. */
  getItemWirePayload?(id: Item): Json<WirePayload>;
  /** The whole drawing: layer by layer, back to front, a group after its members. */
  getAllStrokesPayload?(): Json<DocumentItem[]>;
  /** Items from that place on, in the order in which they came to the canvas, joined by commas without brackets. */
  getItemsPayloadFrom?(position: number): string;
  /** The same form for those of the items that still exist; a group brings its members. */
  getItemsPayloadByIds?(ids: Json<(Item | Wire)[]>): string;
  /** With its members; a group that is left empty goes too. Raises "itemRemoved" for each. */
  removeItem(id: Item): void;
  /** The left top corner of the unturned box. Raises "itemsTransformed", within an item edit once at its end. */
  setItemPosition(id: Item, left: World, top: World): void;
  /** About the middle of the box. Raises "itemsTransformed" likewise. */
  setItemRotation(id: Item, rotation: Rad): void;
  /**
   * 0 = left becomes right, 1 = top becomes bottom, about that point. Raises "itemsFlipped". For a peer the point is
   * in canvas units.
   */
  flipItem(id: Item, vertical: Flag, cx: World, cy: World): void;
  /** Raises "itemPropertyChanged", as locking and opacity do. */
  setItemVisible(id: Item, on: Flag): void;
  setItemLocked(id: Item, on: Flag): void;
  setItemOpacity(id: Item, o: Frac): void;
  /** What is done to the item until the commit, however long it takes, is one undo step. */
  itemEditBegin(id: Item): void;
  itemEditCommit(id: Item): void;
  /** The item's name on every device; kept and saved with it. */
  setItemCollabId?(id: Item, wire: Wire): void;
  getItemCollabId?(id: Item): Wire;
  /** Who made it; shows in payloads and in the layer list. */
  setItemOwner?(id: Item, user: string): void;

  // Text
  /** A new text at that place. 0 = refused. Raises "itemAdded". */
  addRichText(html: string, x: World, y: World, size: Cu, r: Frac, g: Frac, b: Frac, a: Frac, family: string): Item;
  /** Lays the text out anew. Raises "itemsTransformed" without a size. */
  updateText(id: Item, html: string): void;
  /**
   * A formula as a PNG with see-through ground, `wrap` pixels wide at most (0 = no limit), colour 0xRRGGBBAA. No
   * bytes = failed.
   */
  renderLatexPng?(tex: string, size: number, wrap: number, rgba: number): Bytes;

  // Images and SVG items
  /** A picture with its middle there, at most half the view large. Raises "itemAdded". */
  addImageFromFile?(path: Path, x: Surf, y: Surf, one: 1): Item;
  /** Gives an image item its picture; place, size and source stay. Above 0 = loaded. */
  loadItemImageFile(id: Item, path: Path): number;
  /** Changes only the text that names the source. */
  setItemImageSrc(id: Item, src: string): void;
  /** One of `IMAGE_FILTER`. Raises "itemPropertyChanged". */
  setItemImageFilter?(id: Item, code: number): void;
  /** A drawing from SVG with its middle there; `src` is what is saved and sent. Raises "itemAdded". */
  addSvgItem(svg: string, cx: World, cy: World, w: World, h: World, src: string): Item;
  /**
   * Another SVG and size, with point (ax, ay) of the old box staying in place as (bx, by) of the new one. 1 = done.
   */
  updateSvgItem(id: Item, svg: string, w: World, h: World, ax: Frac, ay: Frac, bx: Frac, by: Frac): number;
  /** Apparatus without a picture from before there was a listener; handed over once. */
  getPendingLabSvgRequests?(): Json<{ src: string; itemId: Item }[]>;
  /** What the handles of an item may do to its size. */
  setItemResizeCaps?(id: Item, caps: Json<LabResizeCaps>): void;
  /**
   * How the item looks while its transform runs, anchored like `updateSvgItem` to the box in which it began. 1 = shown.
   * The last one stays at the release; `svgHash` tells which that was.
   */
  setItemLiveSvg?(id: Item, svg: string, w: World, h: World, ax: Frac, ay: Frac, bx: Frac, by: Frac): number;
  /** Where the item can be joined to others; "" = nowhere. */
  setItemSnapping?(id: Item, snapping: Json<LabSnapping> | ''): void;
  /** "x,y,flag": a joint of that kind near the point, flag 1 = there is one. Without a kind the search ends. */
  labSnapPoint?(id: Item, kind: string, x: World, y: World): string;

  // Groups and order
  /** The new group, which is then selected; 0 with fewer than two items. Raises "itemAdded" and "selectionChanged". */
  groupSelectedItems(): Item;
  /** The group goes, its members stay where they are. Raises "itemRemoved" for the group alone. */
  ungroupSelected?(): void;
  ungroupItem?(id: Item): void;
  /** Among its siblings, like the next three. Raises "itemReordered". */
  bringItemToFront(id: Item): void;
  sendItemToBack(id: Item): void;
  bringItemForward?(id: Item): void;
  sendItemBackward?(id: Item): void;
  selectionReorder?(code: CodeOf<typeof REORDER>): void;
  /**
   * Into a layer or a group there. `index` counts the children before the item is taken out; nothing enters itself.
   */
  moveItemToParent(id: Item, layer: Layer, group: Item | 0, index: number): void;
  /** Right onto the layer, on top; what is right there already stays in its place. */
  moveItemToLayer?(id: Item, layer: Layer): void;
  /** The index as in `moveItemToParent`. */
  reorderItemInLayer(id: Item, index: number): void;

  // Selection and clipboard
  /** Every change of the selection raises "selectionChanged". */
  selectionClear(): void;
  /** Not for a member of a selected group. */
  selectionAddItem(id: Item): void;
  /** This item and no other. */
  selectionSelectItem(id: Item): void;
  /** These and no others, told once. */
  selectItems?(ids: readonly Item[]): void;
  selectionCount?(): number;
  /** Into the items' own clipboard, which outlives the drawing. */
  selectionCopy(): void;
  selectionDelete(): void;
  /** Copies right above their sources, moved by that much, and then selected. Raises "itemAdded", "itemsPasted". */
  selectionDuplicate(dx: Cu, dy: Cu): void;
  /** Onto the active layer with its middle there, and then selected. Raises "itemAdded", "itemsPasted". */
  selectionPasteAtScreen(x: Surf, y: Surf): void;
  selectionPasteCenter(): void;
  clipboardHasItems(): number;
  /** About the middle of the selection. Raises "itemsFlipped". */
  selectionFlipH(): void;
  selectionFlipV(): void;
  /** −1 = no image is selected. */
  selectionGetImageFilter?(): number;
  selectionSetImageFilter?(code: number): void;
  /** 1 = the engine turns the selection by the angles that follow, and tells of it as of a finger's turn. */
  selectionRotateBegin?(): number;
  selectionRotateUpdate(angle: Rad): void;
  selectionRotateEnd(keep: 1): void;
  /** 1 = neither frame nor handles. */
  setSelectionOverlayHidden?(on: Flag): void;

  // Layers
  /** Back first. Items are listed while tree detail is on, and never with `false`. */
  getLayersJson(detail?: false): Json<LayerRecord[]>;
  /** Whether "layersChanged" and the list name the items on each layer. */
  setLayerTreeDetail?(on: boolean): void;
  /** The layer's name on every device; kept and saved with it. */
  setLayerCollabId?(id: Layer, wire: Wire): void;
  getLayerCollabId?(id: Layer): Wire;
  activeLayerId(): Layer;
  /** Where the pen draws. Raises "activeLayerChanged". */
  setActiveLayer(id: Layer): void;
  /** The id that the next new layer gets. */
  peekNextLayerId(): Layer;
  /** On top, and active unless a peer made it. Raises "layerAdded". */
  createLayer(name: string): Layer;
  /** With its items. 0 = refused, as for the last layer. Raises "itemRemoved" for each, and "layerRemoved". */
  removeLayer(id: Layer): number;
  /** Raises "layerPropertyChanged", as the next four do. */
  renameLayer(id: Layer, name: string): void;
  setLayerVisible(id: Layer, on: Flag): void;
  setLayerLocked(id: Layer, on: Flag): void;
  setLayerOpacity(id: Layer, o: Frac): void;
  /** One of `BLEND_MODE`. */
  setLayerBlendMode(id: Layer, mode: number): void;
  /** The layer stands at that index afterwards, 0 = back. Raises "layerReordered". */
  reorderLayer(id: Layer, index: number): void;
  layerCount?(): number;
  /** Makes the picture that `VynLayerThumb` shows; size in pixels. */
  cacheLayerThumbnail(id: Layer, width: number, height: number): void;
  /** Removes every stroke; texts and images stay. Raises "canvasCleared". */
  clear(): void;
  /** Removes everything and leaves one new layer; can't be undone. Raises "canvasCleared". */
  clearAll?(): void;

  // Workspace: background, grid, artboard, guide
  /** Background, grid and artboard; never empty. */
  getWorkspaceStateJson?(): Json<Workspace>;
  /** The guide and what else lies over the canvas; never empty. */
  getOverlaysStateJson?(): Json<Overlays>;
  /** The picture for backgrounds of that type. */
  loadBackgroundTexture?(type: number, file: Path): void;
  /**
   * One of `BACKGROUND_TYPE`. Raises "backgroundChanged"; every setter of grid, artboard and guide raises its own
   * likewise.
   */
  setBackground(type: number, r: Frac, g: Frac, b: Frac): void;
  /** One of `GRID_TYPE`. Each keeps its own spacing and look. */
  setGridType(type: number): void;
  getGridType?(): number;
  setGridSpacingCm?(cm: number): void;
  getGridSpacingCm?(): number;
  /** For engines without `setGridSpacingCm`. */
  setGridSpacing(cm: number): void;
  getGridSpacing?(): number;
  /** 1 to 10. */
  setGridSubdivisions(n: number): void;
  getGridSubdivisions?(): number;
  /** 0.25 to 4. */
  setGridLineWeight(w: number): void;
  getGridLineWeight?(): number;
  setGridOpacity(o: Frac): void;
  getGridOpacity?(): Frac;
  setGridAngle?(angle: number): void;
  /** 1 = the lines take a colour that stands out from the background. */
  setGridAutoColor(on: Flag): void;
  getGridAutoColor?(): Flag;
  setGridMajorColor(r: Frac, g: Frac, b: Frac, a: Frac): void;
  setGridMinorColor(r: Frac, g: Frac, b: Frac, a: Frac): void;
  setArtboardEnabled(on: Flag): void;
  getArtboardEnabled?(): Flag;
  /** One of `ARTBOARD_PRESET`. */
  setArtboardPreset(code: number): void;
  getArtboardPreset?(): number;
  /** Also chooses the preset `OwnSize`; of this and the next call the last one holds. */
  setArtboardCustomSize(w: Cu, h: Cu): void;
  setArtboardCustomSizeCm?(w: number, h: number): void;
  /** 0 = it has no size. */
  getArtboardWidth?(): Cu;
  getArtboardHeight?(): Cu;
  getArtboardWidthCm?(): number;
  getArtboardHeightCm?(): number;
  /** Width and height change places. */
  flipArtboardOrientation(): void;
  /** Moves it into the middle of the view. */
  recenterArtboardToViewport?(): void;
  setArtboardPosition?(x: World, y: World): void;
  setArtboardConfineGrid(on: Flag): void;
  getArtboardConfineGrid?(): Flag;
  setArtboardShowBorder(on: Flag): void;
  setArtboardDimOutside(on: Flag): void;
  setArtboardDimOpacity(o: Frac): void;
  guideIsVisible?(): Flag;
  /** Raises "guideVisibleChanged" too. */
  guideSetVisible?(on: Flag): void;
  guideSetOrigin?(x: World, y: World): void;
  guideSetRotation?(r: Rad): void;
  guideSetRadii?(r1: number, r2: number): void;
  guideSetViewScale?(s: number): void;
  guideSetSector?(start: number, end: number): void;
  setGuideAutoColor?(on: Flag): void;
  guideSetFlags?(
    ruler: Flag,
    protractor: Flag,
    crosshair: Flag,
    radii: Flag,
    chord: Flag,
    arc: Flag,
    circle1: Flag,
    circle2: Flag,
    ellipse: Flag,
    rect: Flag,
  ): void;

  // History
  /** One step; without one, nothing. Raises what the change itself raises, then "undoStateChanged". */
  undoLayerOp?(): void;
  redoLayerOp?(): void;

  // Documents and key-value store
  /** Null = nothing is kept there. A drawing comes as the text of a `DrawingDocument`. */
  kvGet?(key: string): Promise<string | null>;
  /**
   * In effect on return, and kept for good. Throws when the device takes nothing more, and has then changed nothing.
   */
  kvSet?(key: string, text: string): void;
  kvDelete(key: string): void;
  /**
   * Reads a drawing that the engine saved into memory, where `loadDocumentMeta` and `applyDocumentItemsFromKv` find it
   * until another one is opened. False when there is none.
   */
  fetchDocument?(key: string): Promise<boolean>;
  /** What an item's "kv://" source names; "" = missing. */
  kvGetBlobBase64?(key: string): string;
  kvPutBlobBase64?(key: string, base64: string): void;
  /** Keeps the drawing as it is now. Throws on failure, and the earlier one stands. */
  saveDocumentToKv?(key: string): void;
  /** A drawing that the engine saved, without its items; "" for any other text. */
  loadDocumentMeta?(key: string): Json<object>;
  /** Adds all items or none, each on the layer that its `layerId` maps to. Raises "itemsRestored". */
  applyDocumentItems?(items: Json<DocumentItem[]>, layers: Json<Record<string, Layer>>): Json<ApplyReply>;
  /** The same from a drawing that the engine saved. */
  applyDocumentItemsFromKv?(key: string, layers: Json<Record<string, Layer>>): Json<ApplyReply>;
  /** Forgets only what can be made again: previews and render caches. */
  clearStore?(): void | Promise<void>;
  /** A packed text; no bytes = this engine doesn't pack. */
  vynPack(text: string, level: number): Bytes;
  /** "" = it can't open this. */
  vynUnpack(body: Bytes): string;
  /** No bytes = it can't. */
  transcodeToAvif?(image: Bytes, quality: number, longSide: number): Bytes;

  // Peers
  /**
   * On while a peer's change is made: it can't be undone here, and neither locks nor owners refuse it. Does not count
   * its callers.
   */
  setRemoteApply?(on: boolean): void;
  /** With `enforce` 1, gestures and calls reach only this user's items. */
  setCollabOwnership?(user: string, host: string, enforce: Flag): void;
  /** The stroke under the pen; "" without one. */
  getActiveStrokePayload?(): Json<{ brushId: string; brushState: object; points: Point[] }>;
  /** Its points from that one on; "" without one. */
  getActiveStrokePointsFrom?(index: number): Json<Point[]>;
  /** A stroke that somebody else draws, found again by its wire id. */
  peerStrokeBegin?(wire: Wire, brushId: string, state: Json<object>, points: '[]'): Item;
  peerStrokeAddPoints?(wire: Wire, points: Json<Point[]>): void;
  /** With its final points, when given. A stroke whose beginning was missed is made now. */
  peerStrokeEnd?(wire: Wire, points: Json<Point[]> | ''): Item;
  /** The final look and points of a stroke that has come live. */
  peerStrokeFinalize?(id: Item, state: Json<object>, points: Json<Point[]>): void;
  /** New points from `start` on, or in place of all. */
  peerStrokeReshape(id: Item, start: number, all: Flag, points: Json<Point[]>): void;
  /** A finished stroke; an unknown brush draws plainly until its pack has come. */
  applyCollabStroke?(brushId: string, state: Json<object>, points: Json<Point[]>): Item;
  /** Adds the text of that wire id, or changes it. Colours from 0 to 1, or all from 0 to 255. */
  peerTextApply?(
    wire: Wire,
    html: string,
    x: Cu,
    y: Cu,
    size: Cu,
    r: number,
    g: number,
    b: number,
    a: Frac,
    family: string,
  ): Item;
  peerTextRemove(wire: Wire): void;
  peerRichTextApply?(wire: Wire, paragraph: Json<Paragraph>, x: Cu, y: Cu): Item;
  /** An image, also while its picture is not there. 0 = a source that a peer must not name. */
  peerImageApply?(src: string, x: Cu, y: Cu, w: Cu, h: Cu, rotation: Rad, opacity: Frac): Item;
  /** A box that stands for a picture on its way; its source is never read. */
  peerImagePlaceholder?(src: string, x: Cu, y: Cu, w: Cu, h: Cu, rotation: Rad, opacity: Frac): Item;
  /** For good: scaled, turned about (cx, cy) and moved. Raises "itemsTransformed". */
  applyItemTransform(id: Item, cx: Cu, cy: Cu, tx: Cu, ty: Cu, sx: number, sy: number, rotation: Rad): void;
  /** Shows items as somebody drags them, by the totals since the drag began. Other items' previews stay. */
  applyPeerLiveTransform(
    ids: Json<Item[]>,
    cx: Cu,
    cy: Cu,
    tx: Cu,
    ty: Cu,
    sx: number,
    sy: number,
    rotation: Rad,
  ): void;
  /** Drops every such preview. */
  endPeerLiveTransform?(cancelled: Flag): void;

  // Export and pictures
  /** −1 = as shown; no bytes = failed. */
  exportDrawingAsync(
    format: CodeOf<typeof EXPORT_FORMAT>,
    region: CodeOf<typeof EXPORT_REGION>,
    x: number,
    y: number,
    w: number,
    h: number,
    background: Flag,
    grid: Flag | -1,
    artboard: Flag | -1,
    scale: number,
    quality: number,
    transparent: Flag,
  ): Promise<Bytes>;
  /** "width,height" that such an export has. */
  exportPixelSize?(region: number, x: number, y: number, w: number, h: number, scale: number): string;
  /** Of the last export, as the next two: ask right after it has settled. "cancelled" after a cancel. */
  exportError?(): string;
  exportMime?(): string;
  exportExt?(): string;
  /** Ends the running export; it settles without bytes. */
  cancelExport?(): void;
  /** Writes what the canvas shows now. True = the file is there. */
  captureCanvasPng?(path: Path, scale: number): boolean;
  captureVeilPng?(path: Path, scale: number): boolean;

  // Settings and quality
  /** How often the canvas is drawn at most. */
  setTargetFps(fps: number): void;
  getTargetFps?(): number;
  setMaxFps(fps: number): void;
  getMaxFps?(): number;
  /**
   * How often a preview is drawn anew while a finger moves, 5 to 120; between two, the picture there follows the
   * finger.
   */
  setResizeFps?(fps: number): void;
  setNudgeFps?(fps: number): void;
  setSliceFps?(fps: number): void;
  setViewportFps?(fps: number): void;
  getResizeFps?(): number;
  getNudgeFps?(): number;
  getSliceFps?(): number;
  getViewportFps?(): number;
  /** The resolution of the stroke under the pen: 1, 0.75, 0.5 or 0.25. */
  setWetScale?(scale: number): void;
  /** 1 = nothing is drawn anew before the finger lifts. */
  setSnapshotMode(on: Flag): void;
  /** How much ink, in millions of stamps, a live preview may draw. */
  setLiveInstanceCeiling?(millions: number): void;
  /** Any of `AUTO_QUALITY`, added up. */
  setAutoQuality?(mask: number): void;
  /** Draws the stroke a little ahead of the pen. */
  setLivePrediction?(on: boolean): void;
  /** Shows which parts are drawn anew. */
  setDebugRebuildFlash?(on: boolean): void;
  /** CSS pixels in a real centimetre of this screen. */
  setCmCalibration?(cssPxPerCm: number): void;
  getCmCalibration?(): number;
}
