/*
 * Checks how labels are fitted, first by calling the fitting directly with hand-made shapes, then
 * through whole renders whose measured width or box has to match fixed numbers.
 */
import { expect, it, test } from 'vitest';
import { type Appearance, defaultItem, renderApparatus } from '..';
import { box, letters } from '../drawing/parts';
import { fitted } from './fitting';

const tube = box(-12, -150, 12, 0, 'glass');
const beaker = box(-36, -120, 36, 0, 'glass');
const paper = box(-26, -95, 26, -55, 'paper');
/**
 * Four units across is under 1.5 times the text size of 12, so the search from the front passes
 * over it and lands on the paper.
 */
const bubble = box(-2, -77, 2, -73, 'ink');

// Full size is tried on two, three and four rows before any smaller size, and turning comes only
// after that. A single long word cannot be split, and without shapes there is no ground, so both
// come back unchanged.
test.each([
  [[tube], 'HCl', 'HCl', 0],
  [[tube], 'Dilute hydrochloric acid', 'Dilute hydrochloric acid', -90],
  [[beaker], 'Copper sulfate solution', 'Copper\nsulfate\nsolution', 0],
  [[beaker, paper, bubble], 'Distilled water', 'Distilled\nwater', 0],
  [[beaker], 'Pneumonoultramicroscopicsilicovolcanoconiosis', 'Pneumonoultramicroscopicsilicovolcanoconiosis', 0],
  [[], 'Distilled water', 'Distilled water', 0],
])('%#: a label has room on what it stands on', (shapes, text, rows, angle) => {
  expect(fitted(letters(text, [0, -75], 12), shapes, 'normal')).toMatchObject({ text: rows, angle });
});

test.each([
  ['硫酸铜溶液', 5],
  ['ソーダ水、', 5],
  ['황산구리 용액', 6.6],
  ['раствор', 4.2],
])('%s has room in its picture, where each letter is as wide as its script has it', (text, ems) => {
  const pose = { rotation: 0, flipped: false, engineLiquid: true, mesh3d: true } as const;
  const width = (appearance: Appearance) => renderApparatus('text label', { appearance, liquid: null, ...pose })!.w;
  // Five ems give 16 * 5 + 15 = 95, compared to within 0.005.
  expect(width({ text })).toBeCloseTo(16 * ems + 15);
  expect(width({ text, frame: true }), 'in a frame').toBeGreaterThan(16 * ems + 15);
});

it('leaves the piece its box, by which it stands in saved drawings', () => {
  const { appearance, liquid = null } = defaultItem('test tube');
  const labelled = { ...appearance, text: 'Dilute hydrochloric acid' };
  const pose = { rotation: 0, flipped: false, engineLiquid: true, mesh3d: true } as const;
  expect(renderApparatus('test tube', { appearance: labelled, liquid, ...pose })).toMatchObject({ w: 124.14, h: 165 });
});
