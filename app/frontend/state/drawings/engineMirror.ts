/**
 * A copy of what the canvas shows, kept current from the engine's events, so that a drawing outlives the engine that
 * showed it. Single items are read again as they change; the whole drawing only when events don't tell what did.
 */
import { readActiveLayer, readLayers, readOverlays, readViewport, readWorkspace } from '#/lib/drawingDocument/capture';
import type { Viewport } from '#/lib/drawingDocument/document';
import type { LayerRecord } from '#/lib/layers/layerModel';
import type { OverlayState, WorkspaceState } from '#/lib/workspaceSnapshot';
import { type EngineEventName, getVynValue, type VynEngine } from '#/native-package';
import { VIEW_PAN_X, VIEW_PAN_Y, VIEW_ROTATION, VIEW_ZOOM } from '#/native-package/viewSlots';
import { ItemTexts } from './itemTexts';
import { Timer } from './timer';

type Engine = Partial<VynEngine>;

const ITEMS_MS = 250;
/** Reading everything waits until events pause. */
const ALL_ITEMS_MS = 900;
const STATE_MS = 100;

const CHANGES_OVERLAYS: ReadonlySet<EngineEventName> = new Set([
  'guideChanged',
  'guideVisibleChanged',
  'copicWheelShown',
  'copicWheelHidden',
  'rotationKnobShown',
  'rotationKnobHidden',
  'viewTransformChanged',
]);
const CHANGES_WORKSPACE: ReadonlySet<EngineEventName> = new Set([
  'backgroundChanged',
  'gridChanged',
  'artboardChanged',
]);

function parse(payload: string): Record<string, unknown> | undefined {
  try {
    return JSON.parse(payload) ?? undefined;
  } catch {
    return undefined; // The last known state stays.
  }
}

function listOf(payload: string, member: string): (number | string)[] {
  const list = parse(payload)?.[member];
  return Array.isArray(list) ? list : [];
}

/** The view as the engine writes it for native views; it has none before the first engine. */
function viewFromSlots(): Viewport | null {
  const zoom = getVynValue(VIEW_ZOOM);
  if (zoom === 0) return null;
  const [panX, panY, rotation] = [getVynValue(VIEW_PAN_X), getVynValue(VIEW_PAN_Y), getVynValue(VIEW_ROTATION)];
  return { panX, panY, zoom, rotation };
}

export class EngineMirror {
  readonly items = new ItemTexts();
  private knownLayers: LayerRecord[] = [];
  /** Told after every stroke, and long while the layers panel is open: it is read when somebody asks. */
  private unreadLayers = '';
  activeLayerId = 0;
  selectedItemIds: number[] = [];
  viewport: Viewport | null = null;
  overlays: OverlayState = {};
  workspace: WorkspaceState = {};

  private engine: Engine | null = null;
  /** How many of the engine's items, in the order of their appearance, were read. */
  private ingested = 0;
  private needsAll = true;
  private transforming = false;
  private readonly changed = new Set<number | string>();

  private readonly itemsTimer = new Timer();
  private readonly changedTimer = new Timer();
  private readonly overlaysTimer = new Timer();
  private readonly workspaceTimer = new Timer();

  get layers(): LayerRecord[] {
    const layers = this.unreadLayers && parse(this.unreadLayers);
    if (Array.isArray(layers)) this.layers = layers;
    return this.knownLayers;
  }

  set layers(layers: LayerRecord[]) {
    this.knownLayers = layers;
    this.unreadLayers = '';
  }

  onEvent = (name: EngineEventName, payload: string) => {
    switch (name) {
      case 'selectionTransformBegan':
        this.transforming = true;
        return;
      case 'selectionTransformCommit':
      case 'selectionTransformEnded':
        this.endTransform(payload);
        return;
      case 'canvasCleared':
        this.itemsTimer.cancel();
        this.changed.clear();
        this.items.takeAll('[]');
        this.ingested = 0;
        this.refreshAll();
        return;
      case 'itemAdded':
      // With these each item is told too. Should one be missing, their number is wrong, and everything is read.
      case 'itemsPasted':
      case 'layerRemoved':
        this.refreshItems();
        return;
      case 'itemsRestored':
        this.refreshAll();
        return;
      case 'itemsFlipped':
        // Items without wire id are told as transformed.
        this.refreshChanged(listOf(payload, 'items').filter(Boolean));
        return;
      case 'itemRemoved':
      case 'itemReordered':
      case 'itemPropertyChanged':
      case 'itemsTransformed':
        this.changeItems(name, payload);
        return;
      case 'layersChanged':
        this.unreadLayers = payload;
        return;
      case 'activeLayerChanged': {
        const layerId = parse(payload)?.layerId;
        if (typeof layerId === 'number') this.activeLayerId = layerId;
        return;
      }
      case 'selectionChanged': {
        const selection = parse(payload);
        if (selection) this.selectedItemIds = Array.isArray(selection.ids) ? [...selection.ids] : [];
        return;
      }
    }
    if (name === 'viewTransformChanged') this.moveView(payload);
    if (CHANGES_OVERLAYS.has(name)) this.refreshState(this.overlaysTimer, this.readOverlays);
    if (CHANGES_WORKSPACE.has(name)) this.refreshState(this.workspaceTimer, this.readWorkspace);
  };

