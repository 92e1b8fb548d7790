/** Keeps the blocks of chrome over the canvas out of each other's way, around the corner where the puck stands. */
import { useEffect, useMemo, useRef } from 'react';
import type { View, ViewStyle } from 'react-native';
import { CHROME_GAP, CHROME_INSET, chromeBottomInset, SEG_H } from '#/components/ui/chromeMetrics';
import { getPortalHostRect } from '#/components/ui/portalHost';
import { getVynData, getVynValue, setVynData, setVynValue, useVynValueState } from '#/native-package';
import { useCollabStore } from '#/state/collab/collabStore';
import { usePlivex } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { PUCK_CORNER, PUCK_CORNER_CODE } from './uiSlots';

export const CHROME_BLOCKS = ['title', 'actions', 'actionsStack', 'tools', 'live', 'people'] as const;
export type ChromeBlock = (typeof CHROME_BLOCKS)[number];

/** dp from the origin of the overlay host. */
export interface ChromeRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

const rectSlot = (name: ChromeBlock) => `ui:chromeRect:${name}`;
/** Raised at each change of any rectangle. */
const TICK = 'ui:chromeRect:tick';

/** Rectangles move with animations and other blocks; these looks catch them at rest. */
const LOOKS_MS = [80, 350, 900];

export const BP = appStyleConfig.theme.screens;

export { PUCK_CORNER_CODE };
export type Corner = keyof typeof PUCK_CORNER_CODE;
const CORNERS: readonly Corner[] = ['tl', 'tr', 'bl', 'br'];

export const cornerFromCode = (code: number): Corner => CORNERS[Math.round(code)] ?? 'bl';
export const usePuckCorner = (): Corner => cornerFromCode(useVynValueState(PUCK_CORNER));

/** Where the puck stands until it is dragged: on a phone near the right thumb. */
export const puckStartCorner = (width: number, height: number): Corner => (Math.min(width, height) < 600 ? 'br' : 'bl');

/** What the room's row needs to show all of its controls. */
export const LIVE_ROW_W = 274;

const TAKEN_CORNERS: Readonly<Record<Corner, { title: Corner; actions: Corner; tools: Corner }>> = {
  tl: { title: 'bl', actions: 'tr', tools: 'br' },
  tr: { title: 'tl', actions: 'br', tools: 'bl' },
  br: { title: 'tl', actions: 'tr', tools: 'bl' },
  bl: { title: 'tl', actions: 'tr', tools: 'br' },
};
/** The corners that the other blocks take while the puck stands in this one. */
export const chromeCorners = (corner: Corner) => TAKEN_CORNERS[corner];

export function puckDiameterFor(width: number, height: number): number {
  const side = Math.min(width, height);
  if (side < BP.sm) return 204;
  if (side < BP.md) return 220;
  return side < BP.xl ? 244 : 278;
}

/** The side of the square that other chrome leaves to the puck. */
export const puckZoneFor = (width: number, height: number) => Math.round(puckDiameterFor(width, height) * 0.68);

export function publishChromeRect(name: ChromeBlock, { x, y, w, h }: ChromeRect) {
  const rounded = { x: Math.round(x), y: Math.round(y), w: Math.round(w), h: Math.round(h) };
  const text = w > 0 && h > 0 ? JSON.stringify(rounded) : '';
  if (text === getVynData(rectSlot(name))) return;
  setVynData(rectSlot(name), text);
  setVynValue(TICK, getVynValue(TICK) + 1);
}

export function readChromeRect(name: ChromeBlock): ChromeRect | null {
  try {
    const rect = JSON.parse(getVynData(rectSlot(name)) || 'null') as ChromeRect | null;
    return rect && rect.w > 0 && rect.h > 0 ? rect : null;
  } catch {
    // As good as not published.
    return null;
  }
}

export function useChromeRect(name: ChromeBlock): ChromeRect | null {
  const tick = useVynValueState(TICK);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the tick tells of new texts in the slots
  return useMemo(() => readChromeRect(name), [name, tick]);
}

/** All that are published, in the order of `CHROME_BLOCKS`. */
export function useChromeRects(): ChromeRect[] {
  const tick = useVynValueState(TICK);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the tick tells of new texts in the slots
  return useMemo(() => CHROME_BLOCKS.flatMap((name) => readChromeRect(name) ?? []), [tick]);
}

/** Publishes the place of the view that takes `ref` and `onLayout`. */
export function useChromeRectReporter(name: ChromeBlock) {
  const ref = useRef<View>(null);
  const { width, height } = usePlivex().settled;
  const corner = useVynValueState(PUCK_CORNER);
  const reporter = useMemo(() => {
    const measure = () =>
      ref.current?.measureInWindow((x, y, w, h) => {
        const host = getPortalHostRect();
        publishChromeRect(name, { x: x - (host?.x ?? 0), y: y - (host?.y ?? 0), w, h });
      });
    return { ref, onLayout: measure };
  }, [name]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may move the view without a layout of its own
  useEffect(() => {
    const looks = LOOKS_MS.map((ms) => setTimeout(reporter.onLayout, ms));
    return () => looks.forEach(clearTimeout);
  }, [reporter, width, height, corner]);
  return reporter;
}

interface StackRowOptions {
  /** 0 = nearest the edge of the window. */
  row: number;
  atBottom: boolean;
  window: { width: number; height: number };
  insetTop: number;
  insetBottom: number;
  /** Blocks that may stand in the row's way. */
  rects: readonly ChromeRect[];
}

/** A row across a narrow window that ends before the blocks on the right. */
export function placePhoneStackRow({ row, atBottom, window, insetTop, insetBottom, rects }: StackRowOptions) {
  const offset = CHROME_INSET + row * (SEG_H + CHROME_GAP);
  const top = atBottom ? window.height - insetBottom - offset - SEG_H : insetTop + offset;
  const inTheWay = rects.filter(({ x, y, w, h }) => x + w / 2 >= window.width / 2 && y < top + SEG_H && y + h > top);
  const rightInset = Math.max(CHROME_INSET, ...inTheWay.map(({ x }) => window.width - x + CHROME_GAP));
  const style: ViewStyle = {
    position: 'absolute',
    left: CHROME_INSET,
    right: rightInset,
    ...(atBottom ? { bottom: insetBottom + offset } : { top }),
    zIndex: 10,
  };
  return { style, width: Math.max(0, window.width - CHROME_INSET - rightInset), rightInset };
}

const STACKED_BESIDE = ['tools', 'actionsStack', 'actions'] as const;

export function usePhoneStackRow(row: number) {
  const { settled, insets } = usePlivex();
  const corner = usePuckCorner();
  const tick = useVynValueState(TICK);
  const { width, height } = settled;
  const insetTop = insets.top;
  const insetBottom = chromeBottomInset(insets);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the tick tells of new texts in the slots
  return useMemo(
    () =>
      placePhoneStackRow({
        row,
        atBottom: chromeCorners(corner).title === 'bl',
        window: { width, height },
        insetTop,
        insetBottom,
        rects: STACKED_BESIDE.flatMap((name) => readChromeRect(name) ?? []),
      }),
    [row, corner, width, height, insetTop, insetBottom, tick],
  );
}

/** Which row is whose: while rows stand at the bottom, the room's row is the one nearest the edge. */
export function usePhoneStackRows(): { title: number; live: number } {
  const inRoom = useCollabStore((room) => room.isInRoom);
  const atBottom = chromeCorners(usePuckCorner()).title === 'bl';
  return inRoom && atBottom ? { title: 1, live: 0 } : { title: 0, live: 1 };
}
