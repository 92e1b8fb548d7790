import { useRef } from 'react';
import type { ScrollView, View } from 'react-native';
import { measureFocusedInput, measureView } from './focusedInput';

/** What a page of fields keeps free above its content, and a little below the field. */
const MARGIN = 20;

/**
 * For the scroll view of a panel or dialog and the view around all that it holds. `gap`, dp, stays above the field where
 * there is room for both.
 */
export function useFieldInView(gap = 12) {
  const scroll = useRef<ScrollView>(null);
  const body = useRef<View>(null);
  /** The keyboard takes room from them, and may leave the field that it serves below. */
  const keepFieldInView = async () => {
    // Together: the content may be scrolling.
    const [field, content, room] = await Promise.all([
      measureFocusedInput(),
      measureView(body.current),
      measureView(scroll.current as unknown as View),
    ]);
    if (!field || !content) return;
    const above = room ? Math.min(gap, room.h - field.h - MARGIN) : gap;
    scroll.current?.scrollTo({ y: field.y - content.y - above });
  };
  return { scroll, body, keepFieldInView };
}
