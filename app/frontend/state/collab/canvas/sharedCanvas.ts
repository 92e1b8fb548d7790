/** The canvas of a room: what stands on it here, what the room knows, and how the one is brought in line with the other. */
import { selectItems } from '#/lib/canvas/selectItems';
import { arrange, changeOf, type RoomChange, writtenItems } from '#/lib/collab/changes';
import type { CollabHub } from '#/lib/collab/hub';
import type { OwnRecord } from '#/lib/collab/ownRecords';
import { orderMembers, RoomTree } from '#/lib/collab/roomTree';
import type { WireGroup } from '#/lib/collab/wire';
import { genWireId } from '#/lib/collab/wireId';
import { attempt } from '#/lib/drawingDocument/attempt';
import type { LayerItem, LayerRecord, VynEngine } from '#/native-package';
import type { CollabStore } from '../collabStore';
import { createWires } from './wires';

export interface CanvasParts {
  store: CollabStore;
  getEngine(): VynEngine | null;
  getHub(): CollabHub | null;
}

/** What a stored drawing calls items without a name. The numbers begin anew with each start of the app. */
const NUMBERED = 'host-init-';

export type SharedCanvas = ReturnType<typeof createSharedCanvas>;

export function createSharedCanvas({ store, getEngine, getHub }: CanvasParts) {
  const items = createWires((local, wire) => getEngine()?.setItemCollabId?.(local, wire));
  const layers = createWires((local, wire) => getEngine()?.setLayerCollabId?.(local, wire));
  /** On the canvas, but not in the room: what somebody draws or types, or can't share, and whether that is the user. */
  const drafts = new Map<string, boolean>();
  /** Own changes that are part of `room`. */
  const confirmed = new WeakSet<OwnRecord>();
  /** What their records say of the groups. */
  const groups = new Map<string, WireGroup>();
  /** What follows from the room's records so far. */
  let room = new RoomTree();
  /** What the engine shows. */
  let shown = new RoomTree();
  /** By the own changes that waited when the canvas was last brought in line. */
  let lastTouched: Iterable<string> = [];
  let isApplying = false;

  /** Under which an item is known on all devices, and stays so when it is stored or removed. */
  function nameOf(local: number): string | null {
    const name = getEngine()?.getItemCollabId?.(local);
    return name && !name.startsWith(NUMBERED) ? name : null;
  }

  /** Layers that the room has never heard of have a name, too. */
  const layerKey = (local: number) => layers.wireOf(local) ?? `#${local}`;
  const localLayer = (key: string) => layers.localOf(key) ?? Number(/^#(\d+)$/.exec(key)?.[1] ?? 0);
  const activeLayer = () => layerKey(getEngine()?.activeLayerId() ?? 0);
  const itemKey = (local: number) => items.wireOf(local) ?? `#${local}`;

  function readLayers(withItems = false): LayerRecord[] {
    const engine = getEngine();
    if (!engine) return [];
    const read = (): LayerRecord[] =>
      attempt(() => JSON.parse(engine.getLayersJson(withItems ? undefined : false))) ?? [];
    const records = read();
    const isWhole = !withItems || records.some(({ children }) => children.length > 0) || !engine.itemCount?.();
    if (isWhole) return records;
    engine.setLayerTreeDetail?.(true);
    const whole = read();
    engine.setLayerTreeDetail?.(false);
    return whole;
  }

  /** Of items, when the canvas was last read. */
  const owners = new Map<string, string>();

  function readTree(isOld = false): RoomTree {
    owners.clear();
    const tree = new RoomTree();
    const list = (parent: string, members: readonly LayerItem[]) => {
      for (const { id, type, owner, children } of members) {
        if (owner) owners.set(itemKey(id), owner);
        const kind = type === 'stroke' || type === 'group' ? type : 'other';
        tree.append(itemKey(id), kind, parent, isOld);
        if (children) list(itemKey(id), children);
      }
    };
    for (const { id, children } of readLayers(true)) {
      tree.layers.push(layerKey(id));
      list(layerKey(id), children);
    }
    return tree;
  }

  /** In the drawing's own order: each group right after its members. */
  function readItems(): LayerItem[] {
    const within = (item: LayerItem): LayerItem[] => [...(item.children ?? []).flatMap(within), item];
    return readLayers(true).flatMap(({ children }) => children.flatMap(within));
  }

  const ownRecords = (seq = 0) => (getHub()?.ownRecords.after(seq) ?? []).filter((record) => !confirmed.has(record));

  /** Own changes that come after the record `seq`. */
  const ownAfter = (seq?: number): RoomChange[] => ownRecords(seq).map(changeOf);

  function confirm(record: OwnRecord) {
    if (confirmed.has(record)) return;
    confirmed.add(record);
    arrange(room, changeOf(record));
  }

  /** What the room will look like with the own changes that are on their way. */
  function expected(): RoomTree {
    const own = ownAfter();
    const tree = room.fork();
    for (const change of own) arrange(tree, change);
    return tree;
  }

  function formGroup(engine: VynEngine, want: RoomTree, id: string) {
    const children = want.members(id);
    for (const child of children) if (want.isGroup(child) && !shown.has(child)) formGroup(engine, want, child);
    const members = children.filter(shown.has);
    if (members.length === 0) return;
    // The engine makes no group of one. Its other members have gone here already.
    const helper = members.length === 1 ? engine.applyCollabStroke?.('', '{}', '[{"x":0,"y":0}]') : undefined;
    const locals = members.map((member) => items.localOf(member)!);
    selectItems(engine, helper ? [...locals, helper] : locals);
    const group = engine.groupSelectedItems();
    items.record(group, id);
    const own = ownAfter().flatMap(writtenItems);
    const made = (groups.get(id) ?? own.find((item) => item.id === id)) as WireGroup | undefined;
    const { owner, visible, locked, opacity = 1 } = made ?? {};
    engine.setItemOwner?.(group, owner || store.getState().hostId || '');
    if (visible === false) engine.setItemVisible(group, 0);
    if (locked) engine.setItemLocked(group, 1);
    if (opacity !== 1) engine.setItemOpacity(group, opacity);
    engine.selectionClear();
    if (!helper) return void shown.group(id, shown.inPaintingOrder(members));
    engine.removeItem(helper);
    shown = readTree();
  }

  /** Makes the engine show what is expected, wherever something has changed. */
  function settle() {
    const engine = getEngine();
    if (!engine) return;
    const want = expected();
    const touched = [...new Set([...room.touched, ...want.touched, ...lastTouched])];
    lastTouched = want.touched;
    room.touched = new Set();

    const move = (id: string, parent: string, index: number) => {
      const group = shown.isGroup(parent) ? items.localOf(parent)! : 0;
      engine.moveItemToParent(items.localOf(id)!, group ? 0 : localLayer(parent), group, index);
      shown.move(id, parent, index);
    };
    const isAside = (id: string) => !want.has(id);

    for (const id of touched) {
      if (!shown.isGroup(id) || want.has(id)) continue;
      engine.ungroupItem?.(items.localOf(id)!);
      shown.remove(id);
    }
    for (const id of touched) if (want.isGroup(id) && !shown.has(id)) formGroup(engine, want, id);
    // What a group gets comes before it loses anything: an emptied one would go.
    for (const id of touched) if (want.isGroup(id) && shown.has(id)) orderMembers(shown, want, id, { isAside, move });
    for (const id of touched) if (want.layers.includes(id)) orderMembers(shown, want, id, { isAside, move });
    for (const id of touched) {
      if (want.has(id) || !shown.has(id) || drafts.has(id)) continue;
      engine.removeItem(items.localOf(id)!);
      shown.remove(id);
    }
    arrangeLayers(engine, want);
  }

  function arrangeLayers(engine: VynEngine, want: RoomTree) {
    for (const layer of shown.layers.filter((each) => layers.localOf(each) && !want.layers.includes(each))) {
      if (engine.removeLayer(localLayer(layer)) === 0) continue;
      layers.forget(localLayer(layer));
      shown.removeLayer(layer);
    }
    want.layers
      .filter((layer) => shown.layers.includes(layer))
      .forEach((layer, index) => {
        if (shown.layers[index] === layer) return;
        engine.reorderLayer(localLayer(layer), index);
        shown.moveLayer(layer, index);
      });
  }

  return {
    /** The room's content is on its way to an empty canvas. */
    isCatchingUp: false,
    items,
    layers,
    drafts,
    groups,
    nameOf,
    layerKey,
    localLayer,
    activeLayer,
    readLayers,
    readItems,
    expected,
    ownAfter,
    confirm,
    /** What the user has changed before the record `seq`. */
    confirmBefore(seq: number) {
      for (const record of ownRecords()) if (record.seq !== null && record.seq < seq) confirm(record);
    },
    settle,
    /** The room can't have the item, and has removed its name: it stays on this canvas under a new one. */
    keepHere(local: number) {
      items.forget(local);
      const name = genWireId();
      items.record(local, name);
      drafts.set(name, true);
      shown = readTree();
    },
    getEngine,
    getHub,
    store,
    /** The room takes a change of an item only from the host and from its owner. */
    mayChange(id: string): boolean {
      const { localUserId, hostId } = store.getState();
      return localUserId === hostId || owners.get(id) === localUserId;
    },
    isInRoom: () => store.getState().isInRoom,
    get room() {
      return room;
    },
    get shown() {
      return shown;
    },
    /** The engine has changed in more ways than its events tell. */
    readAgain() {
      shown = readTree();
    },
    /** The canvas is a room's from now on: an empty one, or, for who opens the room, with what is on it. */
    begin(isHost: boolean) {
      shown = readTree();
      room = isHost ? readTree(true) : new RoomTree();
      lastTouched = [];
      this.isCatchingUp = !isHost;
    },
    reset() {
      this.isCatchingUp = false;
      items.clear();
      layers.clear();
      drafts.clear();
      groups.clear();
    },

    /** True while what the engine reports was caused by somebody else. */
    get isApplying() {
      return isApplying;
    },
    /** Changes the canvas for somebody else: nothing of it is sent, and nothing can be undone. */
    apply<T>(change: (engine: VynEngine) => T): T | undefined {
      const engine = getEngine();
      if (!engine) return undefined;
      const wasApplying = isApplying;
      isApplying = true;
      engine.setRemoteApply?.(true);
      try {
        return change(engine);
      } finally {
        isApplying = wasApplying;
        engine.setRemoteApply?.(wasApplying);
      }
    },
  };
}
