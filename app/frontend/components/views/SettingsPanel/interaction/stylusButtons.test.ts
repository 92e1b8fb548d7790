/*
 * Follows a button from its bit in the state to its key and its label.
 */
import { expect, test } from 'vitest';
import { lowestBit, stylusButtonKey, stylusButtonLabel } from './stylusButtons';

test('buttons of a stylus have names', () => {
  // 96 is 64 + 32, so lowestBit picks 32. A bit without a name is shown in hex, and a malformed
  // key unchanged.
  const keys = [stylusButtonKey(3, lowestBit(96)), 'd3-b64', 'd3-b128', 'abc'];
  expect(keys.map(stylusButtonLabel)).toEqual(['Primary button', 'Secondary button', 'Button 0x80', 'abc']);
});
