/*
 * Checks what people in a room hear, and what their calls answer, by calling a real hub directly,
 * over a store in memory and with fake time. A connection made here gathers the events sent to it
 * in a list, and asking for them empties that list, so each check speaks of what has happened
 * since the last one. Replies come back from the call itself, and apart from it only what others
 * cause is heard in most checks. Nothing that waits happens until a test moves the clock.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CHAIN_GENESIS, chainNext } from '#/lib/collab/chain';
import type { CollabCalls, CollabEvent, CollabEvents, CollabMethod } from '#/lib/collab/protocol';
import type { CollabRoom, RecordStamp, TextBox } from '#/lib/collab/wire';
import { memoryStore } from '../store';
import { MESSAGE_TYPE, SEPARATOR, toFrame } from './frames';
import { createHub, type Hub } from './hub';
import { invitePartner, PARTNER } from './partner';
import { serveSocket } from './socket';

let hub: Hub;

beforeEach(() => {
  // The fake clock must be in place before the hub is built, since `createHub` hands its clock to
  // `livedTime` and `createTries` at once.
  vi.useFakeTimers({ now: Date.parse('2027-03-05T15:00:00Z') });
  hub = createHub({ store: memoryStore() });
});
afterEach(() => vi.useRealTimers());

const NAMES: Record<string, string> = { tola: 'Tola Reed', bisi: 'Bisi Lark', musa: 'Musa Finch', ada: 'Ada Crane' };

/** Somebody's connection: what they call, and what they have heard since they were last asked. */
function connect(id: string) {
  let heard: { target: CollabEvent; payload: unknown }[] = [];
  const read = (frame: string) => {
    // One frame is taken to hold one message: `replace` strips the first separator only, so a
    // second message in the same text would make `JSON.parse` throw.
    const { target, arguments: args } = JSON.parse(frame.replace(SEPARATOR, ''));
    heard.push({ target, payload: args[0] });
  };
  // Hanging up does nothing here, so somebody who was kicked can still call until the test itself
  // loses the connection.
  const connection = hub.connect({ id, name: NAMES[id]!, image: null }, read, () => {});
  const take = () => heard.splice(0);
  return {
    connection,
    // A call never confirms its answer. The hub therefore keeps the stamps of changes as possibly
    // unread, which is what the tests of repeated calls rest on; `goOn` and `hub.confirm` are the
    // ways to change that.
    call: <M extends CollabMethod>(method: M, ...args: Parameters<CollabCalls[M]>) =>
      hub.call(connection, method, args) as ReturnType<CollabCalls[M]>,
    /** Names of events, with the payload of those that are looked at. */
    names: () => take().map(({ target }) => target),
    // Looking at one event throws away everything else that was heard, too. If the event has not
    // come, the result is undefined in spite of its type, and reading a field of it fails the
    // test.
    last<E extends CollabEvent>(event: E) {
      const payload = heard.findLast(({ target }) => target === event)?.payload as CollabEvents[E];
      heard = [];
      return payload;
    },
    join: (code: string) => hub.call(connection, 'JoinRoom', [code, '', '', null]),
    rejoin: (code: string) => hub.call(connection, 'RejoinRoom', [code, '', '', null]),
    /** Has received all answers, and says nothing to them. */
    goOn() {
      // Confirming comes first, because the hub compares `confirmed` while it handles the next
      // call: only that call drops the answers that were read and marks a returned seat as silent.
      // `calls` is the number of the latest call, so it covers all before it.
      hub.confirm(connection, connection.calls);
      hub.call(connection, 'GetChainState', []);
    },
    lose: () => hub.disconnect(connection),
  };
}
type Caller = ReturnType<typeof connect>;

const stroke = (id: string, owner?: string) => ({
  id,
  owner,
  brushId: 'pen',
  brushState: {},
  points: [{ x: 1, y: 2 }],
});

/**
 * The id is always 'text', so two people who write in one test are at the same item.
 */
const text = (html: string): TextBox => {
  const look = { x: 1, y: 2, fontSize: 24, r: 0, g: 0, b: 0, a: 1, fontFamily: '' };
  return { id: 'text', kind: 'text', html, ...look };
};

