/*
 * Runs `simulateLives` from 376 to 500, with four minutes allowed.
 */
import { test } from 'vitest';
import { simulateLives } from '../testLives';

test('no life of the app loses a drawing', () => simulateLives(376, 500), 240_000);
