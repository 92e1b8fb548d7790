import { useCallback, useRef, useSyncExternalStore } from 'react';
import type { LayoutChangeEvent, ViewStyle } from 'react-native';
import { getVynValue, subscribeVynValue, useVynKeyboard, useVynState } from '#/native-package';
import { getSettledWindow } from '#/styling';
import { getPortalHostRect, type HostRect } from '../portalHost';

export type FloatingSide = 'bottom' | 'top' | 'center';
export type FloatingAlign = 'start' | 'center' | 'end';

export interface FloatingPlacement {
  /** Where the trigger is in the window; null until the first opening. */
  triggerPos: HostRect | null;
  side?: FloatingSide;
  /** Gap between trigger and panel. */
  sideOffset?: number;
  align?: FloatingAlign;
  /** Shifts the panel to the right. */
  alignOffset?: number;
  avoidCollisions?: boolean;
  /** Bands along the host's edges that the panel keeps clear of. */
  insets?: { top?: number; bottom?: number; left?: number; right?: number };
  minWidth?: number;
}

interface Size {
  width: number;
  height: number;
}

interface FloatingPlace {
  posStyle: ViewStyle;
  transformOrigin: string;
  maxHeight?: number;
}

/** A side with less room than this shows no usable part of a list. */
const LEAST_ROOM = 80;

/**
 * Places a panel beside its trigger, in the coordinates of `frame`. `size` is what the panel takes when nothing cuts
 * it, 0 before it is known; `maxHeight` is the room that it has on its side.
 */
export function placeFloating(placement: FloatingPlacement, size: Size, frame: HostRect): FloatingPlace {
  const { triggerPos, sideOffset = 0, alignOffset = 0, avoidCollisions = true, insets, minWidth } = placement;
  if (!triggerPos) return { posStyle: { minWidth: minWidth ?? 160 }, transformOrigin: 'top center' };
  const { top = 0, bottom = 0, left = 0, right = 0 } = insets ?? {};
  const x = triggerPos.x - frame.x;
  const y = triggerPos.y - frame.y;
  const least = minWidth ?? Math.max(triggerPos.width, 160);

  let { side = 'bottom', align = 'end' } = placement;
  const below = frame.height - bottom - (y + triggerPos.height);
  const above = y - top;
  if (avoidCollisions && size.height > 0) side = chooseSide(side, size.height, below, above);
  const rightward = frame.width - right - x;
  const leftward = x + triggerPos.width - left;
  // Neither alignment fits: the panel moves along until it stands within the frame.
  const crowded = avoidCollisions && size.width > Math.max(rightward, leftward);
  if (avoidCollisions && size.width > 0) align = chooseAlign(align, size.width, rightward, leftward);

  const between = frame.height - top - bottom - sideOffset;
  const room = Math.max(0, { bottom: below, top: above, center: between }[side] - sideOffset);
  const height = Math.min(size.height, room);
  const posStyle: ViewStyle = { minWidth: least, maxWidth: frame.width - left - right };
  if (side === 'bottom') posStyle.top = y + triggerPos.height + sideOffset;
  else if (side === 'top') posStyle.top = y - height - sideOffset;
  else {
    const centred = y + triggerPos.height / 2 - height / 2;
    posStyle.top = Math.max(top + sideOffset, Math.min(centred, frame.height - bottom - height - sideOffset));
  }

  if (align === 'end') {
    const aligned = frame.width - x - triggerPos.width - alignOffset;
    posStyle.right = avoidCollisions ? Math.max(right, aligned) : aligned;
    if (crowded) posStyle.right = Math.min(posStyle.right, frame.width - left - size.width);
  } else {
    const shift = align === 'center' ? triggerPos.width / 2 - least / 2 : 0;
    const width = crowded && align === 'start' ? size.width : least;
    const aligned = x + shift + alignOffset;
    const kept = avoidCollisions ? Math.min(aligned, frame.width - right - width) : aligned;
    posStyle.left = avoidCollisions || align === 'start' ? Math.max(left, kept) : kept;
  }
  return { posStyle, transformOrigin: originOf(side, align), maxHeight: size.height > 0 ? room : undefined };
}

function chooseSide(side: FloatingSide, height: number, below: number, above: number): FloatingSide {
  if (side === 'center') return side;
  const other = side === 'bottom' ? 'top' : 'bottom';
  const room = side === 'bottom' ? below : above;
  const otherRoom = side === 'bottom' ? above : below;
  if (room >= height) return side;
  return otherRoom >= height || (room < LEAST_ROOM && otherRoom > room) ? other : side;
}

function chooseAlign(align: FloatingAlign, width: number, rightward: number, leftward: number): FloatingAlign {
  if (align === 'start' && rightward < width && leftward >= width) return 'end';
  if (align === 'end' && leftward < width && rightward >= width) return 'start';
  return align;
}

/** The corner nearest the trigger, horizontal word first. */
function originOf(side: FloatingSide, align: FloatingAlign): string {
  const vertical = { bottom: 'top', top: 'bottom', center: 'center' }[side];
  const horizontal = { start: 'left', end: 'right', center: 'center' }[align];
  return vertical === 'center' && horizontal === 'center' ? 'center' : `${horizontal} ${vertical}`;
}

const unfollowed = () => () => {};

/** How much the keyboard takes, or is about to take, of the window's lower end. Panels never opened don't follow it. */
function useKeyboardCover(follow: boolean): number {
  const slot = `${useVynKeyboard()}:target`;
  const subscribe = useCallback((changed: () => void) => subscribeVynValue(slot, changed), [slot]);
  return useSyncExternalStore(follow ? subscribe : unfollowed, () => (follow ? getVynValue(slot) : 0));
}

/** The most that the keyboard has covered since the panel opened: while it leaves, the panel stands still. */
function useMostCovered(open: boolean, follow: boolean): number {
  const now = useKeyboardCover(follow);
  const held = useRef({ open: false, most: 0 });
  const isNew = open && !held.current.open;
  held.current = { open, most: isNew ? now : Math.max(held.current.most, now) };
  return held.current.most;
}

/** Follows the size of a panel and places it. The panel's outer view carries `onLayout`. */
export function useFloatingPosition(open: boolean, placement: FloatingPlacement) {
  const [height, setHeight] = useVynState('ui:floatPos:contentHeight', 0);
  const [width, setWidth] = useVynState('ui:floatPos:contentWidth', 0);
  const frame = getPortalHostRect() ?? { x: 0, y: 0, ...getSettledWindow() };
  const { insets } = placement;
  const covered = useMostCovered(open, placement.triggerPos !== null);
  const placed = placeFloating(
    { ...placement, insets: { ...insets, bottom: Math.max(insets?.bottom ?? 0, covered) } },
    { width, height },
    frame,
  );
  const { maxHeight = Number.POSITIVE_INFINITY } = placed;

  const onLayout = useCallback(
    ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
      // A panel that fills its room was cut to it: its full height is still the one known.
      const cut = layout.height > maxHeight - 1;
      setHeight((known) =>
        Math.abs(layout.height - known) > 0.5 && !(cut && known > layout.height) ? layout.height : known,
      );
      setWidth((known) => (Math.abs(layout.width - known) > 0.5 ? layout.width : known));
    },
    [maxHeight, setHeight, setWidth],
  );
  return { ...placed, measured: width > 0 && height > 0, onLayout };
}