/** A room of Tola's in which the others sit, too. */
function openRoom(...guests: string[]): { code: string; people: Caller[] } {
  // The host sits in the room by creating it and never joins. Its code has to be read before the
  // lists are emptied below, as that is the only place the test learns it from.
  const host = connect('tola');
  hub.call(host.connection, 'CreateRoom', ['', '', null, null]);
  const { inviteCode: code } = host.last('RoomCreated') as CollabRoom;
  const people = [host, ...guests.map(connect)];
  for (const guest of people.slice(1)) guest.join(code);
  // Emptied only after the last guest is in, so that no test finds a trace of the others coming
  // in.
  for (const person of people) person.names();
  return { code, people };
}

test('each record takes the next place in the chain, with the same stamp for who made it and who hears of it', () => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  // The stroke names no owner; what Bisi hears has 'tola' in it, so the hub fills it in.
  const first = tola.call('SendStroke', stroke('s-1')) as RecordStamp;
  expect(bisi.last('StrokeAdded')).toMatchObject({ ...first, senderId: 'tola', payload: { owner: 'tola' } });
  const second = bisi.call('SendStroke', stroke('s-2')) as RecordStamp;
  // Each head is computed from the one before: record 1 from the genesis value, record 2 from the
  // head of record 1. Whoever lacks a record can't arrive at the same head.
  expect(first).toMatchObject({ seq: 1, chainHead: chainNext(CHAIN_GENESIS, 1, 'SendStroke', 's-1') });
  expect(second).toMatchObject({ seq: 2, chainHead: chainNext(first.chainHead, 2, 'SendStroke', 's-2') });
  // Two strokes were sent and she hears of one, Bisi's. Her own came back to her as the returned
  // stamp.
  expect(tola.names()).toEqual(['StrokeAdded']);
});

test('who comes later finds layers first, then everything in order, and only then a position', () => {
  const { code, people } = openRoom();
  const [tola] = people as [Caller];
  for (const layer of ['a', 'b']) {
    tola.call('LayerOp', {
      op: 'create',
      layer,
      name: layer,
      index: 0,
      visible: true,
      locked: false,
      opacity: 1,
      blend: 0,
    });
  }
  tola.call('UploadWorkspaceState', '{}');
  tola.call('UploadCanvasItems', [stroke('old')]);
  tola.call('SendStroke', stroke('new'));
  tola.call('ItemsFlipped', ['new'], 'v', 0, 0);
  const bisi = connect('bisi');
  bisi.join(code);
  // Both layers come in one batch, before any item that could lie on them. The flip follows the
  // stroke it changes, and `ChainState` stands behind all the content, so that nobody is given a
  // position whose records they have not received.
  expect(bisi.names()).toEqual([
    ...['RoomJoined', 'WorkspaceState', 'LayerOpsBatch', 'CanvasStateBatch', 'StrokeAdded', 'ItemsFlipped'],
    ...['CanvasStateBatch', 'ChainState', 'FloorChanged', 'VoiceFilterChanged', 'ClassChanged'],
  ]);
  // She has not seen yet where the host looks.
  tola.call('SendViewportUpdate', 300, 400, 1, 2, 3, 0);
  tola.call('SendViewportUpdate', 300, 400, 5, 6, 3, 0);
  // The clock stands still between the two updates, and only one event has been heard by then.
  expect(bisi.names()).toEqual(['HostViewport']);
});

test('a drawing of long strokes comes in messages that a slow line carries before the app takes it for lost', () => {
  const { code, people } = openRoom();
  const points = Array.from({ length: 3000 }, () => ({ x: 1, y: 2 }));
  // A point takes 14 characters with its comma, so an item has about 42,000 and all 60 about 2.5
  // million. Sent as one message they would break the limit below, which is 400,000 bits × 30 s /
  // 8 = 1.5 million bytes.
  const items = Array.from({ length: 60 }, (_, index) => ({ ...stroke(`s-${index}`), points }));
  people[0]!.call('UploadCanvasItems', items);
  const lengths: number[] = [];
  // Connected without the helper, because the length of the raw frames is wanted and not what they
  // say.
  const bisi = hub.connect(
    { id: 'bisi', name: 'Bisi', image: null },
    ({ length }) => lengths.push(length),
    () => {},
  );
  hub.call(bisi, 'JoinRoom', [code, '', '', null]);
  // In 30 s, at 400 kbit/s.
  expect(Math.max(...lengths)).toBeLessThan(1_500_000);
});

