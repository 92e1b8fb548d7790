/*
 * Checks the data of the word and the timeline worked out from it. The first test secures what the
 * timeline relies on, pieces in the order of writing; the others follow the phases in time and
 * then the pen from frame to frame.
 */
import { expect, test } from 'vitest';
import { LOGIN_WORD } from './generated/loginWord';
import { SignatureTimeline } from './signatureTimeline';

const { spatter, pieces, dot, ring, total, vb } = SignatureTimeline;

test('the word: pieces follow each other along their strokes, and a pen can run through all of them', () => {
  const { strokes, pieces } = LOGIN_WORD;
  let at = { stroke: 0, end: 0 };
  for (const { stroke, s0, len, d, region, w } of pieces) {
    // A piece goes on along its stroke, perhaps after a gap, or opens the next stroke at 0. No
    // stroke may be skipped.
    expect(stroke === at.stroke ? s0 >= at.end : stroke === at.stroke + 1 && s0 === 0).toBe(true);
    expect(s0 + len).toBeLessThanOrEqual(strokes[stroke].len);
    expect(d).toMatch(/^M-?[\d.]+ -?[\d.]+(L-?[\d.]+ -?[\d.]+)+$/);
    expect(w > 0).toBe(region !== '');
    at = { stroke, end: s0 + len };
  }
  expect(at.stroke).toBe(strokes.length - 1);
});

test('paint, ring and writing come one after the other, and the word is whole before the pen has gone', () => {
  const { passes } = spatter;
  for (let i = 1; i < passes.length; i++) expect(passes[i].start).toBeGreaterThan(passes[i - 1].end);
  expect(ring.start).toBeLessThan(ring.end);
  expect(pieces[0].start).toBeCloseTo(ring.end);
  for (const { start, end, frames, hidden } of pieces) {
    expect(end).toBeGreaterThan(start);
    expect(end).toBeLessThan(total);
    // The offset starts with the line wholly hidden, never rises and ends at 0, so ink that is
    // shown stays.
    expect(frames[0]).toBeCloseTo(hidden);
    expect(frames.at(-1)).toBeCloseTo(0);
    expect(frames.every((offset, i) => i === 0 || offset <= frames[i - 1])).toBe(true);
  }
});

test('the pen waits where it will touch down, stays on the word while it writes and leaves', () => {
  // The dot's frames are spread evenly over the total time, so a time becomes an index by
  // proportion.
  const frame = (time: number) => Math.round((time / total) * (dot.cx.length - 1));
  const [writes, ends] = [frame(pieces[0].start), frame(pieces.at(-1)!.end)];
  expect(new Set(dot.cx.slice(0, writes)).size).toBe(1);
  expect(dot.op[0]).toBe(0);
  expect(dot.op[writes]).toBe(1);
  for (let i = writes; i < ends; i++) {
    expect(dot.cx[i]).toBeGreaterThanOrEqual(0);
    expect(dot.cx[i]).toBeLessThanOrEqual(LOGIN_WORD.width);
    // It glides: from one frame to the next never further than a pen lift's fastest jump.
    expect(Math.hypot(dot.cx[i + 1] - dot.cx[i], dot.cy[i + 1] - dot.cy[i])).toBeLessThan(25);
  }
  expect(dot.op.at(-1)).toBe(0);
  // The pen has to be past the right edge of the view, so the word's last stroke must end in that
  // direction.
  expect(dot.cx.at(-1)).toBeGreaterThan(vb.x + vb.w);
});
