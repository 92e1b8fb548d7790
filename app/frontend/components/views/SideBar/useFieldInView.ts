import { useRef } from 'react';
import type { ScrollView, View } from 'react-native';
import { measureFocusedInput, measureView } from './focusedInput';

/** For the scroll view of a panel or dialog and the view around all that it holds. `gap`, dp, stays above the field. */
export function useFieldInView(gap = 12) {
  const scroll = useRef<ScrollView>(null);
  const body = useRef<View>(null);
  /** The keyboard takes room from them, and may leave the field that it serves below. */
  const keepFieldInView = async () => {
    // Together: the content may be scrolling.
    const [field, content] = await Promise.all([measureFocusedInput(), measureView(body.current)]);
    if (field && content) scroll.current?.scrollTo({ y: field.y - content.y - gap });
  };
  return { scroll, body, keepFieldInView };
}
