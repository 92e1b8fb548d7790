/** All lasting changes of a room, in the order in which everybody gets them. */
import { inBatches } from '#/lib/collab/batches';
import { CHAIN_GENESIS, chainNext } from '#/lib/collab/chain';
import { arrange, layerOpsOf } from '#/lib/collab/changes';
import { type CollabEvents, RECORD_EVENT, type RecordEvent, type StampedMethod } from '#/lib/collab/protocol';
import { RoomTree } from '#/lib/collab/roomTree';
import type { LayerOp, RecordStamp, WireItem } from '#/lib/collab/wire';
import { eventFrame, type Room, type Seat, tell } from './room';

type Uploaded = 'LayerOpsBatch' | 'CanvasStateBatch';

type Entry = {
  [Event in RecordEvent | Uploaded]: {
    event: Event;
    payload: CollabEvents[Event];
    /** The items and layers that it is about. */
    ids: string[];
    /** Who did it. */
    by: string;
    at: number;
    /** Uploads have no place in the chain. */
    stamp: RecordStamp | null;
    /** Counts entries of both kinds. */
    order: number;
  };
}[RecordEvent | Uploaded];

export interface RoomMemory {
  entries: Entry[];
  /** How many there ever were. */
  count: number;
  last: RecordStamp;
  /** The author of every item that the room ever had. */
  readonly owners: Map<string, string>;
  /** Wire ids of the layers it has. */
  readonly layers: Set<string>;
}

export const newMemory = (): RoomMemory => ({
  entries: [],
  count: 0,
  last: { seq: 0, chainHead: CHAIN_GENESIS },
  owners: new Map(),
  layers: new Set(),
});

export const isBehind = (seat: Seat) => seat.catchUp !== null;

type NewEntry = Pick<Entry, 'event' | 'payload' | 'ids' | 'stamp'>;

function keep({ room: { memory, hubState }, person }: Seat, entry: NewEntry) {
  memory.count += 1;
  memory.entries.push({ ...entry, by: person.id, at: hubState.lived(), order: memory.count } as Entry);
}

/** Keeps an entry and sends it to everybody else. Who is yet to catch up gets it then. */
function add(seat: Seat, entry: NewEntry) {
  // First: what can't be written can't be told to anybody who comes later.
  const frame = entryFrame(entry);
  keep(seat, entry);
  for (const other of seat.room.seats.values()) if (other !== seat && !isBehind(other)) other.connection?.send(frame);
}

const entryFrame = ({ event, payload, stamp }: Pick<Entry, 'event' | 'payload' | 'stamp'>) =>
  eventFrame(event, { ...payload, ...stamp } as typeof payload);

/** Gives a change its place in the chain, and tells the others. */
export function append<Method extends StampedMethod>(
  seat: Seat,
  method: Method,
  payload: CollabEvents[(typeof RECORD_EVENT)[Method]],
  ids: string[],
): RecordStamp {
  const { memory } = seat.room;
  const seq = memory.last.seq + 1;
  const opItem = ids[0] ?? '';
  const stamp = { seq, chainHead: chainNext(memory.last.chainHead, seq, method, opItem), op: method, opItem };
  add(seat, { event: RECORD_EVENT[method], payload, ids, stamp });
  memory.last = stamp;
  return stamp;
}

/**
 * Adds what a host has on its canvas. An upload never changes, removes or revives anything: only items that the room
 * never had are kept, and the layers they need.
 */
export function addUpload(seat: Seat, items: WireItem[], layers: LayerOp[]): void {
  const { memory, hostId, seats } = seat.room;
  // A canvas also keeps what the others were just drawing. That comes when they have finished it.
  const isUnfinished = (id: string) => [...seats.values()].some(({ drafts }) => drafts.has(id));
  // Whoever reads it later may have another host.
  const fresh = items
    .filter(({ id }) => !memory.owners.has(id) && !isUnfinished(id))
    .map((item) => ({ owner: hostId, ...item }));
  for (const { id, owner } of fresh) memory.owners.set(id, owner || hostId);
  const needed = new Set(fresh.map((item) => 'layerWire' in item && item.layerWire));
  const created = layers.filter(({ layer }) => needed.has(layer) && !memory.layers.has(layer));
  for (const { layer } of created) memory.layers.add(layer);

  if (created.length > 0) {
    const ids = created.map(({ layer }) => layer);
    add(seat, { event: 'LayerOpsBatch', payload: { ops: created }, ids, stamp: null });
  }
  for (const items of inBatches(fresh)) {
    const ids = items.map(({ id }) => id);
    // Never the last one of its kind: a group may wait for members of a later batch.
    add(seat, { event: 'CanvasStateBatch', payload: { items, batchIndex: 0, totalBatches: 2 }, ids, stamp: null });
  }
}

const itemsIn = ({ event, payload }: Entry): WireItem[] => {
  if (event === 'StrokeAdded') return [payload.payload];
  if (event === 'ItemsReplaced') return payload.added;
  return event === 'CanvasStateBatch' ? payload.items : [];
};

/** Where everything but strokes lies. */
function placesIn(entries: readonly Entry[]): LayerOp[] {
  const tree = new RoomTree();
  for (const entry of entries) arrange(tree, entry);
  tree.clearStrokes();
  return tree.layers.flatMap((layer) =>
    [layer, ...tree.within(layer).filter(tree.isGroup)].flatMap((parent) =>
      tree.members(parent).map((item, index): LayerOp => {
        return { op: 'moveItem', layer, item, index, ...(parent !== layer && { group: parent }) };
      }),
    ),
  );
}

