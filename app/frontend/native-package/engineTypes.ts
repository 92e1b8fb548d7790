/**
 * Everything that crosses the seam to the drawing engine: the handle's operations and the records
 * they take and give. On a phone the handle is a native object, in the browser the class in `host/engine`.
 * An operation marked `?` may be missing on older engines: test for it before calling.
 */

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
  packId: string; // = manifest (7.103), same letter case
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

/** The handle of one drawing engine; one exists per mount of the canvas surface. */
export interface VynEngine {
  // Life cycle and surface
  setOnEvent(cb: (name: EngineEventName, payload: string) => void): void;
  initGLES(width: Surf, height: Surf): boolean;
  resize(width: Surf, height: Surf): void;
  setDevicePixelRatio(ratio: number): void;
  getDevicePixelRatio?(): number;
  setRenderScale?(scale: number): void;
  getRenderScale?(): number;
  getRenderWidth(): number;
  getRenderHeight(): number;
  getBundledBrushPacksPath(): Path;
  loadBrushPacks(path: Path): void;
  getBundledMicroTexResPath(): Path;
  initTex(path: Path): void;
  getBundledTexturesPath?(): Path;
  setEventForwardedToJs(name: EngineEventName, on: boolean): void;
  setViewStreamLive?(on: boolean): void;
  setProgressiveFill?(on: boolean): void;
  requestBootRefresh?(): void;
  isAnyGestureActive(): number;
  setFollowFrame?(on: boolean): void;
  shutdown?(): void;

  // View
  getViewPanX?(): Surf;
  getViewPanY?(): Surf;
  getViewZoom?(): number;
  getViewRotation?(): Rad;
  setViewTransform(panX: Surf, panY: Surf, zoom: number, rotation: Rad): void;
  applyRemoteViewport?(width: Cu, height: Cu, panX: Cu, panY: Cu, zoom: number, rotation: Rad): void;
  screenToWorld(x: Surf, y: Surf): string;
  focusItem(id: Item): void;
  setViewLocks?(zoom: Flag, rotation: Flag, pan: Flag): void;
  setZoomSnap?(on: boolean): void;
  setRotationSnap?(on: boolean): void;

  // Tools and input
  setToolMode(mode: 0 | 1 | 2 | 3 | 4): void;
  setSingleFingerPan?(on: Flag): void;
  setLassoMode(mode: Flag): void;
  setNudgeRadius?(radius: number): void;
  getNudgeRadius?(): number;
  setSliceSettings?(erasers: Flag, activeLayerOnly: Flag, locked: Flag): void;
  setFingerAction?(code: 0 | 1 | 2 | 4): void;
  setLongPressEnabled?(on: boolean): void;
  setLongPressDelay?(seconds: number): void;
  setLongPressAction?(code: 0 | 1 | 2): void;
  setHighlightSelection?(on: boolean): void;
  setSelectionDragEnabled?(on: boolean): void;
  setDrawAndHoldEnabled?(on: boolean): void;
  setDrawAndHoldDelay?(seconds: number): void;
  setPressureEnabled?(on: boolean): void;
  setPressureRange?(min: Frac, max: Frac): void;
  setTiltEnabled?(on: boolean): void;
  setStylusLongPressEnabled?(on: boolean): void;
  setStrokeInputCapFps?(fps: number): void;

  // Brushes and colour
  getBrushesJson(): Json<BrushRecord[]>;
  selectBrush(id: string): void;
  getActiveBrushId?(): string;
  getActiveBrushName(): string;
  setWidth(w: Cu): void;
  getWidth(): Cu;
  setOpacity(o: Frac): void;
  getOpacity(): Frac;
  setSmoothness(s: Frac): void;
  getSmoothness(): Frac;
  setColor(r: Frac, g: Frac, b: Frac, a: Frac): void;
  getColorR(): Frac;
  getColorG(): Frac;
  getColorB(): Frac;
  getColorA?(): Frac;
  resetBrush?(id: string): void;
  installBrushPack(pack: Bytes): number | Promise<number>;
  installMathFonts(pack: Bytes): number | Promise<number>;
  getUserBrushStates?(): Json<{ id: string }[]>;
  applyUserBrushStates?(states: Json<{ id: string }[]>): void;
  loadBakedBrushPreview(id: string): Promise<boolean>;
  loadBakedBrushPreviews(ids: string): Promise<unknown>;

