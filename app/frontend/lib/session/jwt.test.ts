/*
 * Checks the expiry read from a token's middle part: 5 seconds become 5000 ms, while a text claim,
 * broken JSON or a missing part gives null.
 */
import { expect, test } from 'vitest';
import { getJwtExpMs } from './jwt';

/** Base64url without padding, as tokens are written. */
const token = (claims: string) => `h.${Buffer.from(claims).toString('base64url')}.s`;

test.each([
  [token('{"exp":1700000000}'), 1_700_000_000_000],
  [token('{"name":"Ọlá ÿ?>~~","exp":5}'), 5000],
  [token('{"exp":"5"}'), null],
  [token('{"exp":5'), null],
  [token('null'), null],
  ['h.eyJleHAiOjV9', null],
  ['', null],
])('the expiry of %s', (text, expiry) => {
  expect(getJwtExpMs(text)).toBe(expiry);
});