/** Strokes from before a clearing are of no more use to anybody, but for groups that hold something else, too. */
export function forgetStrokes(seat: Seat) {
  const { memory } = seat.room;
  // Things that stay were moved to places between strokes. Nobody who comes later could find those.
  const isMoved = memory.entries.some((entry) => layerOpsOf(entry).some(({ op }) => op === 'moveItem'));
  const places = isMoved ? placesIn(memory.entries) : [];
  const items = memory.entries.flatMap(itemsIn);
  const strokes = new Set(items.flatMap(({ id, kind = 'stroke' }) => (kind === 'stroke' ? id : [])));
  for (const item of items) if (item.kind === 'group') for (const child of item.children) strokes.delete(child);
  memory.entries = memory.entries.flatMap((entry) => narrow(entry, (id) => !strokes.has(id)) ?? []);
  if (places.length > 0) keep(seat, { event: 'LayerOpsBatch', payload: { ops: places }, ids: [], stamp: null });
}

/** For a room that nobody is in. */
export function forgetItems({ memory }: Room) {
  memory.entries = memory.entries.filter((entry) => layerOpsOf(entry).some(({ op }) => op !== 'moveItem'));
}

/** The part of an entry that is about certain ids; null when nothing is left of it. */
function narrow(entry: Entry, isMeant: (id: string) => boolean): Entry | null {
  if (entry.ids.every(isMeant)) return entry;
  const ids = entry.ids.filter(isMeant);
  if (ids.length === 0) return null;
  const { payload } = entry;
  const part = { ...payload } as Record<string, unknown>;
  if ('itemIds' in payload) part.itemIds = payload.itemIds.filter(isMeant);
  if ('items' in payload) part.items = payload.items.filter(({ id }) => isMeant(id));
  if ('ops' in payload) part.ops = payload.ops.filter(({ layer }) => isMeant(layer));
  if ('removed' in payload) {
    part.removed = payload.removed.filter(isMeant);
    part.added = payload.added.filter(({ id }) => isMeant(id));
  }
  return { ...entry, payload: part, ids } as Entry;
}

/** Tells old changes as if they happened now: without their stamps, and as nobody's own. */
function retell(seat: Seat, entries: Entry[]) {
  for (const { event, payload } of entries) {
    const { senderId, ...rest } = payload as { senderId?: string };
    const isAnonymous = event === 'ApplyItemsTransform' || event === 'ItemsFlipped' || event === 'CanvasCleared';
    seat.connection?.send(eventFrame(event, (isAnonymous ? rest : payload) as typeof payload));
  }
}

const createdLayers = (entry: Entry): LayerOp[] | null => {
  if (entry.event === 'LayerOpsBatch') return entry.payload.ops;
  return entry.event === 'LayerOp' && entry.payload.payload.op === 'create' ? [entry.payload.payload] : null;
};

/** All that the room ever had. What is being drawn will be finished, but a picture may never arrive. */
function hadWhole({ memory, seats }: Room): string[] {
  const had = new Set(memory.owners.keys());
  for (const { drafts } of seats.values()) for (const id of drafts.keys()) had.add(id);
  for (const item of memory.entries.flatMap(itemsIn)) {
    if (item.kind !== 'image') continue;
    if (item.pending) had.delete(item.id);
    else had.add(item.id);
  }
  return [...had];
}

/** Everything, for an empty canvas: first the layers in one batch, before which its own empty layer gives way. */
export function tellEverything(seat: Seat) {
  const { memory, gallery } = seat.room;
  const { entries } = memory;
  const firstOther = entries.findIndex((entry) => !createdLayers(entry));
  const leading = firstOther < 0 ? entries.length : firstOther;
  const ops = entries.slice(0, leading).flatMap((entry) => createdLayers(entry) ?? []);
  if (ops.length > 0) tell(seat, 'LayerOpsBatch', { ops });
  retell(seat, entries.slice(leading));
  for (const item of gallery.values()) tell(seat, 'MediaLibraryItemAdded', item);
  // Groups that still wait for members are built now.
  tell(seat, 'CanvasStateBatch', { items: [], batchIndex: 0, totalBatches: 1, had: hadWhole(seat.room) });
  seat.toldUntil = { order: memory.count, seq: memory.last.seq };
}

/** What a host lacks who came back with `known` on its canvas, saved at about the time when its connection was lost. */
export function tellMissing(seat: Seat, known: ReadonlySet<string>, since: number) {
  const missing = seat.room.memory.entries.flatMap((entry) => {
    if (entry.stamp && entry.at >= since) return [entry];
    return narrow(entry, (id) => !known.has(id)) ?? [];
  });
  retell(
    seat,
    missing.filter(({ ids, at }) => ids.length > 0 || at >= since),
  );
  tell(seat, 'CanvasStateBatch', { items: [], batchIndex: 0, totalBatches: 1 });
}

/**
 * What others did after the record `seq`. The caller's own records came as replies; told again, they would undo what it
 * has done since. So would an upload that it may have got already, for the items that it has changed after it.
 */
export function tellSince(seat: Seat, seq: number) {
  const { entries } = seat.room.memory;
  const isOwn = (entry: Entry) => entry.by === seat.person.id;
  // Who stands before that place has lost the connection before all of it arrived.
  const told = seq >= seat.toldUntil.seq ? seat.toldUntil.order : 0;
  const known = entries.findLastIndex(({ stamp, order }) => order <= told || (stamp && stamp.seq <= seq));
  const missed = entries.slice(known + 1);
  const touched = new Set(missed.filter(isOwn).flatMap(({ ids }) => ids));
  for (const entry of missed) {
    if (isOwn(entry)) continue;
    const told = entry.stamp ? entry : narrow(entry, (id) => !touched.has(id));
    if (told) seat.connection?.send(entryFrame(told));
  }
}
