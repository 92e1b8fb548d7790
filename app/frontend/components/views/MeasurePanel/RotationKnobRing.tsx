/*
 * Draws a ring-shaped dial and turns finger movement along it into degrees. The band and the
 * needle stand still; a binding turns only the disc between them, straight from a slot. A drag
 * adds up small steps in `held`, and `turnTo` sends the sum to `onSpin` or, without that, to the
 * canvas view. The dial doesn't turn itself: whoever takes the degrees has to bring them to the
 * slot.
 */
import { memo, type ReactNode, useMemo, useRef } from 'react';
import { Keyboard, View } from 'react-native';
import { Circle, Path, Svg, Text as SvgText } from 'react-native-svg';
import { adjustable } from '#/components/ui/adjustable';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';
import {
  getVynValue,
  useEngine,
  VynBind,
  type VynBinding,
  VynGestureHandler,
  type VynTrackPhase,
} from '#/native-package';
import { RAD_TO_DEG, VIEW_ROTATION } from '#/native-package/viewSlots';
import { getSettledWindow, StyleSheet, useStyled } from '#/styling';
import { commitRotationDeg, readView } from './viewCommits';

/** Lengths in dp. */
interface KnobSize {
  /** Of the middle of the ring. */
  radius: number;
  /** Width of the ring. */
  band: number;
  /** Of ticks and figures. */
  scale: number;
}

export interface RotationKnobRingProps extends KnobSize {
  /** Where the needle stands, clockwise from the top. */
  needleDeg?: number;
  enabled?: boolean;
  /** The slot whose angle the dial shows. */
  bus?: string;
  /**
   * Degrees for one unit of the slot: `RAD_TO_DEG` for radians, 1 for a slot that holds degrees.
   */
  busToDeg?: number;
  /**
   * The binding finds the disc by this, so two dials shown together need different ones.
   */
  discTestID?: string;
  /** Gets the turns in place of the canvas view. They go on beyond a full circle. */
  onSpin?(degrees: number, phase: VynTrackPhase): void;
  children?: ReactNode;
}

/**
 * Room outside the ring for the needle. With a band of 24 and a scale of 1 it is 30.8, and a
 * radius of 96 then gives a box of 2 * (96 + 12 + 30.8) = 277.6.
 */
export const knobNeedlePad = (band: number, scale: number) => 0.95 * band + 8 * scale;
/** The side of the square that the knob takes. */
export const rotationKnobBox = (radius: number, band: number, scale: number) =>
  2 * (radius + band / 2 + knobNeedlePad(band, scale));

/**
 * Whole degrees from 0 to 359: -90 gives 270. Rounding comes first, so that 359.6 gives 0 and not
 * 360.
 */
const wholeTurn = (degrees: number) => ((Math.round(degrees) % 360) + 360) % 360;

