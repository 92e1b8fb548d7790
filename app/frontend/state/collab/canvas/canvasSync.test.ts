/*
 * Puts several people into one process, each with an engine, store, client and canvas sync of
 * their own, and joins them to one hub over connections held in memory. Time is faked, and the
 * tests move it on to let messages travel. The first tests each play one situation; the last three
 * let seeded random hands draw while lines break and people come and go, and then compare what
 * everybody has on the canvas.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TextTool } from '#/components/views/CanvasScreen/textTool';
import type { OwnRecord } from '#/lib/collab/ownRecords';
import { registerRoomTools } from '#/lib/collab/roomTools';
import type { TextBox, WireImage } from '#/lib/collab/wire';
import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import type { LayerOp } from '#/lib/layers/layerOp';
import type { DocumentItem, LayerRecord } from '#/native-package';
import { BLEND_MODE } from '#/native-package/engineCodes';
import { createModules } from '../../../../../host/engine/assemble';
import { createHandle } from '../../../../../host/engine/createEngine';
import { type Ink, POINT_SIZE } from '../../../../../host/engine/model';
import { addStroke, createRandom, idsOf } from '../../../../../host/engine/testKit';
import { takeUpload } from '../../../../../server/hub/drawing';
import { createHub, type Hub } from '../../../../../server/hub/hub';
import { welcomeHost } from '../../../../../server/hub/seats';
import { createNetwork, memoryConnection } from '../../../../../server/hub/testNetwork';
import { memoryStore } from '../../../../../server/store';
import { createCollabClient } from '../collabClient';
import { createCollabStore } from '../collabStore';
import { createCanvasSync } from './canvasSync';
import { draw, editOnce, expectAlike, penDown, penUp, type Random, sheetOf } from './testHands';

/**
 * Replaced before each test. Connections ask for it through a function, and so reach the present
 * one.
 */
let hub: Hub;

type TestPerson = ReturnType<typeof createTestPerson>;

/**
 * Each call makes a new network and a new engine, so a disturbance hits one person only. Calling
 * it again with the same id gives that person a second device.
 */
function createTestPerson(id: string) {
  const network = createNetwork();
  const store = createCollabStore();
  const person = { id, name: `Person ${id}`, image: null };
  store.getState().setLocalUser(id, person.name);
  const client = createCollabClient({
    store,
    createConnection: (told) => memoryConnection({ hub: () => hub, person, network, ...told }),
  });
  const modules = createModules();
  const engine = createHandle(modules);
  /** The stroke under the pen. */
  const pen: { activeStroke: Ink | null } = { activeStroke: null };
  // Breaks off the stroke under the pen, with null in place of a finished one, and tells whether
  // there was a stroke at all.
  const takeBack = () => {
    if (!pen.activeStroke) return false;
    modules.core.strokeEnded(null);
    pen.activeStroke = null;
    return true;
  };
  // Object.assign returns the pen itself, so the engine's display and the person's pen are one
  // object and share the active stroke.
  Object.assign(modules.screen, { display: Object.assign(pen, { takeBack }) });
  const sync = createCanvasSync({
    store,
    ownRecords: client.ownRecords,
    getEngine: () => engine,
    getHub: () => client.hub,
    images: { sharedSource: (source) => source, upload: async (source) => source },
    names: { current: () => null, renamed() {} },
    drawings: { enter: resetDocumentSurface, refill: resetDocumentSurface },
    giveUp() {},
    // The canvas is read before the first await: what goes up is the drawing as it was at the
    // call, while anything drawn during the wait has to reach the others as a change of its own.
    async upload(_, roomId, ready) {
      const wires = new Map(
        (JSON.parse(engine.getLayersJson()) as LayerRecord[]).map((layer) => [
          layer.id,
          engine.getLayerCollabId!(layer.id),
        ]),
      );
      // The local numbers of items and layers mean nothing in another engine. They are left out,
      // and the layer goes by its wire id.
      const items = (JSON.parse(engine.getAllStrokesPayload!()) as DocumentItem[]).map(
        ({ lid: _, layerId, ...item }) => ({
          ...item,
          layerWire: wires.get(layerId),
        }),
      );
      await ready;
      // Leaves a gap of 20 ms of faked time between the room being ready and the items arriving.
      await new Promise((resolve) => setTimeout(resolve, 20));
      // Looked up only after the wait, as the host may have lost the seat by then.
      const seat = hub.state.rooms.get(roomId)?.seats.get(id);
      if (!seat) throw new Error('No seat');
      takeUpload(seat, items);
      welcomeHost(seat);
    },
  });
  // From here on the engine's changes go out and the hub's messages come in. The engine is there
  // from the start, so no message has to wait for engineReady.
  engine.setOnEvent(sync.onEvent);
  client.registerHandlers(sync.handlers);
  return { id, client, store, network, engine, core: modules.core, pen, sync, room: () => store.getState() };
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1e12 });
  for (const kind of ['info', 'warn'] as const) vi.spyOn(console, kind).mockImplementation(() => {});
  hub = createHub({ store: memoryStore() });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The async form lets promises settle between timers. Even 0 ms is of use: it runs what is due
 * now.
 */
