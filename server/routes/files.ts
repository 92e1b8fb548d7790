/*
 * Takes files as base64 inside JSON and gives them back by id. Uploading needs a signed-in user,
 * who becomes the owner; downloading asks for a sign-in just when the file's access level is 0.
 */
import { Hono } from 'hono';
import { needText, Refusal, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';
import { addFile, findFile } from '../uploads';

export function fileRoutes(store: Store, sessions: Sessions) {
  const routes = new Hono<SignedIn>();

  routes.post('/upload', requireAccount(sessions), async (c) => {
    const body = await readBody(c);
    const { accessLevel } = body;
    // Missing values and the text '0' are refused too, so no file is stored without a clear
    // choice.
    if (accessLevel !== 0 && accessLevel !== 1) throw new Refusal(400, 'Who may read this file is missing.');
    const file = {
      ownerId: c.var.account.id,
      name: needText(body, 'fileName', 300),
      contentType: needText(body, 'contentType', 100),
      accessLevel,
    } as const;
    // Infinity lifts the length limit for this one field, as a file is far longer than other
    // texts.
    return reply(c, { fileId: addFile(store, file, decode(needText(body, 'base64Content', Infinity))) });
  });

  routes.get('/download/:id', async (c) => {
    const id = c.req.param('id');
    const file = findFile(store, id);
    const bytes = file && store.bytesOf(id);
    // Both the record and its bytes must exist.
    if (!bytes) throw new Refusal(404, 'This file is gone.');
    if (file.accessLevel === 0) {
      const reader = await sessions.accountOf(c.req.header('Authorization'));
      if (reader.id !== file.ownerId) throw new Refusal(403, "You don't have access to this.");
    }
    // Anybody may have uploaded it: only a picture is shown as what it says it is, and none may run a script here.
    const isPicture = /^image\/[\w.+-]+$/.test(file.contentType);
    // 'image/png' passes the pattern; 'text/html' or a type with parameters is sent as plain
    // bytes.
    return c.body(bytes, 200, {
      'Content-Type': isPicture ? file.contentType : 'application/octet-stream',
      'X-Content-Type-Options': 'nosniff',
      'Content-Security-Policy': 'sandbox',
    });
  });

  return routes;
}

function decode(base64: string) {
  const bytes = new Uint8Array(Buffer.from(base64, 'base64'));
  // Four characters carry three bytes, less the padding: 'eA==' should give floor(2 * 3 / 4) = 1.
  // For 'b-y-t-e-s!' 7 are expected but 6 come out, so it is refused.
  const padding = base64.endsWith('==') ? 2 : base64.endsWith('=') ? 1 : 0;
  // What is no base64 is skipped in decoding.
  if (bytes.length !== Math.floor(((base64.length - padding) * 3) / 4)) {
    throw new Refusal(400, 'The file could not be read.');
  }
  return bytes;
}
