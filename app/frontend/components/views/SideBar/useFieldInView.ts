import { useRef } from 'react';
import type { ScrollView, View } from 'react-native';
import { measureFocusedInputRect, measureView } from './focusedInput';

/** Above a field that has been scrolled to, in dp. */
const FIELD_GAP = 12;

/** For a panel's scroll view and the view around all that it holds. */
export function useFieldInView() {
  const scroll = useRef<ScrollView>(null);
  const body = useRef<View>(null);
  /** The keyboard takes room from the panel, and may leave the field that it serves below. */
  const keepFieldInView = () =>
    measureFocusedInputRect(async (field) => {
      const content = await measureView(body.current);
      if (field && content) scroll.current?.scrollTo({ y: field.y - content.y - FIELD_GAP });
    });
  return { scroll, body, keepFieldInView };
}