const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);

/**
 * The first id becomes the host. The room has to be open before the others join, because they need
 * its invite code. The calls are not awaited, since they may settle only when time moves on.
 */
async function openRoom(...ids: string[]): Promise<TestPerson[]> {
  const people = ids.map((id) => createTestPerson(id));
  const [host, ...guests] = people;
  void host!.client.createRoom();
  await pass();
  for (const { client } of guests) void client.joinRoom(host!.room().inviteCode!);
  await pass();
  return people;
}

test('each sees what the other draws, once', async () => {
  const [a, b] = await openRoom('a', 'b');
  draw(a!, 1);
  draw(b!, 100);
  await pass();
  expect(sheetOf(a!)).toEqual(sheetOf(b!));
  // Two and not more: a stroke that comes back to its maker as a record must not be drawn again.
  expect(sheetOf(a!)[0]!.items).toHaveLength(2);
});

test('a stroke that is broken off leaves nothing with the others', async () => {
  const [a, b] = await openRoom('a', 'b');
  // Both sides break one off, the host and the guest, and only the stroke drawn afterwards may
  // remain.
  for (const person of [a!, b!]) {
    penDown(person, 1);
    await pass();
    person.engine.undoLayerOp!();
  }
  await pass();
  draw(a!, 100);
  await pass(500);
  expect([a!, b!].map((person) => sheetOf(person)[0]!.items.length)).toEqual([1, 1]);
});

test('a cut through a shading goes in messages that a slow line carries before the app takes it for lost', async () => {
  const [a, b] = await openRoom('a', 'b');
  const { engine, core, client } = a!;
  for (let row = 0; row < 20; row++) addStroke(engine, row, 0, 3000);
  // Read before the next stroke is drawn, so that only the 20 long ones are cut.
  const shading = idsOf(engine);
  draw(a!, 1);
  await pass(1000);
  const sent = vi.spyOn(client.hub!, 'replaceItems');
  // The points lie flat in one array, POINT_SIZE numbers for each, so this cuts after the ninth
  // point: 9 and 2991 of 3000.
  const cut = (points: Float64Array) => [points.slice(0, 9 * POINT_SIZE), points.slice(9 * POINT_SIZE)];
  const pieces = shading.map((id) => [id, cut((core.content.get(id) as Ink).points)] as const);
  core.replaceStrokes(new Map(pieces));
  await pass(1000);
  // 20 strokes in two pieces each and the uncut one make 41. After the undo there are 20 + 1 = 21.
  expect(sheetOf(b!)[0]!.items).toHaveLength(41);
  expectAlike([a!, b!]);
  engine.undoLayerOp!();
  await pass(1000);
  expect(sheetOf(b!)[0]!.items).toHaveLength(21);
  expectAlike([a!, b!]);
  // In 30 s, at 400 kbit/s.
  const lengths = sent.mock.calls.map(([change]) => JSON.stringify(change).length);
  // 400,000 bits are 50,000 bytes a second, and 30 seconds of that are 1,500,000. The characters
  // of the JSON are counted as bytes.
  expect(Math.max(...lengths)).toBeLessThan(1_500_000);
});

test('a canvas that the host has reset comes back for everybody with one undo', async () => {
  const [a, b] = await openRoom('a', 'b');
  for (const [index, person] of [a!, b!, a!, b!].entries()) {
    draw(person, index * 50);
    await pass();
  }
  const before = sheetOf(b!);
  // Time has to pass while the call is pending, or its answer would not arrive.
  await Promise.all([a!.client.hub!.clearCanvas(), pass()]);
  // The room has been cleared by the call above. Inside suppressed the engine's own clearing is
  // not sent a second time, yet stays something that the user can undo.
  a!.sync.tools.suppressed(() => a!.engine.clear());
  await pass();
  expect([a!, b!].map((person) => sheetOf(person)[0]!.items)).toEqual([[], []]);
  a!.engine.undoLayerOp!();
  await pass();
  expect([a!, b!].map(sheetOf)).toEqual([before, before]);
});

