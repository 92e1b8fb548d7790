/*
 * Holds the generated catalogue against the declarations and the renderer, so a piece that was
 * changed without building the catalogue again shows up here. It also pins positions, slugs and
 * boxes that must outlast such a build.
 */
import { expect, it } from 'vitest';
import catalog from '../../app/frontend/lib/labs/generated/catalog.json';
import { defaultItem, renderApparatus } from '../../apparatus';
import { sections } from '../../apparatus/pieces';

const at = (position: number) => catalog.items[position];

it('lists every piece once, in its section', () => {
  const listed = catalog.items.map(({ category, type, label }) => [category, type, label].join());
  // Both lists are sorted before they are compared, so this checks what is listed and how often,
  // but not the order.
  const declared = sections.flatMap(({ id, pieces }) => pieces.map(({ type, label }) => [id, type, label].join()));
  expect(listed.sort()).toEqual(declared.sort());
  const counts = catalog.modules.map(({ categories }) => categories.reduce((sum, { count }) => sum + count, 0));
  // Pieces in each module, 298 together, which is also the number of different slugs expected
  // below.
  expect(counts).toEqual([79, 21, 44, 15, 33, 37, 17, 37, 15]);
});

it('keeps the box of every piece, by which it stands in saved drawings', () => {
  // Four are described in coordinates of their own.
  const others = ['test tube', 'eppendorf tube', 'manometer', 'retort stand'];
  for (const { type, viewBox } of catalog.items) {
    const { appearance, liquid = null } = defaultItem(type);
    const pose = { rotation: 0, flipped: false, engineLiquid: true, mesh3d: true } as const;
    const { x0, y0, w, h } = renderApparatus(type, { appearance, liquid, ...pose })!;
    // The boxes must be equal to the last digit, since the catalogue keeps the view box unrounded,
    // unlike its width and height.
    if (!others.includes(type)) expect([x0, y0, w, h], type).toEqual(viewBox);
  }
});

it('keeps slugs and thumbnail cells, which saved drawings and the sheet rely on', () => {
  expect(new Set(catalog.items.map(({ slug }) => slug)).size).toBe(298);
  // Samples along the order. Position 157 is the last whose joints come from the table in the
  // catalogue's script.
  expect([at(0), at(30), at(47), at(135), at(157)].map(({ slug }) => slug)).toEqual([
    'test-tube',
    'eppendorf-tube',
    'manometer',
    'retort-stand',
    'centrifuge',
  ]);
  // With 12 columns, the cell in column 6 of row 2 must belong to item 30.
  expect(catalog.items.every(({ sprite: [column, row] }, i) => 12 * row + column === i)).toBe(true);
  // No slug may be that of "Arrow / Label", which the app adds.
  expect(catalog.items.find(({ slug }) => slug === 'arrow')).toBeUndefined();
});
