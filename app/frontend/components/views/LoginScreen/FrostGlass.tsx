/*
 * Covers a card with an optional shadow, frosted pane and running light, none of which takes
 * touches. The outer view measures itself, and that size goes to the shadow and the glow, which
 * reach beyond the card and need real pixels; the pane works in percentages and can draw before
 * the measurement. The light is moved by a hidden driver view that writes a shared value, to which
 * the strokes' dash offset and opacity are bound, so it runs without rendering React again.
 */
import { memo, useMemo, useState } from 'react';
import { type LayoutChangeEvent, View } from 'react-native';
import { ClipPath, Defs, G, LinearGradient, Path, Rect, Stop, Svg } from 'react-native-svg';
import { VynAnimatedView, VynBind, type VynBinding } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import {
  GLOW_STROKES,
  glowFrames,
  outlineLength,
  RIM_STOPS,
  rrPath,
  SHADOW_MARGIN,
  SHEEN_STOPS,
  shadowRects,
  TINT_STOPS,
} from './frostShapes';
import { loopConfig } from './loops';

interface FrostGlassProps {
  /** Of the card's corners. */
  radius?: number;
  /** Draws the shadow and the glass itself. */
  pane?: boolean;
  /** Strength of the white frost. */
  frost?: number;
  /**
   * Like `sheen` and `rim`, a factor on the opacity of that gradient's stops: 1 leaves them as
   * listed, 0 makes them invisible.
   */
  tint?: number;
  sheen?: number;
  rim?: number;
  /**
   * Strength of the shadow; at 0 no shadow rectangles are computed.
   */
  shadow?: number;
  /** Stem of the ids inside; cards with the same id glow together. */
  id?: string;
  /** Draws the light that runs around the card; it runs while `glowPlay` is on. */
  glow?: boolean;
  /**
   * Has no effect unless `glow` is on too.
   */
  glowPlay?: boolean;
  glowMs?: number;
  /**
   * The theme's primary colour if left out.
   */
  glowColor?: string;
}

interface Size {
  width: number;
  height: number;
}

/**
 * Room around the card for the light's strokes, which lie on its edge and would otherwise be cut
 * off by the drawing's bounds.
 */
const GLOW_MARGIN = 12;

/** Lies over a card and makes it look like frosted glass. */
export const FrostGlass = memo(
  ({
    radius = 8,
    pane = true,
    frost = 0.14,
    tint = 1,
    sheen = 1,
    rim = 1,
    shadow = 0,
    id = 'frost',
    glow = false,
    glowPlay = false,
    glowMs = 3200,
    glowColor,
  }: FrostGlassProps) => {
    const styled = useStyled();
    const [size, setSize] = useState<Size>({ width: 0, height: 0 });
    const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
      const [width, height] = [Math.round(layout.width), Math.round(layout.height)];
      // Returning the old object for an unchanged size lets React skip the render. A layout of
      // 300.2 after 300 rounds to the same width and changes nothing.
      setSize((last) => (last.width === width && last.height === height ? last : { width, height }));
    };
    return (
      <View style={styled(styles.fill)} pointerEvents="none" onLayout={measure}>
        {pane && <Shadow {...{ id, size, radius, shadow }} />}
        {pane && <Pane {...{ id, radius, frost, tint, sheen, rim }} />}
        <Glow {...{ id, size, radius, glow, glowMs, glowColor }} play={glow && glowPlay} />
      </View>
    );
  },
);

/**
 * Before the first layout both sides are 0, and a card folded to nothing counts as unknown as
 * well.
 */
const isKnown = ({ width, height }: Size) => width > 0 && height > 0;

/** The layer's own place around the card, once its size is known. */
const around = ({ width, height }: Size, margin: number) =>
  ({
    position: 'absolute',
    left: -margin,
    top: -margin,
    width: width + 2 * margin,
    height: height + 2 * margin,
  }) as const;

interface ShadowProps {
  id: string;
  size: Size;
  radius: number;
  shadow: number;
}

/**
 * Draws the shadow around the card but not under it, since the glass is see-through and would show
 * it.
 */
function Shadow({ id, size, radius, shadow }: ShadowProps) {
  const styled = useStyled();
  const known = isKnown(size);
  const { width, height } = size;
  // Depends on the plain numbers, not on the `size` object. The zero checks keep `shadowRects`
  // from being called before there is a size.
  const rects = useMemo(
    () => (shadow > 0 && width > 0 && height > 0 ? shadowRects(width, height, radius, shadow) : []),
    [width, height, radius, shadow],
  );
  const [right, bottom] = [width + 2 * SHADOW_MARGIN, height + 2 * SHADOW_MARGIN];
  // The clip joins the full drawing area and the card's rounded outline in one path. Under the
  // even-odd rule the part inside both is left out, which makes the card a hole. Without a size
  // the path encloses nothing, so nothing shows.
  const hole = known ? `M0 0H${right}V${bottom}H0Z${rrPath(width, height, radius)}` : 'M0 0Z';
  return (
    <Svg style={known ? around(size, SHADOW_MARGIN) : styled(styles.fill)} aria-hidden>
      <Defs>
        <ClipPath id={`${id}-hole`}>
          <Path d={hole} clipRule="evenodd" />
        </ClipPath>
      </Defs>
      <G clipPath={`url(#${id}-hole)`}>
        {rects.map((rect, i) => (
          <Rect key={i} {...rect} />
        ))}
      </G>
    </Svg>
  );
}

