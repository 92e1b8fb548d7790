/*
 * Lets apps upload a drawing into a room, get a token for voice and video, and answer a call to a
 * class over plain requests. Each route takes the person from the session and then asks the live
 * state in `hub` whether they may act. An upload is decoded, its pictures are stored as files, and
 * the items go to the room through the host's seat.
 */
import { Hono } from 'hono';
import { takeUpload } from '../hub/drawing';
import type { Hub } from '../hub/hub';
import { needHost } from '../hub/room';
import { readRoomDocument } from '../hub/roomDocument';
import { welcomeHost } from '../hub/seats';
import { mediaToken } from '../media/tokens';
import { needText, Refusal, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';
import { addFile, LARGEST_FILE } from '../uploads';

/** What apps do about rooms without being connected to one. */
export function roomRoutes(store: Store, hub: Hub, sessions: Sessions) {
  const routes = new Hono<SignedIn>();

  routes.post('/collab/rooms/:id/document', requireAccount(sessions), async (c) => {
    // An unknown room and a room without a seat for this account both give undefined, and so the
    // same answer.
    const seat = hub.state.rooms.get(c.req.param('id'))?.seats.get(c.var.account.id);
    if (!seat) throw new Refusal(403, "You don't have access to this.");
    needHost(seat);
    const body = await readBody(c);
    const file = new Uint8Array(Buffer.from(needText(body, 'base64', Infinity), 'base64'));
    // Counts the pictures that were stored; those refused by `addPicture` return null and aren't
    // added.
    const images = new Set<string>();
    const addImage = (base64: string) => {
      const id = addPicture(store, c.var.account.id, base64);
      if (id) images.add(id);
      return id;
    };
    // Reading comes before the room is changed, so a file that can't be read is refused while the
    // drawing is still as it was.
    const { items, layers } = readRoomDocument(file, body.layerWires, addImage);
    const taken = takeUpload(seat, items, layers);
    welcomeHost(seat);
    return reply(c, { items: taken.length, layers: layers.length, images: images.size });
  });

  routes.post('/api/collaboration/livekit-token', requireAccount(sessions), async (c) => {
    const body = await readBody(c);
    // Who it is for comes from the session, whatever the request says.
    const token = await mediaToken(hub.state, c.var.account, needText(body, 'roomId'), body.monitor === true);
    return reply(c, { token, url: new URL('/', c.req.url).href.replace(/^http/, 'ws').replace(/\/$/, '') });
  });

  routes.post('/classes/rings/:id/feedback', requireAccount(sessions), async (c) => {
    const status = needText(await readBody(c), 'status');
    if (status !== 'cancelled' && status !== 'joined') throw new Refusal(400, 'The answer is not valid.');
    // False also comes back for somebody who wasn't called, so they get the same 404 as for a call
    // that has ended.
    if (!hub.answerRing(c.var.account.id, c.req.param('id'), status)) throw new Refusal(404, 'This call is over.');
    return reply(c);
  });

  return routes;
}

/** How the files of each kind begin, as far as a browser shows them. */
const PICTURES: [type: string, pattern: RegExp][] = [
  ['image/png', /^\x89PNG/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8/],
  ['image/webp', /^RIFF....WEBP/s],
  ['image/avif', /^....ftypavi[fs]/s],
  ['image/bmp', /^BM/],
  ['image/svg+xml', /^\s*<(\?xml|!--|!DOCTYPE svg|svg)/i],
];

/** Keeps a picture that everybody in the room may read; null for what is none, or too large. */
function addPicture(store: Store, ownerId: string, base64: string): string | null {
  const bytes = new Uint8Array(Buffer.from(base64, 'base64'));
  // Latin-1 turns each byte into one character, so the patterns can match bytes such as `\x89` and
  // `\xff`. The type follows from these bytes and not from a name or a claim of the sender.
  const start = Buffer.from(bytes.subarray(0, 64)).toString('latin1');
  const contentType = PICTURES.find(([, pattern]) => pattern.test(start))?.[0];
  if (!contentType || bytes.length > LARGEST_FILE) return null;
  return addFile(store, { ownerId, name: 'image', contentType, accessLevel: 1 }, bytes);
}
