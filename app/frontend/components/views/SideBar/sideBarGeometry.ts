/** Where a side panel stands, and how it gives way to the keyboard. All lengths in dp. */
import { CHROME_GAP, CHROME_INSET, chromeBottomInset, SEG_H } from '#/components/ui/chromeMetrics';
import type { VynBinding } from '#/native-package';
import type { Insets } from '#/styling';

const LEAST_WIDTH = 240;
const LEAST_HEIGHT = 160;
/** Of a panel that is as tall as its content. */
const LEAST_HUG_HEIGHT = 120;
const SHORT_WINDOW = 600;
/** Keyboards are at least this part of the window: what lies above it stays free. */
const LEAST_KEYBOARD = 0.35;

export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The bar's place in the window. `height` is what it can have while the keyboard is away. */
export interface BarFrame {
  width: number;
  top: number;
  bottom: number;
  height: number;
}

export const isShortWindow = (height: number) => height > 0 && height < SHORT_WINDOW;

export const barWidth = (wanted: number, windowWidth: number) =>
  Math.min(wanted, Math.max(LEAST_WIDTH, windowWidth - 2 * CHROME_INSET));

/** Between the rows of chrome at the top and bottom, or, retracted, over them. */
export function barFrame(
  wantedWidth: number,
  window: { width: number; height: number },
  insets: Insets,
  isRetracted: boolean,
): BarFrame {
  const clearance = CHROME_INSET + (isRetracted ? 0 : SEG_H + CHROME_GAP);
  const top = insets.top + clearance;
  const bottom = chromeBottomInset(insets) + clearance;
  return {
    width: barWidth(wantedWidth, window.width),
    top,
    bottom,
    height: Math.max(LEAST_HEIGHT, Math.round(window.height - top - bottom)),
  };
}

/** The greatest height of a hugging panel while the layout is lifted above the keyboard. */
export const hugLimit = (frame: BarFrame, lift: number) => Math.max(LEAST_HUG_HEIGHT, frame.height - lift);

/** How far a keyboard at rest pushes the bar's bottom up. */
export const liftAbove = (keyboard: number, barBottom: number) =>
  Math.max(0, Math.round(keyboard + CHROME_GAP - barBottom));

/** Whether a keyboard on its way up will hide a field that ends at `fieldBottom`. */
export const willCover = (fieldBottom: number, keyboard: number, windowHeight: number) =>
  fieldBottom + CHROME_GAP > windowHeight - Math.max(keyboard, LEAST_KEYBOARD * windowHeight);

export function holdsCentre(panel: Rect, field: Rect): boolean {
  const x = field.x + field.w / 2 - panel.x;
  const y = field.y + field.h / 2 - panel.y;
  return x >= 0 && x <= panel.w && y >= 0 && y <= panel.h;
}

/** The border is drawn by a view of its own, which has to end where the panel is cut off. */
export const EDGE = 'sideBarEdge';

export interface KeyboardBindings {
  /** Of the bound view itself and its edge. */
  panel: VynBinding[];
  /** Of content that stays at the panel's visible bottom. */
  bottom: VynBinding[];
}

const cut = (slot: string, inMin: number, from: number, to: number): VynBinding[] =>
  ['self', EDGE].map((target) => ({
    value: slot,
    target,
    prop: 'height',
    inMin,
    inMax: inMin + from - to,
    from,
    to,
  }));

const rise = (slot: string, inMin: number, way: number, lift: number): VynBinding => ({
  value: slot,
  target: 'self',
  prop: 'translateY',
  inMin,
  inMax: inMin + way,
  from: lift,
  to: lift - way,
});

/** A bar as tall as the window allows loses height. `height` is its own without a keyboard. */
export function followFull(slot: string, frame: BarFrame, height: number, lift: number): KeyboardBindings {
  const loss = Math.max(0, height - LEAST_HEIGHT);
  const begin = frame.bottom - CHROME_GAP;
  if (loss === 0) return { panel: [], bottom: [] };
  return { panel: cut(slot, begin, height, height - loss), bottom: [rise(slot, begin, loss, lift)] };
}

/** A hugging panel first rises into the free room above it, then loses height. */
export function followHug(slot: string, frame: BarFrame, contentHeight: number, lift: number): KeyboardBindings {
  const height = Math.min(contentHeight, frame.height);
  const room = Math.max(0, frame.height - contentHeight);
  const loss = Math.max(0, height - LEAST_HUG_HEIGHT);
  const begin = frame.bottom - CHROME_GAP;
  const cutAlready = lift > 0 ? height - Math.max(LEAST_HUG_HEIGHT, Math.min(height, frame.height - lift)) : 0;
  return {
    panel: [
      ...(room > 0 ? [rise(slot, begin, room, Math.min(lift, room))] : []),
      ...(loss > 0 ? cut(slot, begin + room, height, height - loss) : []),
    ],
    bottom: loss > 0 ? [rise(slot, begin + room, loss, cutAlready)] : [],
  };
}
