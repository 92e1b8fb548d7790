/*
 * Checks that a picture's size is read alike from a Uint8Array and from a bare ArrayBuffer.
 */
import { expect, test } from 'vitest';
import type { VynEngine } from '#/native-package';
import { formulaImage } from './formulaImages';

test('a formula is shown from bytes of either kind', () => {
  const png = new Uint8Array(24);
  png[19] = 30;
  png[23] = 20;
  const fit = { size: 16, color: 0xff, wrap: 0, maxWidth: 0, maxHeight: 0, smallestScale: 1 };
  for (const bytes of [png, png.buffer]) {
    const engine = { renderLatexPng: () => bytes } as unknown as VynEngine;
    // The two kinds turn into different text inside the TeX, so the second one is rendered too and
    // not taken from the kept pictures.
    expect(formulaImage(engine, `x + ${bytes}`, fit)).toMatchObject({ w: 30, h: 20 });
  }
});
