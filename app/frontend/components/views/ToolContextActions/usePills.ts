/*
 * Works out which pill shows and how the bar lies for it. Slot values name the pill, its stored
 * size and the window decide the direction, and the layout that follows reports through `measure`
 * again.
 */
import { useCallback } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useVynJsonState, useVynKeyboard, useVynValueState } from '#/native-package';
import { usePhoneStackRows } from '#/state/canvas/chromeGeometry';
import { TCX_PILL_DRAW, TCX_PILL_SELACT, TCX_PILL_SELMODE, TCX_PILL_TEXT } from '#/state/canvas/uiSlots';
import { usePlivex } from '#/styling';
import { isBarVertical, type PillName, type PillSize, turnedSize } from './barLayout';

/** The slots that show the pills, without any render. */
export const PILL_SLOTS: Readonly<Record<PillName, string>> = {
  text: TCX_PILL_TEXT,
  draw: TCX_PILL_DRAW,
  selAct: TCX_PILL_SELACT,
  selMode: TCX_PILL_SELMODE,
};

/** Which pill shows, how large it is, and how the bar lies because of it. */
export function usePills() {
  const isShown: Record<PillName, boolean> = {
    text: useVynValueState(PILL_SLOTS.text) >= 0.5,
    draw: useVynValueState(PILL_SLOTS.draw) >= 0.5,
    selAct: useVynValueState(PILL_SLOTS.selAct) >= 0.5,
    selMode: useVynValueState(PILL_SLOTS.selMode) >= 0.5,
  };
  // If two slots are up at once, the first in the order above wins.
  const active = (Object.keys(isShown) as PillName[]).find((name) => isShown[name]);
  const [sizes, setSizes] = useVynJsonState<Partial<Record<PillName, PillSize>>>('chrome:ToolCtx:pillDim', {});
  const measure = useCallback(
    (name: PillName, { nativeEvent: { layout } }: LayoutChangeEvent) => {
      // Empty layouts are skipped, so the last good size stays. An unchanged size returns the same
      // object, lest measuring and rendering chase each other.
      const w = Math.round(layout.width);
      const h = Math.round(layout.height);
      if (w <= 0 || h <= 0) return;
      setSizes((known) => (known[name]?.w === w && known[name]?.h === h ? known : { ...known, [name]: { w, h } }));
    },
    [setSizes],
  );

  const { width, height } = usePlivex().settled;
  // The keyboard's `:target` value is read here, while the bar's movement is bound to the plain
  // one.
  const keyboard = useVynValueState(`${useVynKeyboard()}:target`);
  const size = active && sizes[active];
  // Only the text pill counts as lifted.
  const lift = active === 'text' ? keyboard : 0;
  const besideRoom = usePhoneStackRows().live === 0;
  const vertical = isBarVertical({ window: { width, height }, pill: size, lift, besideRoom });
  return {
    measure,
    /** Of the pill that shows. */
    size: size ? turnedSize(size, vertical) : { w: 0, h: 0 },
    gapped: active !== undefined,
    isMeasured: !active || size !== undefined,
    vertical,
  };
}
