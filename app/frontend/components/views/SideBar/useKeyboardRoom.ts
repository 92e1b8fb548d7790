import { type RefObject, useEffect } from 'react';
import type { View } from 'react-native';
import { getVynValue, subscribeVynValue, useVynBoolState, useVynKeyboard, useVynState } from '#/native-package';
import { measureFocusedInputRect, measureView } from './focusedInput';
import { holdsCentre, liftAbove, willCover } from './sideBarGeometry';

/** What is known of the field that the keyboard has come up for. */
interface Field {
  bottom: number;
  isOurs: boolean;
}

/** A field that can't be measured may stand anywhere: it counts as ours, and as covered. */
function judgeField(panel: View | null): Promise<Field> {
  return new Promise((resolve) => {
    measureFocusedInputRect(async (field) => {
      if (!field) return resolve({ bottom: Number.POSITIVE_INFINITY, isOurs: true });
      const rect = await measureView(panel);
      const isOurs = !rect || rect.w <= 0 || rect.h <= 0 || holdsCentre(rect, field);
      resolve({ bottom: field.y + field.h, isOurs });
    });
  });
}

interface Watched {
  visible: boolean;
  hug: boolean;
  /** From the bar's lower edge to the window's, while the keyboard is away. */
  barBottom: number;
  windowHeight: number;
  panel: RefObject<View | null>;
}

/**
 * Makes room for the keyboard while it serves a field of this panel. While it moves, native bindings carry the panel;
 * once it rests, the layout is lifted to it.
 */
export function useKeyboardRoom({ visible, hug, barBottom, windowHeight, panel }: Watched) {
  const slot = useVynKeyboard();
  const [isYielding, setYielding] = useVynBoolState('chrome:SideBar:kbMode:', false);
  const [lift, setLift] = useVynState('chrome:SideBar:kbLift:', 0);

  useEffect(() => {
    const away = () => {
      setYielding(false);
      setLift(0);
    };
    if (!visible) return away();

    // Judged once for each time that the keyboard comes up.
    let field: Field | undefined;
    let question: object | undefined;
    let covers = false;
    const ask = () => {
      const asked = {};
      question = asked;
      void judgeField(panel.current).then((answer) => {
        if (question !== asked) return;
        field = answer;
        follow();
      });
    };

    const follow = () => {
      const height = getVynValue(slot);
      const target = getVynValue(`${slot}:target`);
      const settled = getVynValue(`${slot}:settled`);
      if (Math.max(height, target, settled) <= 0) {
        field = question = undefined;
        covers = false;
        return away();
      }
      if (!question) ask();
      if (!field?.isOurs) return;
      covers ||= hug || willCover(field.bottom, height, windowHeight);
      if (!covers) return;
      setYielding(true);
      if (target <= 0) setLift(0);
      else if (settled > 0) setLift(liftAbove(settled, barBottom));
    };
    const unfollow = [slot, `${slot}:target`, `${slot}:settled`].map((name) => subscribeVynValue(name, follow));
    follow();
    return () => {
      question = undefined;
      for (const remove of unfollow) remove();
    };
  }, [visible, hug, barBottom, windowHeight, panel, slot, setYielding, setLift]);

  return { slot, isYielding, lift };
}