test.each<[string, (guest: Caller, host: Caller) => RecordStamp | null]>([
  ['clearing the canvas', (guest) => guest.call('ClearCanvas')],
  ['removing a layer', (guest) => guest.call('LayerOp', { op: 'remove', layer: 'a' })],
  ["changing somebody else's item", (guest) => guest.call('RemoveStrokes', ['hers'])],
  [
    "grouping somebody else's item",
    (guest) => guest.call('SendStroke', { id: 'group', kind: 'group', children: ['hers', 'mine'] }),
  ],
  [
    'a picture from a device',
    (guest) =>
      guest.call('SendStroke', { kind: 'image', id: 'i', src: '/etc/passwd', x: 0, y: 0, width: 1, height: 1 }),
  ],
  [
    'finishing what somebody else is drawing',
    (guest, host) => {
      // Beginning a stroke is no record, so the last place in the chain is still that of 'hers'
      // when the guest tries to finish it.
      host.call('StrokeBegin', 'live', { brushId: 'pen', brushState: {} });
      return guest.call('SendStroke', stroke('live'));
    },
  ],
  [
    'finishing what somebody else is writing',
    (guest, host) => {
      host.call('TextTyping', 'text', text('Cell'));
      // This must go unheard as well: the check at the end wants the host to have received nothing
      // at all.
      guest.call('TextTyping', 'text', text('Mine'));
      return guest.call('TextFinalized', 'text', text('Mine'));
    },
  ],
  [
    'a record of more than 16 million characters',
    (guest) => guest.call('SendStroke', { ...stroke('long'), brushState: { note: 'a'.repeat(16_000_000) } }),
  ],
  ['an unreadable record', (guest) => guest.call('SendStroke', { id: 'x', points: 7 } as never)],
])('%s is refused to a guest, with the last place in the chain, and nobody hears of it', (_what, attempt) => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  const last = tola.call('SendStroke', stroke('hers'));
  // A refusal neither throws nor answers null. It gives the stamp of the last accepted record,
  // from which the caller can tell that its own change was not taken. The long record gets there
  // by its size: the note alone has 16,000,000 characters, and the rest of the arguments lifts it
  // over the limit.
  expect(attempt(bisi, tola)).toEqual(last);
  expect(tola.names()).toEqual([]);
});

test('guests can fill a room with layers only so far that everybody can still draw', () => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  const look = { index: 0, visible: true, locked: false, opacity: 1, blend: 0 };
  const add = (person: Caller, layer: string) => person.call('LayerOp', { op: 'create', layer, name: layer, ...look });
  for (let count = 0; count < 1000; count++) add(bisi, `layer-${count}`);
  // Refused layers are not passed on, so the number of events the host heard is the number of
  // layers that were accepted.
  const made = tola.names().length;
  expect(made).toBeGreaterThan(33);
  expect(made).toBeLessThan(500);
  add(tola, 'own');
  // The guests' limit does not bind the host. Bisi's list holds this one layer only, since she was
  // never told of her own.
  expect(bisi.names()).toEqual(['LayerOp']);
});

test('what is nested too deeply to be written is refused, and newcomers find the room as it was', () => {
  const { code, people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  // Built as text: 8000 times an opening `{"a":`, then 1, then 8000 closing braces.
  const deep = JSON.parse(`${'{"a":'.repeat(8000)}1${'}'.repeat(8000)}`);
  const last = tola.call('SendStroke', stroke('s'));
  expect(bisi.call('SendStroke', { ...stroke('deep'), brushState: deep })).toEqual(last);
  const picture = { kind: 'media-library-item', id: 'g', name: '', fileUrl: 'https://x.test/', fileId: 'g' } as const;
  // The two kinds of call fail differently: the stroke is answered with the last stamp, the
  // picture with an error. Spreading `{ deep }` gets the extra field past the type check.
  expect(() => bisi.call('MediaLibraryItemAdded', { ...picture, mimeType: 'image/png', ...{ deep } })).toThrow();
  const musa = connect('musa');
  musa.join(code);
  // The one is the stroke 's'. Had either of the deep ones been kept, the newcomer would get more,
  // or could not be told the room at all.
  expect(musa.names().filter((name) => name === 'StrokeAdded' || name === 'MediaLibraryItemAdded')).toHaveLength(1);
});

test('who joins hears what the room has had whole, also when it is gone by then', () => {
  const { code, people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  const image = { kind: 'image', src: 'https://x.test/', x: 0, y: 0, width: 1, height: 1 } as const;
  // Both pictures are announced as pending, and only 'come' is sent again without that. The room
  // has therefore never had 'awaited' whole, and it is missing from `had`, while 'come' and
  // 'wiped' are listed although the canvas was cleared.
  for (const id of ['come', 'awaited']) bisi.call('SendStroke', { ...image, id, pending: true });
  bisi.call('SendStroke', { ...image, id: 'come' });
  bisi.call('SendStroke', stroke('wiped'));
  tola.call('ClearCanvas');
  const musa = connect('musa');
  musa.join(code);
  expect(musa.last('CanvasStateBatch').had?.toSorted()).toEqual(['come', 'wiped']);
});

test("a guest's item is the guest's, whatever it says, and a picture on its way does not name the file", () => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  const image = { kind: 'image', x: 0, y: 0, width: 1, height: 1 } as const;
  // Two claims are overruled: the owner becomes whoever sent it, and the path is replaced by
  // 'pending'. A path on a device is refused outright when the picture is not pending.
  bisi.call('SendStroke', { ...image, id: 'i', owner: 'tola', src: '/photos/me.png', pending: true });
  expect(tola.last('StrokeAdded')).toMatchObject({ payload: { owner: 'bisi', src: 'pending' } });
});

test('what a guest is writing is theirs until it is finished, also when the host has changed it', () => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  bisi.call('TextTyping', 'text', text('Cell'));
  tola.call('TextFinalized', 'text', text('Cells'));
  const before = tola.call('GetChainState');
  // One more than before means accepted; a refusal would have repeated the same number. The host's
  // finishing does not end Bisi's hold on the text.
  expect(bisi.call('TextFinalized', 'text', text('Cell wall'))).toMatchObject({ seq: before!.seq + 1 });
});