/** A dial that turns under a fixed needle. */
export function RotationKnobRing({
  radius,
  band,
  scale,
  needleDeg = 0,
  enabled = true,
  bus = VIEW_ROTATION,
  busToDeg = RAD_TO_DEG,
  discTestID = 'ccKnobDisc',
  onSpin,
  children,
}: RotationKnobRingProps) {
  const { ref } = useEngine();
  const side = rotationKnobBox(radius, band, scale);
  const centre = side / 2;
  // The finger's last angle and the degrees reached so far. A ref, as it changes with every move
  // and nothing drawn here depends on it.
  const held = useRef({ finger: 0, degrees: 0 });

  // The starting angle comes from where the turns will go: the slot if `onSpin` takes them, else
  // the engine's view. A NaN counts as 0.
  const readDegrees = () => {
    const shown = onSpin ? getVynValue(bus) * busToDeg : readView(ref.current).rotation * RAD_TO_DEG;
    return wholeTurn(shown || 0);
  };
  // The canvas gets every phase alike; only `onSpin` can tell a move from the end.
  const turnTo = (degrees: number, phase: VynTrackPhase) => {
    const { width, height } = getSettledWindow();
    if (onSpin) onSpin(degrees, phase);
    else commitRotationDeg(ref.current, width, height, degrees);
  };
  // For changes without a drag, one degree a step. `onSpin` still gets a begin and an end, just as
  // from a finger.
  const adjust = (steps: number) => {
    const degrees = readDegrees();
    onSpin?.(degrees, 'begin');
    // A ring has no ends to go to.
    turnTo(degrees + (Number.isFinite(steps) ? steps : 0), 'end');
  };
  // `value` is the part of the full circle at which the finger is. Touching the ring turns
  // nothing: the first event only notes where finger and dial are, and later ones count by their
  // difference.
  const onTrackValue = (value: number, phase: VynTrackPhase) => {
    const finger = value * 360;
    if (phase === 'begin') {
      held.current = { finger, degrees: readDegrees() };
      return onSpin?.(held.current.degrees, phase);
    }
    // Measured from the last event, not from the start of the drag, which is what lets turns go
    // beyond a circle. From 350 to 10 the way is -340 and the step 20; from 10 to 350 they are 340
    // and -20. A move of more than half a turn between two events would be taken for the shorter
    // way round.
    const way = finger - held.current.finger;
    // Across the top of the ring the finger's angle starts again.
    const step = way > 180 ? way - 360 : way < -180 ? way + 360 : way;
    // Not wrapped, so a drag of a full turn and 20 degrees from 0 ends at 380.
    const degrees = held.current.degrees + step;
    held.current = { finger, degrees };
    turnTo(degrees, phase);
    if (phase === 'end') Keyboard.dismiss();
  };

  // A slot value of 0 turns the disc to `needleDeg`, which puts its zero under the needle, and
  // each unit adds `busToDeg`: a quarter turn in radians adds 90 degrees.
  const bind = useMemo<VynBinding[]>(
    () => [{ value: bus, target: discTestID, prop: 'rotate', from: needleDeg, to: busToDeg + needleDeg }],
    [bus, discTestID, needleDeg, busToDeg],
  );

  return (
    <VynGestureHandler
      enabled={enabled}
      track="angular"
      trackArc={{ cx: centre, cy: centre, r: radius, start: 0, end: 360, tol: band / 2 + 6, fudge: 0 }}
      value={0}
      onTrackValue={onTrackValue}
      role="slider"
      aria-label="Rotation"
      {...adjustable(adjust, !enabled)}
      style={{ width: side, height: side }}
    >
      <VynBind bind={bind} pointerEvents="none" style={StyleSheet.absoluteFill}>
        <Band radius={radius} band={band} scale={scale} />
        <View testID={discTestID} collapsable={false} style={StyleSheet.absoluteFill}>
          <Dial radius={radius} band={band} scale={scale} />
        </View>
        <Needle radius={radius} band={band} scale={scale} degrees={needleDeg} />
      </VynBind>
      <View pointerEvents="box-none" style={styles.middle}>
        {children}
      </View>
    </VynGestureHandler>
  );
}

/** Two soft shadows as rings: how far down, how much beyond the band, how dark each. */
const SHADOW = [
  ...[13.5, 10.5, 7, 3.5].map((beyond) => ({ down: 1, beyond, opacity: 0.1 / 4 })),
  ...[4.5, 3, 1.5].map((beyond) => ({ down: 2.2, beyond, opacity: 0.2 / 3 })),
];

/**
 * The shadows come first, so the band covers their inner part. A stroke grows to both sides, hence
 * twice `beyond`: a band of 24 with 3.5 beyond is drawn 31 wide. `beyond` is the key as well, so
 * its values in `SHADOW` must differ.
 */
const Band = memo(({ radius, band, scale }: KnobSize) => {
  const styled = useStyled();
  const side = rotationKnobBox(radius, band, scale);
  const ring = { cx: side / 2, cy: side / 2, fill: 'none' };
  const line = { stroke: styled.prop(({ colors }) => colors.border), strokeWidth: StyleSheet.hairlineWidth };
  return (
    <Svg width={side} height={side} style={styles.drawing}>
      {SHADOW.map(({ down, beyond, opacity }) => (
        <Circle
          key={beyond}
          {...ring}
          cy={side / 2 + down}
          r={radius}
          stroke="#000000"
          strokeOpacity={opacity}
          strokeWidth={band + 2 * beyond}
        />
      ))}
      <Circle {...ring} r={radius} stroke={styled.prop(({ colors }) => colors.muted)} strokeWidth={band} />
      <Circle {...ring} {...line} r={radius - band / 2} />
      <Circle {...ring} {...line} r={radius + band / 2} />
    </Svg>
  );
});

