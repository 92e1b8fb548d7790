/*
 * Drives `download` with a fake `XMLHttpRequest` and fake timers, so that a test decides when
 * bytes come and how time passes. Sent requests land in `requests` in their order, and the tests
 * call their handlers by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { download } from './download';

/** Requests under way; bytes come when a test says so. */
let requests: FakeRequest[];

class FakeRequest {
  status = 200;
  response = new ArrayBuffer(3);
  onprogress = (_: object) => {};
  onload = () => {};
  open = () => {};
  getResponseHeader = () => 'image/png';
  abort = vi.fn();
  send() {
    requests.push(this);
  }
}

beforeEach(() => {
  requests = [];
  vi.useFakeTimers();
  vi.stubGlobal('XMLHttpRequest', FakeRequest);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const begin = () => {
  const settled = vi.fn();
  // Reply and error message go to the same mock, so one look tells how a download ended.
  download('/x').then(settled, ({ message }) => settled(message));
  return settled;
};

test('a download may last as long as bytes come; 20 s of silence end it', async () => {
  const [slow, silent] = [begin(), begin()];
  await vi.advanceTimersByTimeAsync(0);
  // Nine rounds of 19 s make 171 s, yet each progress event starts the 20 s anew.
  for (let loaded = 1; loaded < 10; loaded += 1) {
    await vi.advanceTimersByTimeAsync(19_000);
    requests[0]!.onprogress({ loaded });
  }
  requests[0]!.onload();
  await vi.advanceTimersByTimeAsync(0);
  const reply: Response = slow.mock.lastCall![0];
  expect([reply.ok, reply.headers.get('Content-Type'), (await reply.arrayBuffer()).byteLength]).toEqual([
    true,
    'image/png',
    3,
  ]);
  expect(silent).toHaveBeenCalledWith(expect.stringContaining('does not answer'));
  expect(requests.map(({ abort }) => abort.mock.calls.length)).toEqual([0, 1]);
});

test('three come at once, and the time of the next begins when it is its turn', async () => {
  const [, , , fourth] = [begin(), begin(), begin(), begin()];
  await vi.advanceTimersByTimeAsync(19_000);
  expect(requests).toHaveLength(3);
  await vi.advanceTimersByTimeAsync(20_000);
  // At 39 s the first three have ended, at 20 s, and the fourth has used only 19 s of its own
  // time.
  expect([requests.length, fourth.mock.calls.length]).toEqual([4, 0]);
  requests[3]!.onload();
  await vi.advanceTimersByTimeAsync(0);
  expect(fourth.mock.lastCall![0].ok).toBe(true);
});
