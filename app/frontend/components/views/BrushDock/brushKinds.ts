import type { BrushRow } from '#/lib/brushCatalog';

export const NUDGE_BRUSH = '__nudge__';
export type DockTab = 'width' | 'flexibility' | 'options';

export const isSliceBrush = (brush: BrushRow | undefined) => /slice/i.test(brush?.name ?? '');

/** The second of the dock's tabs depends on the brush; what the user chose waits for a brush that has it. */
export function tabFor(brush: BrushRow | undefined, chosen: DockTab): DockTab {
  const second = isSliceBrush(brush) ? 'options' : 'flexibility';
  return chosen === second && brush?.id !== NUDGE_BRUSH ? second : 'width';
}