test('who comes after the strokes were wiped finds all that stayed in the order that the others see', async () => {
  const [a, b] = await openRoom('a', 'b');
  draw(a!, 1);
  draw(a!, 50);
  for (const word of ['Leaf', 'Stem', 'Root']) a!.engine.addRichText(word, 0, 0, 24, 0, 0, 0, 1, '');
  // Two strokes lie below the texts, so index 2 is "Leaf". Its copy is expected right above it and
  // not on top of everything.
  a!.engine.selectionSelectItem(idsOf(a!.engine)[2]!);
  a!.engine.selectionDuplicate(7, 7);
  await pass();
  await Promise.all([a!.client.hub!.clearCanvas(), pass()]);
  a!.sync.tools.suppressed(() => a!.engine.clear());
  // Joins only after the clearing, so the order of what stayed comes from the room and not from
  // watching the changes.
  const late = createTestPerson('c');
  void late.client.joinRoom(a!.room().inviteCode!);
  await pass();
  expect(sheetOf(a!)[0]!.items).toMatchObject([{ html: 'Leaf' }, { html: 'Leaf' }, { html: 'Stem' }, { html: 'Root' }]);
  expectAlike([a!, b!, late]);
});

test('a text seen while it is typed, and a picture seen before it has come, belong to who made them', async () => {
  const [a, b] = await openRoom('a', 'b');
  const hub = b!.client.hub!;
  const look = { x: 1, y: 2, fontSize: 24, r: 0, g: 0, b: 0, a: 1, fontFamily: '' };
  const text: TextBox = { id: 'text', kind: 'text', html: '<p>Hi</p>', ...look };
  const picture: WireImage = {
    id: 'picture',
    kind: 'image',
    src: 'https://x.test/a.png',
    x: 1,
    y: 2,
    width: 9,
    height: 9,
  };
  // Typing makes only a draft at the others, without a record. The owner must be right from then
  // on, and still be right once the finished text comes.
  void hub.textTyping('text', text);
  void hub.sendStroke({ ...picture, pending: true });
  await pass();
  void hub.textFinalized('text', text);
  void hub.sendStroke(picture);
  await pass();
  // The picture lies first although the text was typed earlier: a text that is being typed has no
  // place in the room's order until it is finished.
  expect(sheetOf(a!)[0]!.items).toMatchObject([
    { id: 'picture', owner: 'b' },
    { id: 'text', owner: 'b' },
  ]);
});

test('a host who comes from another device leaves the background as it is', async () => {
  const [a, b] = await openRoom('a', 'b');
  a!.engine.setGridType(2);
  await pass(500);
  // The same user with a fresh engine, whose own background must not be taken for a change by the
  // host.
  const other = createTestPerson('a');
  void other.client.joinRoom(a!.room().inviteCode!);
  await pass(1000);
  const grids = [b!, other].map(({ engine }) => JSON.parse(engine.getWorkspaceStateJson!()).grid.type);
  expect(grids).toEqual([2, 2]);
});

test('a text that was there before the room is corrected for all', async () => {
  const [a, b] = ['a', 'b'].map(createTestPerson);
  // Written before there is a room, so it travels with the upload. The later correction must find
  // it under the same wire id.
  const text = a!.engine.addRichText('Cell', 0, 0, 24, 0, 0, 0, 1, '');
  void a!.client.createRoom();
  await pass();
  void b!.client.joinRoom(a!.room().inviteCode!);
  await pass();
  a!.engine.updateText(text, 'Cell wall');
  await pass();
  expect(sheetOf(b!)[0]!.items).toMatchObject([{ html: 'Cell wall' }]);
});

test('a text lies for all on the layer where it was written', async () => {
  const [a, b] = await openRoom('a', 'b');
  const { engine, sync, client } = b!;
  registerRoomTools(sync.tools);
  const first = engine.activeLayerId();
  const layer = engine.createLayer('Upper');
  const [visible, locked, opacity, blend] = [true, false, 1, 0];
  // Making a layer in the engine does not tell the room; the tool that makes it ships the change
  // as well.
  sync.tools.shipLayerOp({ op: 'create', layer, name: 'Upper', index: 1, visible, locked, opacity, blend });
  engine.setActiveLayer(first);
  const tool = new TextTool({
    getEngine: () => engine,
    getHub: () => client.hub,
    showEdit() {},
    leaveTool() {},
    onUnreadableText() {},
  });
  tool.tap({ x: 1, y: 2 });
  tool.change('H');
  // Gives the draft time to show at the other person before the finished text takes its place.
  await pass();
  tool.submit('Hi');
  await pass();
  expect(sheetOf(a!).map(({ items }) => items.length)).toEqual([1, 0]);
  expectAlike([a!, b!]);
});