test('a picture of the gallery stays with whoever announced it first', () => {
  const { people } = openRoom('bisi', 'musa');
  const [tola, bisi, musa] = people as [Caller, Caller, Caller];
  const picture = { kind: 'media-library-item', id: 'g', name: 'Leaf', fileId: 'g', mimeType: 'image/png' } as const;
  for (const person of [bisi, musa, tola]) {
    person.call('MediaLibraryItemAdded', { ...picture, fileUrl: 'https://x.test/' });
  }
  musa.call('MediaLibraryItemRemoved', 'g');
  // Three people announced the picture and one event came, so Musa's repeat was passed over. Her
  // removal was, too, because the picture is Bisi's.
  expect(tola.names()).toEqual(['MediaLibraryItemAdded']);
  bisi.call('MediaLibraryItemRemoved', 'g');
  expect(tola.names()).toEqual(['MediaLibraryItemRemoved']);
});

test('a lost connection keeps the seat: what was missed comes after, and nothing happens twice', () => {
  const { code, people } = openRoom('bisi', 'musa');
  const [tola, bisi, musa] = people as [Caller, Caller, Caller];
  bisi.call('StrokeBegin', 'live', { brushId: 'pen', brushState: {} });
  // The places in the chain from here: 'm' is 1, 'b' is 2, 't' is 3, and after the return 'b2' is
  // 4 and 'm2' is 5.
  const known = musa.call('SendStroke', stroke('m')) as RecordStamp;
  const lostAnswer = bisi.call('SendStroke', stroke('b'));
  tola.names();
  bisi.lose();
  // A stroke that was still being drawn goes at once, though the seat is kept: nobody is left to
  // finish it.
  expect(tola.names()).toEqual(['StrokesRemoved']);
  tola.call('SendStroke', stroke('t'));
  tola.call('SendMessage', 'where are you?');

  vi.advanceTimersByTime(60_000);
  const back = connect('bisi');
  back.rejoin(code);
  // The missed message comes unasked, but the missed stroke does not: the app first has to say how
  // far it got.
  expect(back.names()).toEqual([
    'RoomRejoined',
    'MessageReceived',
    'FloorChanged',
    'VoiceFilterChanged',
    'ClassChanged',
  ]);
  // Null until the room has been caught up on; after the resync the same call answers 5.
  expect(back.call('GetChainState')).toBeNull();
  // The repeated stroke gets its old stamp, place 2, and no second record is made. That is why the
  // next new one is 4.
  expect(back.call('SendStroke', stroke('b'))).toEqual(lostAnswer);
  const own = back.call('SendStroke', stroke('b2')) as RecordStamp;
  expect(own.seq).toBe(4);
  musa.call('SendStroke', stroke('m2'));
  // New records are held back as well while the seat is behind, so that they can't arrive ahead of
  // older ones.
  expect(back.names()).toEqual([]);
  back.call('ResyncFrom', known.seq);
  // After place 1 come 2 to 5, but 'b' and 'b2' are her own, so only 't' and 'm2' are sent.
  expect(back.names()).toEqual(['StrokeAdded', 'StrokeAdded', 'ResyncDone']);
  expect(back.call('GetChainState')).toMatchObject({ seq: 5 });
  expect(tola.names()).not.toContain('ParticipantLeft');
});