  // Items and their payloads
  itemCount?(): number;
  peekNextItemId(): Item;
  getItemInfo(id: Item): Json<ItemInfo>;
  getItemWirePayload?(id: Item): Json<WirePayload>;
  getAllStrokesPayload?(): Json<DocumentItem[]>;
  getItemsPayloadFrom?(position: number): string;
  getItemsPayloadByIds?(ids: Json<(Item | Wire)[]>): string;
  removeItem(id: Item): void;
  setItemPosition(id: Item, left: World, top: World): void;
  setItemRotation(id: Item, rotation: Rad): void;
  flipItem(id: Item, vertical: Flag, cx: World, cy: World): void;
  setItemVisible(id: Item, on: Flag): void;
  setItemLocked(id: Item, on: Flag): void;
  setItemOpacity(id: Item, o: Frac): void;
  itemEditBegin(id: Item): void;
  itemEditCommit(id: Item): void;
  setItemCollabId?(id: Item, wire: Wire): void;
  getItemCollabId?(id: Item): Wire;
  setItemOwner?(id: Item, user: string): void;

  // Text
  addRichText(html: string, x: World, y: World, size: Cu, r: Frac, g: Frac, b: Frac, a: Frac, family: string): Item;
  updateText(id: Item, html: string): void;
  renderLatexPng?(tex: string, size: number, wrap: number, rgba: number): Bytes;

  // Images and SVG items
  addImageFromFile?(path: Path, x: Surf, y: Surf, one: 1): Item;
  loadItemImageFile(id: Item, path: Path): number;
  setItemImageSrc(id: Item, src: string): void;
  setItemImageFilter?(id: Item, code: number): void;
  addSvgItem(svg: string, cx: World, cy: World, w: World, h: World, src: string): Item;
  updateSvgItem(id: Item, svg: string, w: World, h: World, ax: Frac, ay: Frac, bx: Frac, by: Frac): number;
  getPendingLabSvgRequests?(): Json<{ src: string; itemId: Item }[]>;

  // Groups and order
  groupSelectedItems(): Item;
  ungroupSelected?(): void;
  ungroupItem?(id: Item): void;
  bringItemToFront(id: Item): void;
  sendItemToBack(id: Item): void;
  bringItemForward?(id: Item): void;
  sendItemBackward?(id: Item): void;
  selectionReorder?(code: 0 | 1 | 2 | 3): void;
  moveItemToParent(id: Item, layer: Layer, group: Item | 0, index: number): void;
  moveItemToLayer?(id: Item, layer: Layer): void;
  reorderItemInLayer(id: Item, index: number): void;

  // Selection and clipboard
  selectionClear(): void;
  selectionAddItem(id: Item): void;
  selectionSelectItem(id: Item): void;
  selectionCount?(): number;
  selectionCopy(): void;
  selectionDelete(): void;
  selectionDuplicate(dx: Cu, dy: Cu): void;
  selectionPasteAtScreen(x: Surf, y: Surf): void;
  selectionPasteCenter(): void;
  clipboardHasItems(): number;
  selectionFlipH(): void;
  selectionFlipV(): void;
  selectionGetImageFilter?(): number;
  selectionSetImageFilter?(code: number): void;
  selectionRotateBegin?(): number;
  selectionRotateUpdate(angle: Rad): void;
  selectionRotateEnd(keep: 1): void;
  setSelectionOverlayHidden?(on: Flag): void;

  // Layers
  getLayersJson(detail?: false): Json<LayerRecord[]>;
  setLayerTreeDetail?(on: boolean): void;
  setLayerCollabId?(id: Layer, wire: Wire): void;
  getLayerCollabId?(id: Layer): Wire;
  activeLayerId(): Layer;
  setActiveLayer(id: Layer): void;
  peekNextLayerId(): Layer;
  createLayer(name: string): Layer;
  removeLayer(id: Layer): number;
  renameLayer(id: Layer, name: string): void;
  setLayerVisible(id: Layer, on: Flag): void;
  setLayerLocked(id: Layer, on: Flag): void;
  setLayerOpacity(id: Layer, o: Frac): void;
  setLayerBlendMode(id: Layer, mode: number): void;
  reorderLayer(id: Layer, index: number): void;
  layerCount?(): number;
  cacheLayerThumbnail(id: Layer, width: number, height: number): void;
  clear(): void;
  clearAll?(): void;