test('apparatus changed by one is changed for all, once for each edit', async () => {
  const [a, b] = await openRoom('a', 'b');
  const id = a!.engine.addSvgItem('<svg/>', 0, 0, 40, 40, 'lab://beaker');
  await pass();
  // Watched only from here, so that the sending of the new item itself is not counted.
  const sent = vi.spyOn(a!.client.hub!, 'sendStroke');
  a!.engine.itemEditBegin(id);
  // Three steps inside one edit, with time between them. The commit alone may send, and it sends
  // the last state, 70.
  for (const size of [50, 60, 70]) {
    a!.engine.updateSvgItem(id, `<svg a="${size}"/>`, size, size, 0.5, 0.5, 0.5, 0.5);
    a!.engine.setItemImageSrc(id, `lab://beaker?size=${size}`);
    await pass();
  }
  a!.engine.itemEditCommit(id);
  await pass();
  expect(sent).toHaveBeenCalledOnce();
  expect(sheetOf(b!)).toEqual(sheetOf(a!));
  expect(sheetOf(b!)[0]!.items).toMatchObject([{ src: 'lab://beaker?size=70', width: 70 }]);
});

test('what is done to layers while the room fills the canvas anew is there in the end', async () => {
  const [a, b] = await openRoom('a', 'b');
  const { engine, sync, network } = b!;
  const change = (op: LayerOp<number>) => sync.tools.shipLayerOp(op);
  network.delayMs = 200;
  // Called by hand with an empty record, this makes the sync ask the room for everything again.
  // With a delay of 200 ms the layer changes below fall into the middle of it.
  sync.handlers.onRecordRefused!({} as OwnRecord);
  const first = engine.activeLayerId();
  engine.setLayerBlendMode(first, BLEND_MODE.Overlay);
  change({ op: 'blend', layer: first, blend: 3 });
  const layer = engine.createLayer('Ink');
  change({ op: 'create', layer, name: 'Ink', index: 1, visible: true, locked: false, opacity: 1, blend: 0 });
  await pass(2000);
  expect(sheetOf(a!)).toMatchObject([{ blend_mode: BLEND_MODE.Overlay }, { name: 'Ink' }]);
  expectAlike([a!, b!]);
});

test("what is moved while the room fills the canvas anew moves once, and a group made then is its maker's", async () => {
  const [a, b] = await openRoom('a', 'b');
  const { sync, core, engine } = b!;
  for (const x of [1, 50]) draw(b!, x);
  await pass();
  sync.handlers.onRecordRefused!({} as OwnRecord);
  // The drag falls into the refill. If it were applied once more to items that already carry it,
  // they would lie 20 to the right here and 10 at the other person's.
  const drag = core.beginTransform(idsOf(engine));
  drag.update({ cx: 0, cy: 0, tx: 10, ty: 0, sx: 1, sy: 1, rotation: 0 });
  drag.commit();
  for (const id of idsOf(engine)) engine.selectionAddItem(id);
  engine.groupSelectedItems();
  await pass();
  expect(sheetOf(b!)[0]!.items).toMatchObject([{}, {}, { kind: 'group', owner: 'b' }]);
  expectAlike([a!, b!]);
});

test('a line that the host changes while somebody is drawing it changes for all, now and later', async () => {
  const [a, b] = await openRoom('a', 'b');
  penDown(b!, 1);
  await pass();
  // The unfinished stroke of the guest, as the host sees it.
  const [line] = idsOf(a!.engine);
  a!.sync.onEvent('itemsGeometryChanged', JSON.stringify({ items: [line] }));
  await pass();
  a!.engine.setItemOpacity(line!, 0.5);
  // The finished stroke is sent only now, after the host's change. The opacity of 0.5 must outlive
  // it.
  penUp(b!);
  await pass(500);
  expect(sheetOf(b!)[0]!.items[0]).toMatchObject({ opacity: 0.5 });
  expectAlike([a!, b!]);
});

const FOUND_FAULTS = [107, 126, 131, 152, 214, 263, 272, 275, 5061, 30225, 31025, 32219, 32242, 33255];
/**
 * 14 chosen seeds and 0 to 149. A seed repeats a run only as long as the order of the random draws
 * stays the same: one more draw anywhere shifts all that follow.
 */
