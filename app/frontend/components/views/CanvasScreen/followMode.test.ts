/*
 * Checks that starting to follow closes the panels and the dialog that edit the own canvas, keeps
 * the chat, and cancels text and selection each time.
 */
import { expect, test, vi } from 'vitest';
import { getVynValue, setVynValue, type VynEngine } from '#/native-package';
import { DIALOG_EXPORT } from '#/state/canvas/uiSlots';
import { ANY_PANEL, CHAT_OPEN, LABS_OPEN, LAYERS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { startFollowing } from './followMode';

test('who starts to follow keeps the chat, and nothing that edits the own canvas', () => {
  const engine = { selectionClear: vi.fn() };
  const cancelText = vi.fn();
  const follow = () => startFollowing(engine as unknown as VynEngine, cancelText);

  setPanelSlots(CHAT_OPEN);
  setVynValue(DIALOG_EXPORT, 1);
  follow();
  // `ANY_PANEL` stays 1 because the chat is still open; in the loop below no room panel is, and it
  // drops to 0.
  expect([CHAT_OPEN, ANY_PANEL, DIALOG_EXPORT].map(getVynValue)).toEqual([1, 1, 0]);
  for (const panel of [LAYERS_OPEN, LABS_OPEN] as const) {
    setPanelSlots(panel);
    follow();
    expect([panel, ANY_PANEL].map(getVynValue)).toEqual([0, 0]);
  }
  expect(cancelText).toHaveBeenCalledTimes(3);
  expect(engine.selectionClear).toHaveBeenCalledTimes(3);
});