/** The path of a tick at each of these degrees, from the ring's outer edge inwards. */
function ticks(degrees: readonly number[], middle: number, outer: number, length: number): string {
  // All ticks go into one path, so a whole set is a single element. With the middle at 138.8, an
  // outer radius of 108 and a length of 9, the tick at 90 degrees runs from x 237.80 to 246.80 at
  // y 138.80.
  return degrees
    .map((degree) => {
      // Dividing by `RAD_TO_DEG` gives radians. Sine for x and a negated cosine for y make 0 the
      // top and count clockwise, as y grows downwards.
      const x = Math.sin(degree / RAD_TO_DEG);
      const y = -Math.cos(degree / RAD_TO_DEG);
      const at = (r: number) => `${(middle + r * x).toFixed(2)} ${(middle + r * y).toFixed(2)}`;
      return `M${at(outer - length)}L${at(outer)}`;
    })
    .join('');
}

/**
 * From 0 to 355, since 360 would draw the top tick twice. Of the 72, the 12 at multiples of 30 are
 * major.
 */
const EVERY_5 = Array.from({ length: 72 }, (_, i) => i * 5);
const MAJOR = EVERY_5.filter((degree) => degree % 30 === 0);
const MINOR = EVERY_5.filter((degree) => degree % 30 !== 0);

/**
 * The only figure is the 0. It stands just inside the ring and turns along, so it shows where the
 * top has gone.
 */
const Dial = memo(({ radius, band, scale }: KnobSize) => {
  const styled = useStyled();
  const side = rotationKnobBox(radius, band, scale);
  const outer = radius + band / 2;
  return (
    <Svg width={side} height={side}>
      <Path
        d={ticks(MINOR, side / 2, outer, 5 * scale)}
        stroke={styled.prop(({ colors }) => colors.divider)}
        strokeWidth={0.5}
      />
      <Path
        d={ticks(MAJOR, side / 2, outer, 9 * scale)}
        stroke={styled.prop(({ colors }) => colors['text-muted'])}
        strokeWidth={0.9}
      />
      <SvgText
        x={side / 2}
        y={side / 2 - radius + band / 2 + 11 * scale}
        textAnchor="middle"
        fontFamily={UI_FONT_FAMILY}
        fontWeight="700"
        fontSize={6 * scale + 1}
        fill={styled.prop(({ colors }) => colors['muted-foreground'])}
      >
        {0}
      </SvgText>
    </Svg>
  );
});

/**
 * A triangle outside the ring that points inwards. For a radius of 96, a band of 24 and a scale of
 * 1, the ring's edge is at y 30.8, the tip at 32.8, just over the band, and the base at 19.6. The
 * stroke in the same colour rounds the corners. It is drawn at the top, then rotated about the
 * middle.
 */
const Needle = memo(({ radius, band, scale, degrees }: KnobSize & { degrees: number }) => {
  const styled = useStyled();
  const side = rotationKnobBox(radius, band, scale);
  const color = styled.prop(({ colors }) => colors['active-foreground']);
  const middle = side / 2;
  const tip = middle - radius - band / 2 + 2 * scale;
  const base = tip - 0.55 * band;
  const half = 0.24 * band;
  return (
    <Svg width={side} height={side} style={styles.drawing}>
      <Path
        d={`M${middle} ${tip}L${middle - half} ${base}L${middle + half} ${base}Z`}
        transform={`rotate(${degrees} ${middle} ${middle})`}
        fill={color}
        stroke={color}
        strokeWidth={3 * scale}
        strokeLinejoin="round"
      />
    </Svg>
  );
});

/**
 * `drawing` takes the band and the needle out of the layout, so that they lie over each other and
 * the disc.
 */
const styles = StyleSheet.create({
  drawing: { position: 'absolute' },
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
