/** What the dock offers for the current brush. */
import type { BrushRow } from '#/lib/brushCatalog';

export const NUDGE_BRUSH = '__nudge__';
export type DockTab = 'width' | 'flexibility' | 'options';

export const isSliceBrush = (brush: BrushRow | undefined) => /slice/i.test(brush?.name ?? '');

/** The second of the dock's tabs depends on the brush; what the user chose waits for a brush that has it. */
export function tabFor(brush: BrushRow | undefined, chosen: DockTab): DockTab {
  const second = isSliceBrush(brush) ? 'options' : 'flexibility';
  return chosen === second && brush?.id !== NUDGE_BRUSH ? second : 'width';
}

/** Of the width slider: all that the brush is made for, and what it is set to. */
export function widthRange(brush: BrushRow | undefined, current: number) {
  const min = Math.max(0.05, brush?.minWidth ?? 0.3);
  return { min, max: Math.max(min + 0.1, brush?.maxWidth ?? 100, current, ...(brush?.widthBookmarks ?? [])) };
}
