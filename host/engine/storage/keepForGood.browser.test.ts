/*
 * Shows that saving a plain text never brings up the request for lasting storage, that the first
 * saved drawing does, and that two further saves do not repeat it.
 */
import { expect, test, vi } from 'vitest';
import { createEngine } from '../createEngine';
import { rows } from './rows';

/**
 * The promise's resolve function is itself the listener, so later saves call it without effect.
 */
const stored = () => new Promise(rows.onSaved);

test('the browser is asked once to keep what is stored, after the first drawing', async () => {
  const persist = vi.spyOn(navigator.storage, 'persist').mockResolvedValue(true);
  const engine = createEngine();
  engine.kvSet!('store:settings', '{}');
  await stored();
  expect(persist).not.toHaveBeenCalled();
  // Other tests store drawings, too.
  localStorage.clear();
  for (const key of ['drawing:a', 'drawing:b', 'drawing:a']) {
    engine.saveDocumentToKv!(key);
    await stored();
    expect(persist).toHaveBeenCalledTimes(1);
  }
});
