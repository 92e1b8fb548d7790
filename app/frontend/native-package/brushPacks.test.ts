/*
 * Checks how brush packs are downloaded, shared between callers, looked up again and refused,
 * without a network or a real engine. `requests` stands in for the download and answers from
 * `server`, which a test may replace before it asks; `engine` returns a fixed result code for each
 * pack handed to it. The module under test is imported afresh before each test, so the order of
 * the tests does not matter.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { BrushPackManifest } from './brushPacks';

type Packs = typeof import('./brushPacks');
let packs: Packs;

const family = (id: string, order: number, pack: string | null) => ({
  id,
  name: `Family ${id}`,
  order,
  bundled: pack === null,
  pack,
  bytes: 3,
  brushes: [{ id: `brush-${id}`, name: id }],
});
const shipped: BrushPackManifest = { families: [family('ink', 2, 'v1/ink.tar'), family('pencil', 1, null)] };

/** What the server answers, by path below the brush-pack root; everything else is missing. */
let server: Record<string, BodyInit>;
const requests = vi.fn(async (url: string, options?: { onProgress?(loaded: number, total: number): void }) => {
  const body = server[url.replace('https://vyn.test/brushpacks/', '')];
  // A total of 0 means that the size is unknown, so the family's own `bytes` has to take its place
  // in the progress.
  if (body) options?.onProgress?.(2, 0);
  return new Response(body ?? null, { status: body === undefined ? 404 : 200 });
});

beforeEach(async () => {
  // Manifest, installed families and running installs live in module variables. Without the reset,
  // "ink" would still be installed after the first test and later ones would download nothing.
  vi.resetModules();
  packs = await import('./brushPacks');
  // The blanks and the closing slash must be trimmed off, or the addresses would lack the prefix
  // that `requests` strips.
  packs.configureBrushPacks({ download: requests, baseUrl: ' https://vyn.test/ ', manifest: shipped });
  server = { 'v1/ink.tar': new Uint8Array([1, 2, 3]) };
  requests.mockClear();
});

const engine = (result = 4) => ({ installBrushPack: vi.fn(() => result), getBrushesJson: () => '[]' });

test('a family is downloaded once for all who ask, and then its brushes are there', async () => {
  const changed = vi.fn();
  packs.subscribeBrushPacks(changed);
  expect(packs.brushPackFamilyOrder()).toEqual(['Family pencil', 'Family ink']);
  expect(packs.manifestBrushRows().map(({ id }) => id)).toEqual(['brush-ink']);
  expect([packs.isBrushAvailable('brush-ink'), packs.isBrushAvailable('brush-unlisted')]).toEqual([false, true]);

  const target = engine();
  const phases: string[] = [];
  // The second call joins the install that the first has begun and gets its result, 4. "pencil" is
  // bundled and gives 0 at once.
  const asked = [
    packs.ensureBrushFamily(target, 'ink', ({ phase, loaded, total }) => phases.push(`${phase} ${loaded}/${total}`)),
    packs.ensureBrushFamily(target, 'ink'),
    packs.ensureBrushFamily(target, 'pencil'),
  ];
  expect(await Promise.all(asked)).toEqual([4, 4, 0]);
  expect(requests).toHaveBeenCalledTimes(1);
  expect(target.installBrushPack.mock.calls).toEqual([[new Uint8Array([1, 2, 3])]]);
  expect(phases).toEqual(['download 2/3', 'install 3/3', 'done 3/3']);
  expect(packs.isBrushAvailable('brush-ink')).toBe(true);
  expect(changed).toHaveBeenCalled();
});

test('a pack that moved is looked up in the live manifest and tried once more', async () => {
  // The old path is gone here, so the first request ends in 404 and leads to the manifest, which
  // names the new path.
  server = {
    'v2/ink.tar': new Uint8Array([9]),
    'manifest.json': JSON.stringify({ families: [family('ink', 1, 'v2/ink.tar')] }),
  };
  expect(await packs.ensureBrushAvailable(engine(), 'brush-ink')).toBe(true);
  expect(requests.mock.calls.map(([url]) => url.split('/brushpacks/')[1])).toEqual([
    'v1/ink.tar',
    'manifest.json',
    'v2/ink.tar',
  ]);
});

// The last column replaces the server's files; null keeps those from `beforeEach`. With {} the
// manifest is missing too, so the 404 of the pack itself is what gets reported.
test.each([
  ['a missing pack', () => packs.ensureBrushFamily(engine(), 'ink'), 'brushPacks: Family ink → HTTP 404', {}],
  ['an engine that refuses', () => packs.ensureBrushFamily(engine(-1), 'ink'), 'refused Family ink (-1)', null],
  ['an unknown family', () => packs.ensureBrushFamily(engine(), 'oil'), 'brushPacks: unknown family oil', null],
  ['no maths fonts', () => packs.ensureMathFonts({ installMathFonts: () => 1 }), 'no maths fonts pack', null],
])('%s fails and leaves nothing installed', async (_, ensure, message, answers) => {
  server = answers ?? server;
  await expect(ensure()).rejects.toThrow(message);
  expect([packs.isBrushFamilyInstalled('ink'), packs.isMathFontsPending()]).toEqual([false, false]);
});

// Both are needed: a Greek or Cyrillic letter anywhere in the text, and a sign of maths such as a
// dollar, a backslash or the latex kind.
test.each([
  ['$\\alpha$ and α', true],
  ['{"kind": "latex","text":"ж"}', true],
  ['only α', false],
  ['only $x$', false],
])('maths fonts for %s: %s', (text, needed) => {
  expect(packs.textNeedsMathFonts(text)).toBe(needed);
});
