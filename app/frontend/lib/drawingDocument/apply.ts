/** Puts a document on the canvas, as far as it can be read. */

import type { LayerRecord } from '#/lib/layers/layerModel';
import { textNeedsMathFonts, type VynEngine } from '#/native-package';
import { emitDocumentApplied } from '#/state/canvas/canvasSignals';
import { ensureMathFontsFor } from '../brushCatalog';
import { selectItems } from '../canvas/selectItems';
import { applyWorkspaceSnapshot, restoreOverlays } from '../workspaceSnapshot';
import { applyOneItem, type StoredItem } from './applyItem';
import { attempt } from './attempt';
import type { DrawingDocument, Viewport } from './document';
import { fetchMissingBrushPacks } from './missingBrushes';
import { asOwnCanvasChange } from './ownChanges';
import { atOwnRatio } from './pixelRatio';
import { fillRemoteImagesOf } from './remoteImages';

/**
 * Any method may be missing, hence the optional calls: a missing one skips its step.
 */
type Engine = Partial<VynEngine>;

export interface ApplyResult {
  /** From the document's layer ids to the engine's. */
  layerIdMap: Map<number, number>;
  /** Groups included. */
  wireIdToNewItemId: Map<string, number>;
  /** The document holds items that are not on the canvas: what is stored must not be replaced by what is shown. */
  itemsMissing?: true;
}

/**
 * The engine's layer switches take 1 and 0 instead of booleans.
 */
const flag = (on: unknown) => (on ? 1 : 0);

function applyView(engine: Engine, viewport: Viewport | null) {
  if (!viewport) return;
  attempt(() => engine.setViewTransform?.(viewport.panX, viewport.panY, viewport.zoom, viewport.rotation));
}

function applyBrush(engine: Engine, brush: NonNullable<DrawingDocument['brush']>) {
  engine.selectBrush?.(brush.id);
  engine.setWidth?.(brush.width);
  engine.setOpacity?.(brush.opacity);
  engine.setSmoothness?.(brush.smoothness);
  engine.setColor?.(...brush.color);
}

/** The layer that is always there stands for the first record. */
function takeActiveLayer(engine: Engine, name: string): number {
  const id = engine.activeLayerId?.() ?? 0;
  if (id > 0) engine.renameLayer?.(id, name);
  return id;
}

/**
 * Fills `ids` while it goes through the records. Each layer has its own `attempt`, so one that
 * fails does not keep the next from being made.
 */
function applyLayers(engine: Engine, layers: readonly LayerRecord[], ids: Map<number, number>) {
  layers.forEach((layer, place) => {
    attempt(() => {
      const id = place === 0 ? takeActiveLayer(engine, layer.name) : (engine.createLayer?.(layer.name) ?? 0);
      if (!(id > 0)) return;
      // Noted before the settings below, so that a layer still receives its items when one of
      // those calls fails.
      ids.set(layer.id, id);
      if (layer.wire) engine.setLayerCollabId?.(id, layer.wire);
      engine.setLayerVisible?.(id, flag(layer.visible));
      engine.setLayerLocked?.(id, flag(layer.locked));
      engine.setLayerOpacity?.(id, layer.opacity);
      // Tests for a number and not for truth, so that mode 0 is passed on too.
      if (typeof layer.blend_mode === 'number') engine.setLayerBlendMode?.(id, layer.blend_mode);
    });
  });
}

/** One document on its way onto the canvas. */
class Applying {
  /**
   * Filled by `applyLayers` from outside. That must happen before `applyItems`, which looks up the
   * layers of the items here.
   */
  readonly layers = new Map<number, number>();
  readonly items = new Map<string, number>();
  /**
   * Groups wait here until the other items are on the canvas, since they can only be formed from
   * engine ids.
   */
  private readonly groups: StoredItem[] = [];

  constructor(private readonly engine: Engine) {}

  /**
   * The map as JSON text, for the engine's whole-document calls: layer 3 standing for engine layer
   * 12 becomes {"3":12}.
   */
  private layerMap = () => JSON.stringify(Object.fromEntries(this.layers));

  /** The engine's answer to a whole list of items. */
  private takeReply(text: string) {
    attempt(() => {
      const reply = JSON.parse(text || '{}');
      for (const [wire, id] of Object.entries(reply.ids ?? {})) this.items.set(wire, id as number);
      this.groups.push(...(reply.groups ?? []));
      fetchMissingBrushPacks(this.engine, reply.missingBrushes ?? []);
    });
  }

  /** False when items are there that could not be shown. */
  applyItems({ itemsKvKey, itemsPayloadJson = '' }: DrawingDocument): boolean {
    const { engine } = this;
    // Items stored under a key are read by the engine itself; the text in the document is then not
    // looked at.
    if (itemsKvKey && engine.applyDocumentItemsFromKv) {
      const reply = attempt(() => engine.applyDocumentItemsFromKv!(itemsKvKey, this.layerMap()));
      // A failed call and an empty answer both mean that items are missing.
      if (!reply) return false;
      this.takeReply(reply);
      fillRemoteImagesOf(engine, () => engine.getAllStrokesPayload?.(), this.items);
      return true;
    }
    // An empty list, '[]', has two characters and a missing text has none, so there is nothing to
    // apply here.
    if (itemsPayloadJson.length <= 2) return true;
    return this.applyAtOnce(itemsPayloadJson) || this.applyOneByOne(itemsPayloadJson);
  }

