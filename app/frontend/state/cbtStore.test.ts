/*
 * Drives the tutor part of the store through a fake XMLHttpRequest. A request that is sent puts
 * itself into one shared list; a test takes it from there, feeds it text or a status, and looks at
 * the chat and at the streaming slot. The list, the stubbed global and the chats are set anew
 * before each test, but the store module's one running stream is not, so a test has to bring its
 * questions to an end.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getVynData } from '#/native-package';
import { askTutor, CBT_STREAMING, cbtStore, chatKey, stopTutor } from './cbtStore';

vi.mock('#/lib/session/accessToken', () => ({
  getAccessToken: async () => 'old',
  refreshTokenNow: vi.fn(async () => 'new'),
  parseJson: JSON.parse,
}));

/** The tutor's end of the line. */
class Line {
  static open: Line[] = [];
  static readonly LOADING = 3;
  status = 0;
  readyState = 3;
  responseText = '';
  headers: Record<string, string> = {};
  body = '';
  onload?: () => void;
  onabort?: () => void;
  onprogress?: () => void;
  open() {}
  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }
  send(body: string) {
    this.body = body;
    Line.open.push(this);
  }
  abort() {
    this.onabort?.();
  }
  say(text: string, status = 200) {
    this.status = status;
    // The text grows from the start of the answer, as in a real XMLHttpRequest: a listener reads
    // all of it each time, not the latest piece.
    this.responseText += text;
    this.onprogress?.();
  }
  end(text = '', status = 200) {
    this.say(text, status);
    this.onload?.();
  }
}

const key = chatKey('attempt', 'q');
const chat = () => cbtStore.get('chats')[key];
const ask = (text?: string) => askTutor('exam', 'attempt', 'q', text);
/**
 * Polls, since the request may leave some turns after the question. Taking it off the list makes
 * the next call wait for the next request.
 */
async function line() {
  await expect.poll(() => Line.open.length).toBeGreaterThan(0);
  return Line.open.shift()!;
}

beforeEach(() => {
  Line.open = [];
  vi.stubGlobal('XMLHttpRequest', Line);
  cbtStore.set('chats', {});
});

test('an answer grows in the chat, also after the session had to be renewed', async () => {
  const done = ask();
  (await line()).end('{"message":"Please sign in again."}', 401);
  const second = await line();
  expect(second.headers.Authorization).toBe('Bearer new');
  expect(getVynData(CBT_STREAMING)).toBe(key);
  // Shown at once, because the pause between writes is counted from 0 at first.
  second.say('Think of');
  expect(chat()).toEqual([{ role: 'assistant', content: 'Think of' }]);
  // While one answer is on its way, askTutor returns without a request and leaves the chat alone.
  await ask('Another question meanwhile');
  expect(Line.open).toHaveLength(0);
  second.end(' ice.');
  await done;
  expect([chat(), getVynData(CBT_STREAMING)]).toEqual([[{ role: 'assistant', content: 'Think of ice.' }], '']);
});

test('an answer that fails or is stopped leaves the chat as it was', async () => {
  const before = [{ role: 'assistant' as const, content: 'Hello' }];
  cbtStore.set('chats', { [key]: before });
  const refused = expect(ask(' Why? ')).rejects.toMatchObject({ status: 403, body: { message: 'No.' } });
  const first = await line();
  // The spaces around the question are gone, and the empty answer already written to the chat is
  // not sent.
  expect(JSON.parse(first.body).messages).toEqual([...before, { role: 'user', content: 'Why?' }]);
  first.end('{"message":"No."}', 403);
  await refused;
  expect(chat()).toEqual(before);

  const stopped = expect(ask('Why?')).rejects.toMatchObject({ aborted: true });
  (await line()).say('Because');
  stopTutor();
  await stopped;
  expect(chat()).toEqual(before);
});

test('a question that the end of the app left without an answer is not part of the talk', async () => {
  const answered = [{ role: 'assistant' as const, content: 'Hello' }];
  // Question and empty answer are written together before the request, so this is what an
  // interrupted answer leaves behind. Both are cut.
  cbtStore.set('chats', {
    [key]: [...answered, { role: 'user', content: 'Why?' }, { role: 'assistant', content: '' }],
  });
  const done = ask('And now?');
  const call = await line();
  expect(JSON.parse(call.body).messages).toEqual([...answered, { role: 'user', content: 'And now?' }]);
  call.end('So.');
  await done;
});
