/*
 * Pins the pure rules of exportChoices with worked values, without an engine: which choices are
 * dropped, how previews shrink, where the pixel limit lies and how extensions and sizes are
 * written.
 */
import { expect, test } from 'vitest';
import {
  cleanExtension,
  type ExportChoices,
  effectiveChoices,
  exportKey,
  formatSize,
  NO_PARTS,
  previewOf,
  requestFor,
  tooLargeText,
} from './exportChoices';

/**
 * Everything is switched on, so whatever turns up as 0 in a key was removed by effectiveChoices.
 */
const choices: ExportChoices = {
  format: 'png',
  region: 'artboard',
  scale: 2,
  includeBg: true,
  includeGrid: true,
  includeArtboard: true,
  transparent: true,
  quality: 90,
};

test('what the canvas lacks is left out, and comes back with it', () => {
  const all = { artboard: true, grid: true, selection: true };
  expect(exportKey(requestFor(effectiveChoices(choices, all)))).toBe('0|4|2|1|1|1|1|90');
  // Region falls back from 4 to 1, and grid and artboard to 0; background and transparency don't
  // depend on the canvas.
  expect(exportKey(requestFor(effectiveChoices(choices, NO_PARTS)))).toBe('0|1|2|1|0|0|1|90');
  expect(exportKey(requestFor(effectiveChoices({ ...choices, format: 'jpg' }, all)))).toBe('1|4|2|1|1|1|0|90');
});

test('a preview is the export itself up to 2048 pixels; a vector document is never its own preview', () => {
  const request = requestFor(choices);
  expect(previewOf(request, { width: 100, height: 2048 })).toEqual(request);
  // 2 × 2048 / 4096 = 1.
  expect(previewOf(request, { width: 4096, height: 100 })).toEqual({ ...request, scale: 1 });
  const vector = requestFor({ ...choices, format: 'svg', transparent: false });
  expect(previewOf(vector, { width: 1, height: 1 })).toMatchObject({ format: 0, transparent: 1 });
});

test('one pixel more than a hundred million is refused', () => {
  // The limit itself still passes.
  expect(tooLargeText(10_000, 10_000)).toBeNull();
  expect(tooLargeText(100_000_001, 1)).toBe(
    'Export too large: 100000001 × 1 px. Lower the scale or export a smaller region.',
  );
});

test('extensions and sizes as people write them', () => {
  // A lone dot counts as no extension, so the MIME type decides; an unknown type ends as png.
  const extensions = [
    [' ..png ', ''],
    ['.', 'image/jpeg'],
    ['', 'image/webp'],
    ['', 'image/svg+xml'],
    ['', 'x'],
  ].map(([extension, mime]) => cleanExtension(extension, mime));
  expect(extensions).toEqual(['png', 'jpg', 'webp', 'svg', 'png']);
  // One byte below a megabyte still counts as KB, and rounding to one decimal gives 1024.0.
  expect([0, 1023, 1024, 1_048_575, 1_572_864].map(formatSize)).toEqual([
    '0 B',
    '1023 B',
    '1.0 KB',
    '1024.0 KB',
    '1.50 MB',
  ]);
});