// The two times lie on either side of the 90 s for which a seat is kept, so the answer has to be
// remembered beyond the seat.
test.each([60, 100])('a page that sleeps for %i s before it can read an answer does nothing twice', (seconds) => {
  const { code, people } = openRoom('bisi');
  const { call, connection, lose } = people[1]!;
  const unread = call('SendStroke', stroke('b'));
  // Confirmed means arrived, not read. The hub forgets an answer only at the next call after that,
  // and here the connection is lost before there is one.
  hub.confirm(connection, connection.calls);
  lose();
  vi.advanceTimersByTime(seconds * 1000);
  const back = connect('bisi');
  back.rejoin(code);
  expect(back.call('SendStroke', stroke('b'))).toEqual(unread);
});

test('a room that was told whole to a lost connection is not taken for known', () => {
  const { code, people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  const known = tola.call('SendStroke', stroke('t')) as RecordStamp;
  bisi.lose();
  tola.call('SendStroke', stroke('missed'));
  const silent = connect('bisi');
  silent.rejoin(code);
  // Confirms and calls without asking for a resync, so after 3 s the hub tells the room whole.
  silent.goOn();
  vi.advanceTimersByTime(3000);
  expect(silent.names()).toContain('ResyncFull');
  silent.lose();
  const back = connect('bisi');
  back.rejoin(code);
  back.names();
  back.call('ResyncFrom', known.seq);
  // Sending the room to the connection before does not count as known. Counted from place 1, the
  // missed stroke at place 2 is still owed.
  expect(back.names()).toEqual(['StrokeAdded', 'ResyncDone']);
});

test('who stays away for 90 s has left; a host who does is still the host', () => {
  const { code, people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  tola.lose();
  vi.advanceTimersByTime(89_000);
  expect(bisi.names()).toEqual([]);
  // Together exactly 90 s. Bisi hears that the host left, but of no new host; that takes a
  // `LeaveRoom`.
  vi.advanceTimersByTime(1000);
  expect(bisi.names()).toEqual(['ParticipantLeft']);
  const back = connect('tola');
  back.rejoin(code);
  expect(back.last('RoomRejoined')).toMatchObject({ hostId: 'tola' });
  back.call('LeaveRoom');
  expect(bisi.last('HostChanged')).toBe('bisi');
});

test('a machine that slept for hours keeps its rooms until their people are back', () => {
  const socket = Object.assign(new EventEmitter(), { send: vi.fn(), terminate: vi.fn() });
  serveSocket(hub, socket as never, { id: 'tola', name: 'Tola Reed', image: null });
  const say = (message: object) => socket.emit('message', toFrame(message));
  // The handshake has to come before the first call.
  say({ protocol: 'json', version: 1 });
  say({ type: MESSAGE_TYPE.Call, target: 'CreateRoom', arguments: ['', '', null, 'ASLEEP'] });
  // Moves the time of day by three hours without running any timer, as a machine does that wakes
  // up. The silence of a connection is measured in lived time, so the 15 s that follow must not
  // count as hours.
  vi.setSystemTime(Date.now() + 3 * 3_600_000);
  vi.advanceTimersByTime(15_000);
  expect(socket.terminate).not.toHaveBeenCalled();
  socket.emit('close');
  vi.advanceTimersByTime(60_000);
  const back = connect('tola');
  back.rejoin('ASLEEP');
  expect(back.names()).toContain('RoomRejoined');
});

test('a guest that started again gets everything anew; a host what its own drawing lacks', () => {
  const { code, people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  for (const id of ['both', 'gone']) tola.call('SendStroke', stroke(id));
  for (const person of [tola, bisi]) person.lose();
  const guest = connect('bisi');
  guest.rejoin(code);
  guest.names();
  vi.advanceTimersByTime(5000);
  // What it has to say may be on its way.
  expect(guest.names()).toEqual([]);
  guest.goOn();
  vi.advanceTimersByTime(3000);
  expect(guest.names()).toEqual(['ResyncFull', 'StrokeAdded', 'StrokeAdded', 'CanvasStateBatch', 'ChainState']);
  guest.call('SendStroke', stroke('hers'));

  const host = connect('tola');
  host.rejoin(code);
  host.names();
  // 'both' is known already, so the guest is told of 'offline' only.
  expect(host.call('UploadCanvasItems', [stroke('both'), stroke('offline')])).toBeNull();
  expect(guest.last('CanvasStateBatch')).toMatchObject({ items: [{ id: 'offline' }] });
  host.goOn();
  vi.advanceTimersByTime(3000);
  const told = host.last('StrokeAdded');
  expect(told).toMatchObject({ payload: { id: 'hers' } });
});

test('a room that has ended can be opened again under its code, by its host only, and stays closed to the blocked', () => {
  const { code, people } = openRoom('bisi', 'musa');
  const [tola, bisi, musa] = people as [Caller, Caller, Caller];
  tola.call('UpdateDrawingName', 'Leaves', 'd-1');
  musa.lose();
  tola.call('KickParticipant', 'musa');
  const back = connect('musa');
  back.rejoin(code);
  // Kicked while away, so it is told on the return, and in place of the room.
  expect(back.names()).toEqual(['Kicked']);
  tola.call('BlockParticipant', 'bisi');
  expect(bisi.names()).toContain('Kicked');
  bisi.rejoin(code);
  // Rejoining tells a blocked person by an event, whereas joining throws, further down.
  expect(bisi.names()).toEqual(['RoomRejoinFailed']);
  tola.call('LeaveRoom');
  // The host was the last one in, so the room is gone. This look counts as Musa's first wrong
  // code.
  expect(back.call('PeekRoom', code)).toBeNull();

  hub.call(back.connection, 'CreateRoom', ['', '', null, code]);
  // Asking for a code that belongs to another host is no error: the room opens under a different
  // one.
  expect(back.last('RoomCreated').inviteCode).not.toBe(code);
  hub.call(tola.connection, 'CreateRoom', ['', '', null, code]);
  expect(tola.last('RoomCreated')).toMatchObject({ inviteCode: code, drawingName: 'Leaves', drawingId: 'd-1' });
  expect(() => bisi.join(code)).toThrow("You can't join this room.");
  // With the room that was gone, the tenth.
  for (let i = 0; i < 9; i++) expect(() => back.join(`WRONG${i}`)).toThrow('No room has this code.');
  // The code is right by now, but the tries are checked before the room is looked up.
  expect(() => back.join(code)).toThrow('Too many tries. Wait a minute.');
});

test('whoever opens room after room leaves no endless list of codes, and keeps a class with people in it', () => {
  const { code, people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  bisi.call('SubscribeClass', true);
  for (let i = 0; i < 300; i++) hub.call(tola.connection, 'CreateRoom', ['', '', null, null]);
  const last = tola.last('RoomCreated').inviteCode;
  const { invites } = hub.state.store.data;
  // The oldest room is among those kept, as Bisi belongs to its class, and so is the newest.
  expect(Object.values(invites).filter(({ hostId }) => hostId === 'tola')).toHaveLength(101);
  expect(invites).toMatchObject({ [code]: { subscribers: ['bisi'] }, [last]: {} });
});

test('the practice partner keeps visitors company in its room, comes when it is called, and goes when it is sent', () => {
  invitePartner(hub);
  const bisi = connect('bisi');
  bisi.join('partner');
  bisi.names();
  vi.advanceTimersByTime(21_000);
  const seen = new Set(bisi.names());
  const company: CollabEvent[] = ['MessageReceived', 'StrokePointsReceived', 'StrokeAdded', 'TextFinalized'];
  for (const event of [...company, 'ReactionReceived', 'HandRaised', 'FollowerChanged']) expect(seen).toContain(event);
  bisi.call('LeaveRoom');
  vi.advanceTimersByTime(1000);
  bisi.join('PARTNER');
  // The code is found in capitals, too, and what was drawn for the last visit is gone.
  expect(bisi.names()).not.toContain('StrokeAdded');

  const { people } = openRoom();
  const [tola] = people as [Caller];
  // Spaces and capitals around the name do not matter.
  tola.call('SendMessage', ' Partner ');
  vi.advanceTimersByTime(12_000);
  expect(new Set(tola.names())).toContain('StrokeAdded');
  tola.call('KickParticipant', PARTNER.id);
  vi.advanceTimersByTime(60_000);
  expect(tola.names()).toEqual(['FollowerChanged', 'ParticipantLeft']);
});

test('one person speaks at a time, and a silent one loses the floor', () => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  expect(bisi.call('RequestFloor')).toBe(true);
  expect(tola.call('RequestFloor')).toBe(false);
  vi.advanceTimersByTime(6000);
  bisi.call('FloorHeartbeat');
  // Counted from the heartbeat at 6 s, not from the request: the floor is still held 8999 ms later
  // and lost at 9000.
  vi.advanceTimersByTime(8999);
  expect(tola.last('FloorChanged')).toMatchObject({ holderUserId: 'bisi' });
  vi.advanceTimersByTime(1);
  expect(tola.last('FloorChanged')).toMatchObject({ holderUserId: null });
});

test('a camera is on when the host has asked and its owner agreed', () => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  bisi.call('UpdateMediaState', false, true);
  // Bisi's microphone is taken as she reports it, but her camera stays off, as the host has not
  // asked yet.
  expect(tola.last('MediaStateChanged')).toEqual({ userId: 'bisi', isMuted: false, isVideoOn: false });
  expect(() => bisi.call('ToggleParticipantCamera', 'bisi')).toThrow('Only the host can do that.');
  tola.call('ToggleParticipantCamera', 'bisi');
  bisi.call('AcceptCamera');
  expect(bisi.names()).toContain('CameraToggled');
  expect(tola.last('MediaStateChanged')).toMatchObject({ isVideoOn: true });
  bisi.call('ReportVideoActivity', true, true, false);
  expect(tola.last('FloorChanged')).toMatchObject({ cameraAllowedUserIds: ['bisi'], spotlightUserId: 'bisi' });
  // A new host does not darken the old one.
  tola.call('UpdateMediaState', null, true);
  tola.call('TransferHost', 'bisi');
  expect(bisi.last('FloorChanged')).toMatchObject({ cameraAllowedUserIds: ['bisi', 'tola'] });
});

test('whose camera is shown follows from who is there and what is on', () => {
  const { code, people } = openRoom('bisi', 'musa');
  const [tola, bisi, musa] = people as [Caller, Caller, Caller];
  tola.call('ToggleParticipantCamera', 'bisi');
  bisi.call('AcceptCamera');
  tola.call('UpdateMediaState', null, true);
  tola.call('ReportVideoActivity', true, false, false);
  const speak = (person: Caller) => {
    person.call('UpdateMediaState', null, true);
    person.call('ReportVideoActivity', true, true, false);
  };
  // Reading empties Musa's list, so each look needs a new `FloorChanged` since the one before.
  const shown = () => musa.last('FloorChanged').spotlightUserId;
  speak(bisi);
  expect(shown()).toBe('bisi');
  bisi.lose();
  expect(shown()).toBe('tola');
  const back = connect('bisi');
  back.rejoin(code);
  // Coming back is not enough to be shown: she has to report her camera and speech anew.
  speak(back);
  expect(shown()).toBe('bisi');
  // Whatever her app does.
  tola.call('ToggleParticipantCamera', 'bisi');
  speak(back);
  expect(shown()).toBe('tola');
  // She may still be seen, and nobody else is.
  tola.lose();
  musa.call('RequestFloor');
  expect(shown()).toBe('tola');
  vi.advanceTimersByTime(90_000);
  expect(shown()).toBeNull();
});

test('people react with what is on offer, in any skin tone, and not in words of their own', () => {
  const { people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  for (const emoji of ['🔥', '👍🏿']) {
    bisi.call('SendReaction', emoji);
    expect(tola.last('ReactionReceived')).toMatchObject({ emoji });
  }
  expect(() => bisi.call('SendReaction', 'You all failed!')).toThrow();
  expect(tola.names()).toEqual([]);
});

test('a private message goes to its two people only, also to one who was away', () => {
  const { code, people } = openRoom('bisi', 'musa');
  const [tola, bisi, musa] = people as [Caller, Caller, Caller];
  for (const person of [bisi, musa]) person.lose();
  tola.call('SendPrivateMessage', 'bisi', 'Well done!');
  // Unlike a stroke, a private message is also sent to the one who wrote it.
  expect(tola.last('PrivateMessageReceived')).toMatchObject({ text: 'Well done!', recipientId: 'bisi' });
  const [bisiAgain, musaAgain] = [connect('bisi'), connect('musa')];
  for (const person of [bisiAgain, musaAgain]) person.rejoin(code);
  expect(bisiAgain.last('PrivateMessageReceived')).toMatchObject({ text: 'Well done!', senderId: 'tola' });
  tola.call('SendPrivateMessage', 'bisi', 'See you tomorrow.');
  expect(bisiAgain.names()).toContain('PrivateMessageReceived');
  // Musa's list was not emptied after the return, so this covers the first message as well.
  expect(musaAgain.names()).not.toContain('PrivateMessageReceived');
});

test('a class is called wherever its people are, and the host sees who answers', () => {
  const { code, people } = openRoom('bisi');
  const [tola, bisi] = people as [Caller, Caller];
  const musa = connect('musa');
  musa.join(code);
  for (const person of [bisi, musa]) person.call('SubscribeClass', true);
  musa.call('LeaveRoom');
  musa.names();
  const ring = tola.call('RingClass', 'board', null, null);
  // Bisi is in the room and counts as present; only Musa, who left but still belongs to the class,
  // is called.
  expect(ring).toMatchObject({ targets: 1, present: 1, ringing: 1 });
  expect(musa.last('RingIncoming')).toMatchObject({ ringId: ring.ringId, roomCode: code, hostName: 'Tola Reed' });
  musa.join(code);
  // Coming into the room answers the call, without any feedback of its own.
  expect(tola.last('RingProgress')).toMatchObject({ ringing: 0, joined: 1 });
});

test('a class that is called again: only who does not ring yet, and the counts go on', () => {
  const { code, people } = openRoom('bisi', 'musa', 'ada');
  const [tola, ...students] = people as [Caller, Caller, Caller, Caller];
  const [bisi, musa, ada] = students;
  for (const student of students) {
    student.call('SubscribeClass', true);
    student.call('LeaveRoom');
  }
  const first = tola.call('RingClass', 'board', null, null);
  bisi.join(code);
  musa.call('RingFeedback', first.ringId, 'cancelled');
  vi.advanceTimersByTime(20_000);
  for (const student of students) student.names();
  const again = tola.call('RingClass', 'board', null, null);
  // Bisi is present and stays counted as joined, Ada is skipped because she still rings, and Musa
  // is called anew. Her earlier refusal is taken back, so 2 ring and 0 have cancelled.
  expect(again).toMatchObject({ targets: 1, skippedRinging: 1, present: 1, ringing: 2, joined: 1, cancelled: 0 });
  expect(students.map((student) => student.names().includes('RingIncoming'))).toEqual([false, true, false]);

  // She still sees the first call.
  ada.call('RingFeedback', first.ringId, 'cancelled');
  // An answer to the first call counts in the second.
  expect(tola.last('RingProgress')).toMatchObject({ ringId: again.ringId, ringing: 1, joined: 1, cancelled: 1 });
  vi.advanceTimersByTime(44_000);
  expect(tola.last('RingProgress')).toMatchObject({ ringId: again.ringId, ringing: 1, expired: 0 });
  // Musa's second call began at 20 s and ends 45 s later. Her first one, from the start, has no
  // say in that.
  vi.advanceTimersByTime(1000);
  expect(tola.last('RingProgress')).toMatchObject({ joined: 1, cancelled: 1, ringing: 0, expired: 1 });
});

test("who is made host calls this room's class, and no other class of the former host", () => {
  const [tola, musa, ada] = [connect('tola'), connect('musa'), connect('ada')];
  const codes = [musa, ada].map((student) => {
    hub.call(tola.connection, 'CreateRoom', ['', '', null, null]);
    const { inviteCode } = tola.last('RoomCreated');
    student.join(inviteCode);
    student.call('SubscribeClass', true);
    student.call('LeaveRoom');
    return inviteCode;
  });
  const bisi = connect('bisi');
  bisi.join(codes[1]!);
  bisi.call('SubscribeClass', true);
  // Ada and Bisi belong to this room's class; Musa, from the other room, makes the host's total 3.
  expect(tola.last('ClassChanged')).toMatchObject({ subscribers: 2, hostTotal: 3 });
  tola.call('TransferHost', 'bisi');
  // As host Bisi no longer counts in the class, which leaves Ada. The total does not pass to her
  // with the room, so calling 'all' reaches nobody and 'board' reaches Ada.
  expect(bisi.last('ClassChanged')).toMatchObject({ subscribers: 1, hostTotal: 0 });
  expect(bisi.call('RingClass', 'all', null, null)).toMatchObject({ targets: 0 });
  expect(bisi.call('RingClass', 'board', null, null)).toMatchObject({ targets: 1 });
  expect([musa, ada].map((student) => student.names().includes('RingIncoming'))).toEqual([false, true]);
});