  // Workspace: background, grid, artboard, guide
  getWorkspaceStateJson?(): Json<Workspace>;
  getOverlaysStateJson?(): Json<Overlays>;
  loadBackgroundTexture?(type: number, file: Path): void;
  setBackground(type: number, r: Frac, g: Frac, b: Frac): void;
  setGridType(type: number): void;
  getGridType?(): number;
  setGridSpacingCm?(cm: number): void;
  getGridSpacingCm?(): number;
  setGridSpacing(cm: number): void;
  getGridSpacing?(): number;
  setGridSubdivisions(n: number): void;
  getGridSubdivisions?(): number;
  setGridLineWeight(w: number): void;
  getGridLineWeight?(): number;
  setGridOpacity(o: Frac): void;
  getGridOpacity?(): Frac;
  setGridAngle?(angle: number): void;
  setGridAutoColor(on: Flag): void;
  getGridAutoColor?(): Flag;
  setGridMajorColor(r: Frac, g: Frac, b: Frac, a: Frac): void;
  setGridMinorColor(r: Frac, g: Frac, b: Frac, a: Frac): void;
  setArtboardEnabled(on: Flag): void;
  getArtboardEnabled?(): Flag;
  setArtboardPreset(code: number): void;
  getArtboardPreset?(): number;
  setArtboardCustomSize(w: Cu, h: Cu): void;
  setArtboardCustomSizeCm?(w: number, h: number): void;
  getArtboardWidth?(): Cu;
  getArtboardHeight?(): Cu;
  getArtboardWidthCm?(): number;
  getArtboardHeightCm?(): number;
  flipArtboardOrientation(): void;
  recenterArtboardToViewport?(): void;
  setArtboardPosition?(x: World, y: World): void;
  setArtboardConfineGrid(on: Flag): void;
  getArtboardConfineGrid?(): Flag;
  setArtboardShowBorder(on: Flag): void;
  setArtboardDimOutside(on: Flag): void;
  setArtboardDimOpacity(o: Frac): void;
  guideIsVisible?(): Flag;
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
  undoLayerOp?(): void;
  redoLayerOp?(): void;

  // Documents and key-value store
  kvGet?(key: string): Promise<string | null>;
  kvSet?(key: string, text: string): void;
  kvDelete(key: string): void;
  kvGetBlobBase64?(key: string): string;
  kvPutBlobBase64?(key: string, base64: string): void;
  saveDocumentToKv?(key: string): void;
  loadDocumentMeta?(key: string): Json<object>;
  applyDocumentItems?(items: Json<DocumentItem[]>, layers: Json<Record<string, Layer>>): Json<ApplyReply>;
  applyDocumentItemsFromKv?(key: string, layers: Json<Record<string, Layer>>): Json<ApplyReply>;
  clearStore?(): void | Promise<void>;
  vynPack(text: string, level: number): Bytes;
  vynUnpack(body: Bytes): string;
  transcodeToAvif?(image: Bytes, quality: number, longSide: number): Bytes;

  // Peers
  setRemoteApply?(on: boolean): void;
  setCollabOwnership?(user: string, host: string, enforce: Flag): void;
  getActiveStrokePayload?(): Json<{ brushId: string; brushState: object; points: Point[] }>;
  getActiveStrokePointsFrom?(index: number): Json<Point[]>;
  peerStrokeBegin?(wire: Wire, brushId: string, state: Json<object>, points: '[]'): Item;
  peerStrokeAddPoints?(wire: Wire, points: Json<Point[]>): void;
  peerStrokeEnd?(wire: Wire, points: Json<Point[]> | ''): Item;
  peerStrokeFinalize?(id: Item, state: Json<object>, points: Json<Point[]>): void;
  peerStrokeReshape(id: Item, start: number, all: Flag, points: Json<Point[]>): void;
  applyCollabStroke?(brushId: string, state: Json<object>, points: Json<Point[]>): Item;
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
  peerImageApply?(src: string, x: Cu, y: Cu, w: Cu, h: Cu, rotation: Rad, opacity: Frac): Item;
  peerImagePlaceholder?(src: string, x: Cu, y: Cu, w: Cu, h: Cu, rotation: Rad, opacity: Frac): Item;
  applyItemTransform(id: Item, cx: Cu, cy: Cu, tx: Cu, ty: Cu, sx: number, sy: number, rotation: Rad): void;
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
  endPeerLiveTransform?(cancelled: Flag): void;

  // Export and pictures
  exportDrawingAsync(
    format: 0 | 1 | 2 | 3,
    region: 0 | 1 | 2 | 3 | 4,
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
  exportPixelSize?(region: number, x: number, y: number, w: number, h: number, scale: number): string;
  exportError?(): string;
  exportMime?(): string;
  exportExt?(): string;
  cancelExport?(): void;
  captureCanvasPng?(path: Path, scale: number): boolean;
  captureVeilPng?(path: Path, scale: number): boolean;

  // Settings and quality
  setTargetFps(fps: number): void;
  getTargetFps?(): number;
  setMaxFps(fps: number): void;
  getMaxFps?(): number;
  setResizeFps?(fps: number): void;
  setNudgeFps?(fps: number): void;
  setSliceFps?(fps: number): void;
  setViewportFps?(fps: number): void;
  getResizeFps?(): number;
  getNudgeFps?(): number;
  getSliceFps?(): number;
  getViewportFps?(): number;
  setWetScale?(scale: number): void;
  setSnapshotMode(on: Flag): void;
  setLiveInstanceCeiling?(millions: number): void;
  setAutoQuality?(mask: number): void;
  setLivePrediction?(on: boolean): void;
  setDebugRebuildFlash?(on: boolean): void;
  setCmCalibration?(cssPxPerCm: number): void;
  getCmCalibration?(): number;
}
