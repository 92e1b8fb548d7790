/*
 * Checks that `secureSet` passes a failed save on to its caller, using a durable store whose
 * `saved` is replaced by one that rejects.
 */
import { expect, test } from 'vitest';
import { type Durable, openDurable } from '../durable';
import { createSystemModule } from './system';

test('a secret that the disk refuses does not count as stored', async () => {
  const full: Durable<string> = {
    ...(await openDurable<string>('secure')),
    saved: async () => {
      throw new Error('disk full');
    },
  };
  const system = createSystemModule(full, await openDurable<true>('shortcuts'));
  await expect(system.secureSet('token', 'secret')).rejects.toThrow('disk full');
});