interface PaneProps {
  id: string;
  radius: number;
  frost: number;
  tint: number;
  sheen: number;
  rim: number;
}

/**
 * Stacks tint, white frost, sheen and rim in that order. The gradient ids start with `id`, and the
 * rectangles refer to them by the same names.
 */
function Pane({ id, radius, frost, tint, sheen, rim }: PaneProps) {
  const styled = useStyled();
  const card = { width: '100%', height: '100%', rx: radius };
  // `x2` sets the direction: with 0 a gradient runs straight down, with 1 from the top left corner
  // to the bottom right. Strengths above 1 are allowed because the product is capped: a stop of
  // 0.6 at strength 2 gives 1, not 1.2.
  const gradients = [
    { name: 'tint', stops: TINT_STOPS, strength: tint, x2: 0 },
    { name: 'sheen', stops: SHEEN_STOPS, strength: sheen, x2: 1 },
    { name: 'rim', stops: RIM_STOPS, strength: rim, x2: 1 },
  ];
  return (
    <Svg style={styled(styles.fill)} aria-hidden>
      <Defs>
        {gradients.map(({ name, stops, strength, x2 }) => (
          <LinearGradient key={name} id={`${id}-${name}`} x1={0} y1={0} x2={x2} y2={1}>
            {stops.map(([offset, color, opacity]) => (
              <Stop key={offset} offset={offset} stopColor={color} stopOpacity={Math.min(1, opacity * strength)} />
            ))}
          </LinearGradient>
        ))}
      </Defs>
      <Rect {...card} fill={`url(#${id}-tint)`} />
      {frost > 0 && <Rect {...card} fill="#fff" fillOpacity={frost} />}
      <Rect {...card} fill="none" stroke={`url(#${id}-sheen)`} strokeWidth={32.4} opacity={0.82} />
      <Rect {...card} fill="none" stroke={`url(#${id}-rim)`} strokeWidth={2} opacity={0.82} />
    </Svg>
  );
}

interface GlowProps {
  id: string;
  size: Size;
  radius: number;
  glow: boolean;
  play: boolean;
  glowMs: number;
  glowColor?: string;
}

/**
 * Binds each stroke to the shared value by its `testID`. The strokes start at opacity 0, so
 * without a running driver the light is not seen.
 */
function Glow({ id, size, radius, glow, play, glowMs, glowColor }: GlowProps) {
  const styled = useStyled();
  const { colors } = usePlivex();
  const slot = `${id}:glow`;
  // The dashes are shares of this outline: 0.2 lit and 0.3 dark repeat after half of it. An
  // outline of 1000 shows two lights of 200 with gaps of 300.
  const length = outlineLength(size.width, size.height, radius);
  // The frames depend on the outline's length, so a new card size needs new bindings. The targets
  // here must match the `testID` of the rectangles below.
  const bindings = useMemo(
    () =>
      GLOW_STROKES.flatMap(({ peak }, i): VynBinding[] => {
        const { offset, opacity } = glowFrames(length, peak);
        const line = { value: slot, target: `${id}-g${i}` };
        return [
          { ...line, prop: 'strokeDashoffset', frames: offset },
          { ...line, prop: 'opacity', frames: opacity },
        ];
      }),
    [length, slot, id],
  );
  // Keeps the same configuration object for the driver as long as the duration stays the same.
  const loop = useMemo(() => loopConfig(glowMs), [glowMs]);
  // The driver is mounted once the size is known and unmounted when play stops. The strokes are
  // drawn in reverse, which puts the first of `GLOW_STROKES` on top while each keeps its own
  // index.
  const known = isKnown(size);
  return (
    <>
      {play && known && <VynAnimatedView style={styled(styles.driver)} animConfig={loop} valueOut={slot} />}
      <VynBind bind={bindings} style={styled(styles.fill)} pointerEvents="none">
        {glow && (
          <Svg style={known ? around(size, GLOW_MARGIN) : styled(styles.fill)} aria-hidden>
            {GLOW_STROKES.map(({ width }, i) => (
              <Rect
                key={i}
                testID={`${id}-g${i}`}
                x={GLOW_MARGIN + 0.5}
                y={GLOW_MARGIN + 0.5}
                width={Math.max(0, size.width - 1)}
                height={Math.max(0, size.height - 1)}
                rx={radius}
                fill="none"
                stroke={glowColor ?? colors.primary}
                strokeWidth={width}
                strokeLinecap="round"
                strokeDasharray={`${0.2 * length} ${0.3 * length}`}
                strokeDashoffset={0}
                opacity={0}
              />
            )).reverse()}
          </Svg>
        )}
      </VynBind>
    </>
  );
}

/**
 * `driver` has no size: that view exists to run the loop, not to be seen.
 */
const styles = StyleSheet.create({
  fill: { position: 'absolute', left: 0, top: 0, right: 0, bottom: 0, width: '100%', height: '100%' },
  driver: { position: 'absolute', width: 0, height: 0 },
});
