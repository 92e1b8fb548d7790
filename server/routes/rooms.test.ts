/*
 * Plays hosts and guests through the hub directly and calls the room routes through a server app,
 * to see that both work on the same rooms. `connect` gives a person a line and records the frames
 * sent to it; `upload` and `ask` open a session and send a request. Rooms live in the shared `hub`
 * and sessions in the shared `store`, so the app can be built anew for each request.
 */
import { tmpdir } from 'node:os';
import { beforeEach, expect, test } from 'vitest';
import { packVynFile } from '#/lib/vynFile/container';
import { createServerApp } from '../app';
import { createHub, type Hub } from '../hub/hub';
import { readMediaToken } from '../media/tokens';
import { createSessions } from '../sessions';
import { memoryStore, type Store } from '../store';

const PIXEL = 'R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

let store: Store;
let hub: Hub;

// A new store and hub for each test, so rooms, letters and sessions don't carry over.
beforeEach(() => {
  store = memoryStore();
  hub = createHub({ store });
});

/** Somebody who sits in a room, and what they hear there. */
function connect(id: string) {
  const heard: string[] = [];
  const line = hub.connect(
    { id, name: id, image: null },
    (frame) => heard.push(frame),
    () => {},
  );
  // Takes the newest frame whose text contains the event's name and returns its first argument.
  // The last character ends the frame and isn't part of the JSON, so it is cut off before parsing.
  // If no such frame was heard, this throws and the test fails.
  const last = (event: string) =>
    JSON.parse(heard.findLast((frame) => frame.includes(event))!.slice(0, -1)).arguments[0];
  return { line, last };
}

const upload = async (userId: string, roomId: string, base64: string, layerWires: object[] = []) => {
  const { sessionToken } = await createSessions(store).open(userId);
  const reply = await createServerApp({ store, hub, filesFolder: tmpdir() }).request(
    `http://localhost:5208/collab/rooms/${roomId}/document`,
    {
      method: 'POST',
      headers: { Authorization: `Bearer ${sessionToken}` },
      body: JSON.stringify({ base64, layerWires }),
    },
  );
  return { status: reply.status, ...(await reply.json()) };
};

test("a host's whole drawing reaches the room, with its pictures, and nothing of the host's device", async () => {
  const [host, guest] = [connect('u-tola'), connect('u-bisi')];
  // The guest can join only with the invite code from `RoomCreated`, so the host's call has to
  // come first.
  hub.call(host.line, 'CreateRoom', ['', '', null, null]);
  const { roomId, inviteCode } = host.last('RoomCreated');
  hub.call(guest.line, 'JoinRoom', [inviteCode, '', '', null]);

  const place = { kind: 'image', layerId: 3, x: 0, y: 0, width: 1, height: 1 };
  // Three of the six items may arrive: the stroke and the two pictures packed with the file.
  // `/etc/passwd` isn't among the packed assets, `/notes.txt` is packed but its bytes are no
  // picture, and the last item has neither kind nor layer.
  const items = [
    { lid: 1, id: 's', kind: 'stroke', layerId: 3, brushId: 'pen', brushState: {}, points: [{ x: 1, y: 1, p: 1 }] },
    { ...place, lid: 2, id: 'file', src: '/photos/1.gif' },
    { ...place, lid: 3, id: 'pasted', src: 'kv://p' },
    { ...place, lid: 4, id: 'secret', src: '/etc/passwd' },
    { ...place, lid: 5, id: 'no picture', src: '/notes.txt' },
    { id: 'nonsense' },
  ];
  const body = {
    document: {
      itemsPayloadJson: JSON.stringify(items),
      layers: [null, { id: 3, name: 'Ink' }, { id: 4, name: 'Empty' }],
    },
    assets: { images: { '/photos/1.gif': PIXEL, '/notes.txt': btoa('secret') }, kv: { p: PIXEL } },
  };
  const file = await packVynFile({ vynPack: () => new Uint8Array(0) }, body);
  const base64 = Buffer.from(file).toString('base64');
  const wires = [
    { layerId: 3, wire: 'layer-ink' },
    { layerId: 4, wire: 'layer-empty' },
  ];

  // Bisi sits in the room, so a seat alone must not be enough: `needHost` has to refuse her.
  expect(await upload('u-bisi', roomId, base64, wires)).toMatchObject({ status: 403 });
  // The null layer is skipped, which leaves two. Both pictures have the same bytes and still count
  // as two files.
  expect(await upload('u-tola', roomId, base64, wires)).toMatchObject({ data: { items: 3, layers: 2, images: 2 } });
  // Only the layer with items on it is created in the room, though the reply above counts the
  // empty one as well.
  expect(guest.last('LayerOpsBatch').ops).toMatchObject([{ op: 'create', layer: 'layer-ink', name: 'Ink' }]);
  const room = { owner: 'u-tola', layerWire: 'layer-ink' };
  // The host's own paths and keys must be replaced by the address of a stored file.
  const source = expect.stringMatching(/^collab:\/\/files\/\w{32}$/);
  expect(guest.last('CanvasStateBatch').items).toEqual([
    expect.objectContaining({ id: 's', ...room }),
    expect.objectContaining({ id: 'file', src: source, ...room }),
    expect.objectContaining({ id: 'pasted', src: source, ...room }),
  ]);
  expect(await upload('u-tola', roomId, btoa('no drawing'))).toMatchObject({ status: 400 });
});

