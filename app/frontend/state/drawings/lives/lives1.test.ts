/*
 * Runs `simulateLives` from 1 to 125, with four minutes allowed.
 */
import { test } from 'vitest';
import { simulateLives } from '../testLives';

test('no life of the app loses a drawing', () => simulateLives(1, 125), 240_000);
