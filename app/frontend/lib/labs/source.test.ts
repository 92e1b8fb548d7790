/*
 * Checks that a piece of apparatus survives the trip through its text: a state built from the
 * renderer's own defaults is encoded, decoded and resolved against the same renderer. Malformed
 * and oversized sources are tried on decoding alone. The last test pins the catalogue's size and
 * what a search over it finds.
 */
import { expect, test } from 'vitest';
import * as renderer from '../../../../apparatus';
import { LABS_CATALOG, LABS_THUMB_ROWS, searchLabs } from './catalog';
import { decodeLabSrc, encodeLabSrc, type LabState, resolveLabState } from './source';

const beaker = (): LabState => {
  const { appearance, liquid } = renderer.defaultItem('beaker');
  return { type: 'beaker', appearance, liquid: liquid! };
};

test('a source names only what differs, and gives the same piece again', () => {
  const state = beaker();
  expect(encodeLabSrc(renderer, state)).toBe('lab://beaker');
  state.appearance = { ...state.appearance, text: 'H2O & "acid" – ½' };
  state.liquid = {
    ...state.liquid!,
    amountRatio: 0.75,
    viscosity: 0,
    pouring: { ...state.liquid!.pouring, enabled: true },
    layers: [{ position: 0, color: '#ff0000', alpha: 1, blending: 0 }],
  };
  const src = encodeLabSrc(renderer, state);
  // Percent-encoding leaves just these characters, so the `&` and the quotes in the label can't
  // end the part early.
  expect(src).toMatch(/^lab:\/\/beaker\?a=[\w\-.!~*'()%]+&l=[\w\-.!~*'()%]+$/);
  // Viscosity 0 equals the default and is left out; of pouring, just the changed field is written.
  expect(JSON.parse(decodeURIComponent(src.split('&l=')[1]))).toEqual({
    amountRatio: 0.75,
    layers: state.liquid.layers,
    pouring: { enabled: true },
  });
  expect(resolveLabState(renderer, decodeLabSrc(src)!)).toEqual(state);
});

test('a vessel that was emptied stays empty', () => {
  const src = encodeLabSrc(renderer, { ...beaker(), liquid: null });
  // Without `l` the default liquid would come back, so null has to be written out.
  expect(src).toBe('lab://beaker?l=null');
  expect(resolveLabState(renderer, decodeLabSrc(src)!).liquid).toBeNull();
});

// `%7B` is a lone brace and `%E0%A4%A` a cut-off escape: both leave their part undefined, which
// `toEqual` treats like a missing key. Of a repeated part the last one counts.
test.each([
  ['https://beaker', null],
  ['LAB://beaker', null],
  [`lab://beaker?x=${'a'.repeat(16_384)}`, null],
  ['lab://glass-thing', { type: 'glass thing' }],
  ['lab://beaker?a', { type: 'beaker' }],
  ['lab://beaker?x=1&a=%7B', { type: 'beaker' }],
  ['lab://beaker?l=%E0%A4%A', { type: 'beaker' }],
  ['lab://beaker?a={"size":1}&a={"size":2}', { type: 'beaker', appearance: { size: 2 } }],
])('what %s describes', (src, decoded) => expect(decodeLabSrc(src)).toEqual(decoded));

test('the arrow joins the catalogue, and a search finds what matches every word, names first', () => {
  expect(LABS_CATALOG.items).toHaveLength(299);
  expect(LABS_THUMB_ROWS).toBe(25);
  expect(LABS_CATALOG.modules.find(({ id }) => id === 'various')!.categories[0].label).toBe('Labels & arrows');
  expect(searchLabs('  ')).toHaveLength(299);
  expect(searchLabs('BEAKER ').map(({ label }) => label)).toEqual([
    'Beaker',
    'Beaker/Crucible Tongs',
    'Displacement Beaker',
  ]);
  expect(searchLabs('flask arm').map(({ label }) => label)).toEqual(['Conical flask with side arm']);
  expect(searchLabs('beaker zz')).toEqual([]);
});
