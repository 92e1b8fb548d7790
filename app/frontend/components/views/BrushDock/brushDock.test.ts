/*
 * Checks the dock's pure rules as tables of input and result: short brush names, the width
 * slider's range and the tab that is shown. No component or engine is involved.
 */
import { expect, test } from 'vitest';
import type { BrushRow } from '#/lib/brushCatalog';
import { tabFor, widthRange } from './dockRules';
import { stripFamily } from './stripFamily';

// "Airbrushes" also counts as "airbrush". Crosshatch goes because it begins "crosshatching", while
// Watercolor and "waterful" merely share a start. A lone dash is dropped, and a name with nothing
// left returns whole, trimmed.
test.each([
  ['Hard Airbrush', 'Airbrushes', 'Hard'],
  ['4B Solid Graphite Pencil', 'Pencils', '4B Solid Graphite'],
  ['Brush Pen Firm', 'Pens', 'Brush Firm'],
  ['Crosshatch 1', 'Crosshatching', '1'],
  ['Ink Stains', 'Ink and Blot Textures', 'Stains'],
  ['Watercolor A1', 'Waterful', 'Watercolor A1'],
  ['Soft - Round', 'Pens', 'Soft Round'],
  [' Pen ', 'Pens', 'Pen'],
])('%j of the family %j is called %j', (name, family, short) => {
  expect(stripFamily(name, family)).toBe(short);
});

const brush = (fields: Partial<BrushRow>) => ({ id: 'b', name: 'Pen', ...fields }) as BrushRow;

test.each([
  [undefined, 8, 0.3, 100],
  [brush({ minWidth: 0.01, maxWidth: 20 }), 8, 0.05, 20],
  [brush({ maxWidth: 100, widthBookmarks: [-3, 150] }), 8, 0.3, 150],
  [brush({ minWidth: 5, maxWidth: 5 }), 0, 5, 5.1],
  [brush({}), 200, 0.3, 200],
])('the width slider reaches the brush and what it is set to', (row, current, min, max) => {
  expect(widthRange(row, current)).toEqual({ min, max });
});

test.each([
  [brush({}), 'flexibility', 'flexibility'],
  [brush({}), 'options', 'width'],
  [undefined, 'flexibility', 'flexibility'],
  [brush({ name: 'SLICE it' }), 'options', 'options'],
  [brush({ name: 'SLICE it' }), 'flexibility', 'width'],
  [brush({ id: '__nudge__' }), 'flexibility', 'width'],
] as const)('each brush has its own second tab', (row, chosen, shown) => {
  expect(tabFor(row, chosen)).toBe(shown);
});
