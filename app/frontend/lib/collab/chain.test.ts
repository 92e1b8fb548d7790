/*
 * Drives a `ChainTracker` with stamps that arrive late, out of order, from another history or not
 * at all, and watches what it reports. The stamps are built with the same `chainNext` that the
 * tracker checks them with, so fixed hashes in the first test pin the function itself. Time is
 * faked because gaps and repeated resynchronisations are judged by delays.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CHAIN_GENESIS, ChainTracker, chainNext, fnv1a64Hex } from './chain';
import type { RecordStamp } from './wire';

/** The first records of a chain, as a server would stamp them. */
function records(count: number): RecordStamp[] {
  // Each head is hashed from the one before, so `stamps[i]` has `seq` i + 1 and fits only after
  // its predecessor.
  let head = CHAIN_GENESIS;
  return Array.from({ length: count }, (_, index) => {
    head = chainNext(head, index + 1, 'SendStroke', `s${index}`);
    return { seq: index + 1, chainHead: head, op: 'SendStroke', opItem: `s${index}` };
  });
}

let chain: ChainTracker;
const onDivergence = vi.fn();
const onSyncState = vi.fn();
const stamps = records(12);

beforeEach(() => {
  // The tracker's last resynchronisation starts at 0 and differences within 5 s of it are dropped,
  // so the clock has to begin far beyond that.
  vi.useFakeTimers({ now: 1e12 });
  vi.clearAllMocks();
  chain = new ChainTracker();
  chain.setCallbacks({ onDivergence, onSyncState });
  return () => vi.useRealTimers();
});

test('heads are those that every other party computes', () => {
  expect(['', 'a', 'é', '😀'].map(fnv1a64Hex)).toEqual([
    'cbf29ce484222325',
    'af63dc4c8601ec8c',
    '0ac21707b7181e01',
    'feff073875020288',
  ]);
  expect(chainNext(CHAIN_GENESIS, 1)).toBe('0606d68f7f0ad46e');
  expect(chainNext('b8aeeeee1212d682', 4, 'TextFinalized', 't-é')).toBe('f4daa6b7f6d9956d');
});

test('records count in their own order, whatever order they come in, and none before a position is known', () => {
  // Records 5, 3 and 1 wait. Adopting 2 discards 1 and applies 3, and once 4 arrives, 5 follows.
  for (const at of [4, 2, 0]) chain.observe(stamps[at]);
  expect(chain.position.seq).toBe(0);
  chain.adopt(stamps[1]);
  expect(chain.position.seq).toBe(3);
  chain.observe(stamps[0]);
  chain.observe(stamps[3]);
  expect(chain.position).toEqual({ seq: 5, chainHead: stamps[4]!.chainHead });
  vi.advanceTimersByTime(60_000);
  expect(onDivergence).not.toHaveBeenCalled();
});

test.each([
  ['a record that never comes', () => chain.observe(stamps[6]), 2000, [5, 'gap']],
  ['a server that is ahead while nothing comes', () => chain.check(stamps[11]), 2000, [5, 'behind']],
  ['another history at the same place', () => chain.check({ seq: 5, chainHead: 'f'.repeat(16) }), 0, [5, 'head']],
  ['a record that follows another history', () => chain.observe({ ...stamps[5]!, opItem: 'x' }), 0, [5, 'head']],
])('%s asks for what was missed, once', (_case, cause, wait, expected) => {
  chain.adopt(stamps[4]);
  cause();
  vi.advanceTimersByTime(wait);
  expect(onDivergence.mock.calls).toEqual([expected]);
  // The same cause again is ignored while a resynchronisation is running.
  cause();
  vi.advanceTimersByTime(4000);
  expect(onDivergence).toHaveBeenCalledOnce();
  chain.adopt(stamps[11]);
  expect(onSyncState.mock.calls).toEqual([['syncing'], ['ok']]);
});

test('after a resynchronisation that failed, the difference is noticed again', () => {
  chain.adopt(stamps[4]);
  const other = { seq: 5, chainHead: 'f'.repeat(16) };
  chain.check(other);
  chain.endSync();
  chain.check(other);
  expect(onDivergence).toHaveBeenCalledTimes(1);
  // `endSync` allows a new check, but the 5 s pause still counts from the earlier report.
  vi.advanceTimersByTime(5000);
  chain.check(other);
  expect(onDivergence).toHaveBeenCalledTimes(2);
});