const SEEDS = [...FOUND_FAULTS, ...Array.from({ length: 150 }, (_, seed) => seed)];

test.each(SEEDS)('nothing diverges, whatever is drawn (%i)', async (seed) => {
  // The factors differ from test to test, so one seed gives each of them another sequence.
  const random = createRandom(seed * 7919 + 1);
  const people = await openRoom('a', 'b', 'c');
  for (let step = 0; step < 60; step++) {
    editOnce(random.pick(people), random);
    // Two times out of three the next edit follows without a wait, so that edits of different
    // people cross on their way.
    await pass(random.below(3) === 0 ? random.below(40) : 0);
  }
  // A stroke still under a pen is not finished for the others and would count as a difference.
  people.forEach(penUp);
  await pass(1000);
  expectAlike(people);
});

/** What networks do, and people who come and go. */
function disturb(person: TestPerson, people: readonly TestPerson[], code: string, random: Random) {
  const { client, network, room } = person;
  // Of the eight kinds two cut the line, and the last sets it right again. A stalled line stays so
  // until that last kind is drawn for the same person, or the test ends.
  const kind = random.below(8);
  if (kind < 2) network.cut();
  else if (kind === 2) network.isStalled = true;
  else if (kind === 3) network.isUp = !network.isUp;
  else if (kind === 4) network.delayMs = 1 + random.below(400);
  else if (kind === 5) void random.pick(people).client.transferHost(person.id);
  else if (kind === 6) void (room().isInRoom ? client.leaveRoom() : client.joinRoom(code).catch(() => {}));
  else Object.assign(network, { isStalled: false, isUp: true });
}

test.each(SEEDS)('nothing diverges, whatever the network does and whoever comes and goes (%i)', async (seed) => {
  const random = createRandom(seed * 104_729 + 7);
  const people = await openRoom('a', 'b', 'c');
  const code = people[0]!.room().inviteCode!;
  for (let step = 0; step < 80; step++) {
    const person = random.pick(people);
    if (random.below(5) === 0) disturb(person, people, code, random);
    else if (person.room().isInRoom) editOnce(person, random);
    // Mostly no wait, else under 200 ms, and now and then up to 6 seconds, which leaves a bad line
    // time to have consequences.
    await pass(random.below(3) === 0 ? random.below(random.below(4) === 0 ? 6000 : 200) : 0);
  }
  people.forEach(penUp);
  // The comparison is fair only when all lines work again and have had time to catch up.
  for (const { network } of people) Object.assign(network, { isStalled: false, isUp: true });
  await pass(50_000);
  // With everybody gone the hub may have dropped the room. All leave it, the first opens it anew
  // under the same code, and the others can then join as usual.
  if (hub.state.rooms.size === 0) {
    for (const { client } of people) void client.leaveRoom();
    await pass(5000);
    void people[0]!.client.createRoom(code);
    await pass(5000);
  }
  for (const { client, room } of people) if (!room().isInRoom) void client.joinRoom(code);
  await pass(10_000);
  expectAlike(people);
});

// Seeds 140 to 149 only.
test.each(SEEDS.slice(-10))(
  'whatever was drawn is there for all, however bad the connections are (%i)',
  async (seed) => {
    const random = createRandom(seed * 15_485_863 + 3);
    const people = await openRoom('a', 'b', 'c');
    // Holds the step of each stroke, which is also the x of its first point, so a lost or doubled
    // stroke shows up as a gap or a repeated number.
    const drawn: number[] = [];
    for (let step = 0; step < 60; step++) {
      const { network } = random.pick(people);
      if (random.below(4) > 0) {
        drawn.push(step);
        draw(random.pick(people), step);
      } else if (random.below(3) === 0) network.cut();
      else Object.assign(network, { isStalled: random.below(2) === 0, delayMs: random.below(400) });
      // Nobody is away for so long that the room goes on without them.
      await pass(random.below(800));
    }
    for (const { network } of people) network.isStalled = false;
    await pass(60_000);
    // Sorted by number, since the strokes lie in the order in which the room took them, while the
    // list of steps rises.
    const places = (person: TestPerson) =>
      sheetOf(person)
        .flatMap(({ items }) => items)
        .map((item) => (item.kind === 'stroke' ? item.points[0]!.x : undefined))
        .sort((a, b) => a! - b!);
    expect(people.map(places)).toEqual(people.map(() => drawn));
  },
);
