/*
 * Presses key combinations against a fake engine and counts its undo and redo calls as a pair. The
 * cases run from no canvas at all, through a focused text field, to a canvas that is covered first
 * wholly and then all but its margin.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { VynEngine } from '#/native-package/engineTypes';
import { setSurface } from '../views/surface';
import { withUndoKeys } from './undoKeys';

test('the keys undo and redo on the canvas, and leave text fields alone', async () => {
  const engine = { undoLayerOp: vi.fn(), redoLayerOp: vi.fn() };
  // The returned factory has to be called, since that makes the fake engine the one that the keys
  // act on.
  withUndoKeys(() => engine as unknown as VynEngine)();
  const calls = () => [engine.undoLayerOp.mock.calls.length, engine.redoLayerOp.mock.calls.length];
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(calls()).toEqual([1, 0]);
  // Control stays down throughout: Shift+Z redoes and then Y redoes, which takes the second count
  // from 0 to 2.
  await userEvent.keyboard('{Control>}{Shift>}z{/Shift}y{/Control}');
  expect(calls()).toEqual([1, 2]);
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  await userEvent.keyboard('{Control>}z{/Control}');
  field.remove();
  expect(calls()).toEqual([1, 2]);

  const place = 'position: fixed; inset: 0';
  const canvasHost = document.body.appendChild(Object.assign(document.createElement('div'), { style: place }));
  setSurface({ canvasHost, width: 10, height: 10, scale: 1 });
  const library = document.body.appendChild(Object.assign(document.createElement('div'), { style: place }));
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(calls()).toEqual([1, 2]);
  // As a side panel lies on a phone.
  library.style.margin = '12px';
  // The probe at 1 % of the width now meets the canvas: in a window 400 px wide it looks at 4 px,
  // within the margin of 12.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(calls()).toEqual([2, 2]);
  library.remove();
  canvasHost.remove();
  setSurface(null);
});