  private moveView(payload: string) {
    const { panX, panY, zoom, rotation = 0 } = (parse(payload) ?? {}) as Partial<Viewport>;
    if (panX !== undefined && panY !== undefined && zoom !== undefined) this.viewport = { panX, panY, zoom, rotation };
  }

  private endTransform(payload: string) {
    this.transforming = false;
    const itemIds = listOf(payload, 'itemIds');
    const ids = itemIds.length > 0 ? itemIds : listOf(payload, 'items');
    if (ids.length === 0) this.needsAll = true;
    else this.refreshChanged(ids);
    // What appeared meanwhile was left for now.
    this.refreshItems();
  }

  private changeItems(name: EngineEventName, payload: string) {
    if (name === 'itemsTransformed' && payload.includes('"live":true')) return;
    const ids =
      name === 'itemsTransformed'
        ? [...payload.matchAll(/"id":(\d+)/g)].map((match) => Number(match[1]))
        : [Number(/"itemId":(\d+)/.exec(payload)?.[1] ?? 0)].filter((id) => id > 0);
    if (this.needsAll || ids.length === 0) this.refreshAll();
    else if (name === 'itemRemoved') this.drop(ids[0]!);
    else this.refreshChanged(ids);
  }

  private drop(id: number) {
    this.items.drop(id);
    // Too low a number only reads an item twice.
    this.ingested = Math.max(0, this.ingested - 1);
  }

  private refreshAll() {
    this.needsAll = true;
    this.refreshItems();
  }

  private refreshItems() {
    if (!this.engine || this.transforming) return;
    if (this.itemsTimer.isPending && !this.needsAll) return;
    this.itemsTimer.start(this.needsAll ? ALL_ITEMS_MS : ITEMS_MS, this.readNewItems);
  }

  private refreshChanged(ids: readonly (number | string)[]) {
    if (!this.engine) return;
    for (const id of ids) this.changed.add(id);
    if (this.needsAll) this.refreshItems();
    else this.changedTimer.start(ITEMS_MS, this.readChangedItems);
  }

  private refreshState(timer: Timer, read: () => void) {
    if (this.engine && !timer.isPending) timer.start(STATE_MS, read);
  }

  private count(): number {
    try {
      return this.engine?.itemCount?.() ?? -1;
    } catch {
      return -1;
    }
  }

  private readonly readNewItems = () => {
    const { engine } = this;
    if (!engine) return;
    const count = this.count();
    if (!this.needsAll && engine.getItemsPayloadFrom && count >= this.ingested) {
      try {
        if (count > this.ingested) this.items.take(engine.getItemsPayloadFrom(this.ingested));
        this.ingested = count;
        return;
      } catch {
        // Reading everything may still work.
      }
    }
    this.readAllItems();
  };

  private readAllItems() {
    this.needsAll = true;
    try {
      const text = this.engine?.getAllStrokesPayload?.();
      // No list at all is no empty canvas.
      if (!text) return;
      this.items.takeAll(text);
      this.ingested = Math.max(0, this.count());
      this.changed.clear();
      this.needsAll = false;
    } catch {
      // The next event tries again; until then the last known items stand.
    }
  }

  private readonly readChangedItems = () => {
    const { engine } = this;
    if (!engine || this.changed.size === 0) return;
    if (this.needsAll || !engine.getItemsPayloadByIds) {
      this.refreshAll();
      return;
    }
    const ids = [...this.changed];
    this.changed.clear();
    try {
      const found = this.items.take(engine.getItemsPayloadByIds(JSON.stringify(ids)));
      for (const id of ids) if (typeof id === 'number' && !found.has(id)) this.drop(id);
    } catch {
      this.refreshAll();
    }
  };

  private readonly readOverlays = () => {
    if (this.engine) this.overlays = readOverlays(this.engine) ?? this.overlays;
  };

  private readonly readWorkspace = () => {
    if (this.engine) this.workspace = readWorkspace(this.engine) ?? this.workspace;
  };

  private readState() {
    if (!this.engine) return;
    this.readOverlays();
    this.readWorkspace();
    const layers = readLayers(this.engine);
    if (layers.length > 0) this.layers = layers;
    this.activeLayerId = readActiveLayer(this.engine) || this.activeLayerId;
    this.viewport = readViewport(this.engine) ?? viewFromSlots() ?? this.viewport;
  }

  /** Everything that the engine shows at this moment; what it does not answer stays as it was last known. */
  readAll() {
    this.readAllItems();
    this.readState();
  }

  /** From now on this engine is followed. */
  bind(engine: Engine) {
    for (const timer of [this.itemsTimer, this.changedTimer, this.overlaysTimer, this.workspaceTimer]) timer.cancel();
    this.engine = engine;
    this.transforming = false;
    this.needsAll = true;
    this.changed.clear();
    if (!this.workspace.grid && !this.workspace.background) this.readWorkspace();
  }
}
