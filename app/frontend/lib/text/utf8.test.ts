/*
 * Reads characters of one to four bytes with and without `TextDecoder`; 15,000 of them take the
 * fallback past its chunk of 8192.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { utf8ToText } from './utf8';

afterEach(() => {
  vi.unstubAllGlobals();
});

test('bytes are read with and without the system’s help', () => {
  const text = 'aß€😀\u0000'.repeat(3000);
  const bytes = new TextEncoder().encode(text);
  expect(utf8ToText(bytes)).toBe(text);
  vi.stubGlobal('TextDecoder', undefined);
  expect(utf8ToText(bytes)).toBe(text);
  expect(utf8ToText(new Uint8Array())).toBe('');
});