test('a call to a class is answered from outside the room, by those who are called', async () => {
  const host = connect('u-tola');
  hub.call(host.line, 'CreateRoom', ['', '', null, 'CLASS2']);
  // The class has two subscribers, Bisi and Musa. After Musa declines, one call is still ringing
  // and one is cancelled.
  const { ringId } = hub.call(host.line, 'RingClass', ['board', null, null]) as { ringId: string };
  // Somebody who isn't called can't answer, even with the right ring id.
  expect(hub.answerRing('u-partner', ringId, 'cancelled')).toBe(false);
  expect(hub.answerRing('u-musa', ringId, 'cancelled')).toBe(true);
  expect(host.last('RingProgress')).toMatchObject({ ringing: 1, cancelled: 1 });
  expect(store.data.letters['u-musa']).toMatchObject([{ title: 'u-tola called your class' }]);
});

test('voice and video are for who sits in the room, under their own name', async () => {
  const host = connect('u-tola');
  hub.call(host.line, 'CreateRoom', ['', '', null, null]);
  const { roomId } = host.last('RoomCreated');
  // The request always claims to be Bisi; the token must carry the name and id of the account that
  // asks.
  const ask = async (account: string, monitor: boolean) => {
    const { sessionToken } = await createSessions(store).open(account);
    const reply = await createServerApp({ store, hub, filesFolder: tmpdir() }).request(
      'http://localhost:5208/api/collaboration/livekit-token',
      {
        method: 'POST',
        headers: { Authorization: `Bearer ${sessionToken}` },
        body: JSON.stringify({ roomId, userId: 'u-bisi', displayName: 'Bisi', monitor }),
      },
    );
    return { status: reply.status, sessionToken, ...(await reply.json()).data };
  };

  expect(await ask('u-musa', true)).toMatchObject({ status: 403 });
  const { token, url, sessionToken } = await ask('u-tola', false);
  expect(url).toBe('ws://localhost:5208');
  expect(await readMediaToken(hub.state, token)).toMatchObject({
    identity: 'u-tola',
    name: 'Tola Reed',
    canPublish: true,
  });
  // Who only watches gets an identity of their own, so it doesn't clash with the same person's
  // seat, and can neither publish nor be seen.
  const watching = await readMediaToken(hub.state, (await ask('u-tola', true)).token);
  expect(watching).toMatchObject({ identity: 'u-tola_monitor', canPublish: false, isHidden: true });

  // A session token is signed as well, but must not open voice and video.
  expect(await readMediaToken(hub.state, sessionToken)).toBeNull();
  // The token was accepted a moment ago. Once its owner leaves, it is refused although it hasn't
  // changed, so reading one depends on the room's present state too.
  hub.call(host.line, 'LeaveRoom', []);
  expect(await readMediaToken(hub.state, token)).toBeNull();
});
