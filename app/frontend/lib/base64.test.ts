/*
 * Checks the base64 converters against Node's Buffer and on untidy text.
 */
import { expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from './base64';

test('bytes survive the way through text and back', () => {
  for (const length of [0, 1, 2, 3, 100_001]) {
    const bytes = Uint8Array.from({ length }, (_, i) => (i * 37 + length) & 255);
    const text = bytesToBase64(bytes);
    expect(text).toBe(Buffer.from(bytes).toString('base64'));
    expect(Buffer.compare(base64ToBytes(text), bytes)).toBe(0);
  }
});

// Signs outside the standard alphabet are skipped: were - and _ digits, the third text would give
// a fourth byte, 251.
test.each([
  [' AQ\nI D/w = =', [1, 2, 3, 255]],
  ['AQI', [1, 2]],
  ['AQID-_é', [1, 2, 3]],
  ['A', []],
])('%j is read for what it holds', (text, bytes) => {
  expect([...base64ToBytes(text)]).toEqual(bytes);
});