  /** The engine takes all items or none, so after a failure they can be tried one by one. */
  private applyAtOnce(items: string): boolean {
    const { engine } = this;
    if (!engine.applyDocumentItems) return false;
    // Started first but not awaited, so the items appear without waiting for the fonts.
    const fonts = attempt(() => ensureMathFontsFor(engine, items));
    const reply = attempt(() => engine.applyDocumentItems!(items, this.layerMap()));
    // Only undefined stands for a failure. An empty reply is still a reply, and trying the items
    // again would put them on the canvas twice.
    if (reply === undefined) return false;
    this.takeReply(reply);
    fillRemoteImagesOf(engine, () => items, this.items);
    // Without fonts the old look stays; the next text that needs them asks again.
    fonts?.then(() => this.layOutAgain(items)).catch(() => {});
    return true;
  }

  /**
   * Gives the html to the engine once more for each text that needs the fonts. It finds the items
   * by the ids that `takeReply` stored, so it must run after that; items without an id or html are
   * passed over.
   */
  private layOutAgain(items: string) {
    for (const { id, html } of JSON.parse(items) as StoredItem[]) {
      const itemId = (id && this.items.get(id)) || 0;
      if (itemId > 0 && html && textNeedsMathFonts(html)) this.engine.updateText?.(itemId, html);
    }
  }

  /**
   * Goes on after an item that fails, so that the others still appear, and returns false if at
   * least one got no id. Text that is not a list gives false at once.
   */
  private applyOneByOne(text: string): boolean {
    const { engine } = this;
    const items = attempt(() => JSON.parse(text) as (StoredItem | null)[]);
    if (!Array.isArray(items)) return false;
    let complete = true;
    for (const item of items) {
      // An empty place in the list holds nothing that could be missing.
      if (!item) continue;
      if (item.kind === 'group') {
        this.groups.push(item);
        continue;
      }
      // An unknown layer gives 0; the item then stays where the engine puts it.
      const layer = this.layers.get(item.layerId!) ?? 0;
      if (layer > 0) attempt(() => engine.setActiveLayer?.(layer));
      const id = applyOneItem(engine, item);
      if (!(id > 0)) {
        complete = false;
        continue;
      }
      if (item.id) this.items.set(item.id, id);
      // Settles the layer even when `setActiveLayer` is missing or has failed.
      if (layer > 0) attempt(() => engine.moveItemToLayer?.(id, layer));
    }
    return complete;
  }

  /** Members come before their group, so groups of groups find theirs. */
  formGroups() {
    const { engine, groups } = this;
    // Groups are formed through the selection, so without these three calls the items stay
    // ungrouped.
    if (groups.length === 0 || !engine.selectionClear || !engine.selectionAddItem || !engine.groupSelectedItems) return;
    for (const group of groups) attempt(() => this.formGroup(group));
    // Leaves nothing selected from the grouping before `select` brings back the document's own
    // selection.
    attempt(() => engine.selectionClear!());
  }

  private formGroup(group: StoredItem) {
    const { engine } = this;
    // Members without an engine id are dropped. Of three children with one missing, the other two
    // still form the group; a single one stays by itself.
    const members = (group.children ?? []).flatMap((wire) => this.items.get(wire) ?? []);
    if (members.length < 2) return;
    selectItems(engine as VynEngine, members);
    const id = engine.groupSelectedItems!();
    if (!(id > 0)) return;
    if (group.id) {
      // Lets a later group in the list name this one as its child.
      this.items.set(group.id, id);
      engine.setItemCollabId?.(id, group.id);
    }
    const layer = this.layers.get(group.layerId!) ?? 0;
    if (layer > 0) engine.moveItemToLayer?.(id, layer);
  }

  /**
   * An empty list leaves the selection alone, and wires that have no item are passed over.
   */
  select(wires: readonly string[]) {
    if (wires.length === 0) return;
    const ids = wires.map((wire) => this.items.get(wire) ?? 0);
    selectItems(
      this.engine as VynEngine,
      ids.filter((id) => id > 0),
    );
  }
}

/**
 * The order matters: layers come before items, which look up their layer, and items before groups
 * and selection, which look up their members. The active layer is set after the items because
 * applying them one by one changes it.
 */
function applyDrawingDocumentInner(engine: Engine, given: DrawingDocument): ApplyResult {
  // If the conversion fails, the document is applied as given.
  const document = attempt(() => atOwnRatio(engine, given)) ?? given;
  const { viewport, brush } = document;
  // Moving the artboard may move the view.
  applyView(engine, viewport);
  applyWorkspaceSnapshot(engine, document.workspace);
  applyView(engine, viewport);
  if (brush) attempt(() => applyBrush(engine, brush));
  restoreOverlays(engine, document.overlays);

  const applying = new Applying(engine);
  attempt(() => applyLayers(engine, document.layers ?? [], applying.layers));
  // An exception counts as missing items too, so the caller learns that the canvas is not the
  // whole document.
  const complete = attempt(() => applying.applyItems(document)) ?? false;
  applying.formGroups();
  const active = applying.layers.get(document.activeLayerId) ?? 0;
  if (active > 0) attempt(() => engine.setActiveLayer?.(active));
  attempt(() => applying.select(document.selectedWireIds ?? []));
  attempt(() => engine.requestBootRefresh?.());

  const result: ApplyResult = { layerIdMap: applying.layers, wireIdToNewItemId: applying.items };
  if (!complete) result.itemsMissing = true;
  return result;
}

/** Never fails; whether all items are there stands in the result. */
export function applyDrawingDocument(engine: Engine, document: DrawingDocument): ApplyResult {
  return asOwnCanvasChange(() => {
    // Progressive fill is on only while the document is applied. The `finally` block switches it
    // off and sends the signal even after an error, each in its own `attempt`, so that a failure
    // of the first does not stop the second.
    attempt(() => engine.setProgressiveFill?.(true));
    try {
      return applyDrawingDocumentInner(engine, document);
    } finally {
      attempt(() => engine.setProgressiveFill?.(false));
      attempt(emitDocumentApplied);
    }
  });
}
