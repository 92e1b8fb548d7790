/** For tests of texts with formulas. */
import { loadFormulas } from '../formulas/formulas.ts';
import { forgetLayouts, layoutOf, type TextLayout } from './layout.ts';
import type { TextSource } from './runs.ts';

/** As the canvas shows them in the end: on a busy machine formulas are late. */
export async function lastLayouts(sources: readonly TextSource[]): Promise<TextLayout[]> {
  await loadFormulas();
  sources.forEach(layoutOf);
  await loadFormulas();
  forgetLayouts();
  return sources.map(layoutOf);
}
