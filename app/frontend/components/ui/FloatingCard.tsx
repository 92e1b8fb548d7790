/*
 * Shows a draggable card whose position and size state belong to the parent. Each render works out
 * a small and a big box, settles the small one clear of obstacles or in a corner, and derives the
 * big one's place from it. The gesture handler gets the result as its snap point; the end of a pan
 * goes through `drop` to `setPos`, and a tap flips `big`. `pos` always means the small card's top
 * left corner, even while the big card is shown.
 */
import { type ReactNode, useMemo } from 'react';
import { View } from 'react-native';
import { VynAnimatedView, type VynAnimConfig, VynGestureHandler } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { BLOCK_RADIUS } from './chromeMetrics';
import { Checkerboard } from './floatingCard/Checkerboard';
import {
  type Box,
  boundsOf,
  type Corner,
  clampInto,
  FLOAT_BORDER,
  FLOAT_MARGIN,
  FLOAT_PAD,
  floatBox,
  floatSize,
  framed,
  type Point,
  placeBig,
  type Size,
  settleClear,
  smallCardSize,
  snapToCorner,
} from './floatingCard/placement';
import { Show } from './Show';
import { Text } from './Text';

export { FLOAT_MARGIN };

export interface FloatingCardProps {
  /** Of the content; 4 : 3 while they are not known. */
  aspectW?: number;
  aspectH?: number;
  /** Where the small card rests; nothing until it has been dragged. */
  pos?: Point | null;
  /**
   * Gets the settled place of the small card, also when the big one was dropped.
   */
  setPos(pos: Point): void;
  big: boolean;
  setBig(big: boolean): void;
  /** The window area in which the card floats. */
  winW: number;
  winH: number;
  /** Place of the small card until it has been dragged; the bottom right corner without it. */
  defaultRest?(card: Size, winW: number, winH: number): Point;
  margin?: number;
  /** What the card must not cover. */
  obstacles?: readonly Box[];
  /** The card rests in corners only. */
  snapCorners?: boolean;
  /**
   * Read with `snapCorners` only.
   */
  excludeCorners?: readonly Corner[];
  /** The big card stays where it is. */
  bigFixed?: boolean;
  content?: ReactNode;
  /** Said over the big card with `showState`. */
  stateText?: string;
  /**
   * Without effect while the card is small.
   */
  showState?: boolean;
  /** The content is see-through. */
  checker?: boolean;
  testID?: string;
  accessibilityLabel?(big: boolean): string;
}

const nowhere: readonly never[] = [];

/** A card above everything else that can be dragged about; a tap makes it big or small. */
export function FloatingCard({
  aspectW,
  aspectH,
  pos,
  setPos,
  big,
  setBig,
  winW,
  winH,
  defaultRest,
  margin = FLOAT_MARGIN,
  obstacles = nowhere,
  snapCorners = false,
  excludeCorners = nowhere,
  bigFixed = false,
  content,
  stateText = '',
  showState = false,
  checker = false,
  testID,
  accessibilityLabel,
}: FloatingCardProps) {
  const styled = useStyled();
  const frame = floatSize(aspectW, aspectH, floatBox(true, winW, winH));
  const smallCard = smallCardSize(aspectW, aspectH);
  const bigCard = framed(frame);
  // Size of the box that takes the gestures; the drawing inside is laid out as `bigCard` in both
  // states.
  const card = big ? bigCard : smallCard;
  const area = boundsOf(winW, winH, margin);
  const settle = (wish: Point) =>
    snapCorners
      ? snapToCorner(wish, smallCard, area, obstacles, excludeCorners)
      : settleClear(wish, smallCard, area, obstacles);

  const corner = { x: area.x + area.w - smallCard.w, y: area.y + area.h - smallCard.h };
  // Settled anew in each render, so a changed window or obstacle moves the card without a call of
  // `setPos`. Null and undefined both fall through to the default place.
  const small = settle(pos ?? defaultRest?.(smallCard, winW, winH) ?? corner);
  const shown = big ? placeBig(small, smallCard, bigCard, area, obstacles, snapCorners) : small;

  const drop = (place: Point) => {
    if (!big) return setPos(settle(place));
    // Nothing is stored, so the snap point stays as it was.
    if (bigFixed) return;
    const { x, y } = clampInto(place, bigCard, area);
    // Stores the small card centred in the big one. Say 264 by 200 is dropped at 12, 236 and the
    // small card is 136 by 104: 12 + 64 and 236 + 48 give 76, 284, which is then settled.
    setPos(settle({ x: x + (bigCard.w - smallCard.w) / 2, y: y + (bigCard.h - smallCard.h) / 2 }));
  };

  // One factor for each axis, as the two cards may differ in proportion: 136 / 264 is 0.515, but
  // 104 / 200 is 0.52.
  const [scaleX, scaleY] = [smallCard.w / bigCard.w, smallCard.h / bigCard.h];
  // Scales about the top left corner, so that at progress 0 the big drawing just fills the small
  // gesture box. The config stays the same object until a factor changes.
  const growing = useMemo<VynAnimConfig>(
    () => ({
      durationMs: 240,
      easing: 'easeOut',
      props: [
        { p: 'scaleX', from: scaleX, to: 1 },
        { p: 'scaleY', from: scaleY, to: 1 },
      ],
      pivotX: 0,
      pivotY: 0,
    }),
    [scaleX, scaleY],
  );

  // The layer covers its parent, but `box-none` lets touches beside the card through to what lies
  // beneath.
  return (
    <View pointerEvents="box-none" style={styles.layer}>
      <VynGestureHandler
        accessible
        accessibilityRole="button"
        accessibilityLabel={accessibilityLabel?.(big)}
        testID={testID}
        draggable
        snapX={shown.x}
        snapY={shown.y}
        onTap={() => setBig(!big)}
        onPanEnd={drop}
        style={[styles.topLeft, { width: card.w, height: card.h }]}
      >
        <VynAnimatedView
          testID={testID && `${testID}-card`}
          animConfig={growing}
          animateMount={false}
          progress={big ? 1 : 0}
          style={styled([styles.topLeft, styles.card, { width: bigCard.w, height: bigCard.h }])}
        >
          <View style={styled([styles.frame, { width: frame.w, height: frame.h }])}>
            {checker && <Checkerboard />}
            {content}
          </View>
        </VynAnimatedView>
        <Show when={showState && big} style={styled(styles.state)}>
          <Text style={styled(styles.stateText)}>{stateText}</Text>
        </Show>
      </VynGestureHandler>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, zIndex: 10000 },
  topLeft: { position: 'absolute', left: 0, top: 0 },
  card: ({ theme, colors }) => ({
    padding: FLOAT_PAD,
    borderWidth: FLOAT_BORDER,
    borderColor: colors.edge,
    borderRadius: BLOCK_RADIUS,
    backgroundColor: colors.surface,
    boxShadow: theme.shadows.overlay,
  }),
  // Clips the content to the rounded corners.
  frame: ({ colors }) => ({
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 2,
    overflow: 'hidden',
    backgroundColor: colors.hover,
  }),
  state: ({ theme }) => ({
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    alignItems: 'center',
    justifyContent: 'center',
    padding: theme.spacing.sm,
  }),
  stateText: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'], textAlign: 'center' }),
});
