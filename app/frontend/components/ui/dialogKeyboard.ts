/** How a dialog's box keeps above the keyboard. All lengths in dp. */
import type { VynBinding } from '#/native-package';

/** The box as it stands centred, with the keyboard away. */
export interface BoxGeometry {
  hostHeight: number;
  boxTop: number;
  boxHeight: number;
}

/** Between the keyboard and the box. */
const GAP = 8;
export const LEAST_BOX_HEIGHT = 160;

const isKnown = ({ hostHeight, boxHeight }: BoxGeometry) => hostHeight > 0 && boxHeight > 0;

/** From the box's lower edge to the host's. */
export const roomBelow = ({ hostHeight, boxTop, boxHeight }: BoxGeometry) => hostHeight - (boxTop + boxHeight);

/** How far the box must rise for a keyboard at rest. */
export function liftFor(keyboard: number, box: BoxGeometry): number {
  return isKnown(box) ? Math.max(0, Math.round(keyboard + GAP - roomBelow(box))) : 0;
}

/**
 * Lets the box follow a moving keyboard: it rises until its top meets `reserve`, then loses height. `lift` is how far
 * the layout has raised it already.
 */
export function followKeyboard(slot: string, box: BoxGeometry, lift: number, reserve: number): VynBinding[] {
  if (!isKnown(box)) return [];
  const begin = roomBelow(box) - GAP;
  const travel = Math.max(0, box.boxTop - reserve);
  const loss = Math.max(0, box.boxHeight - LEAST_BOX_HEIGHT);
  const self = { value: slot, target: 'self' };
  const raised = Math.min(lift, travel);
  const bindings: VynBinding[] = [];
  if (travel > 0) {
    bindings.push({
      ...self,
      prop: 'translateY',
      inMin: begin,
      inMax: begin + travel,
      from: raised,
      to: raised - travel,
    });
  }
  if (loss > 0) {
    bindings.push({
      ...self,
      prop: 'height',
      inMin: begin + travel,
      inMax: begin + travel + loss,
      from: box.boxHeight,
      to: LEAST_BOX_HEIGHT,
    });
  }
  return bindings;
}
