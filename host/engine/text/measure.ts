/*
 * Measures a text source by laying it out and passing on only the width and height.
 */
import type { TextMeasurer } from '../model.ts';
import { layoutOf } from './layout.ts';

export function createTextMeasurer(): TextMeasurer {
  return {
    measure(source) {
      const { width, height } = layoutOf(source);
      return { width, height };
    },
  };
}
