import { expect, it, test } from 'vitest';
import { defaultItem, renderApparatus } from '..';
import { box, letters } from '../drawing/parts';
import { fitted } from './fitting';

const tube = box(-12, -150, 12, 0, 'glass');
const beaker = box(-36, -120, 36, 0, 'glass');
const paper = box(-26, -95, 26, -55, 'paper');
const bubble = box(-2, -77, 2, -73, 'ink');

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

it('leaves the piece its box, by which it stands in saved drawings', () => {
  const { appearance, liquid = null } = defaultItem('test tube');
  const labelled = { ...appearance, text: 'Dilute hydrochloric acid' };
  const pose = { rotation: 0, flipped: false, engineLiquid: true, mesh3d: true } as const;
  expect(renderApparatus('test tube', { appearance: labelled, liquid, ...pose })).toMatchObject({ w: 124.14, h: 165 });
});
