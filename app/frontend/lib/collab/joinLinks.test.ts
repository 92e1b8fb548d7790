/*
 * Checks which links and texts give an invite code, in capitals, and which give null.
 */
import { expect, test } from 'vitest';
import { buildJoinAppLink, parseJoinCode } from './joinLinks';

// In `?join=ab&x=/join/LATER`, `AB` is too short, so the path pattern gets its turn.
test.each([
  [buildJoinAppLink(' ab12-cd '), 'AB12-CD'],
  ['https://vyn.example/?a=1&join=xyz9#top', 'XYZ9'],
  ['vyn://brellowmarsh/?code=%20xyz9', 'XYZ9'],
  ['https://vyn.example/join/abcd?x=1', 'ABCD'],
  ['?join=ab&code=valid1', null],
  ['?join=ab&x=/join/LATER', 'LATER'],
  [`join/${'a'.repeat(17)}`, null],
  ['JOIN/ABCD', null],
  ['rejoin/ABCD', null],
  ['?join=%', null],
  ['ABCD', null],
  ['', null],
])('%s leads into room %s', (text, code) => {
  expect(parseJoinCode(text)).toBe(code);
});
