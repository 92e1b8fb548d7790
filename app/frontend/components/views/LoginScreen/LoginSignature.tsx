/*
 * Plays a handwritten word as one native animation: a single slot value runs from 0 to 1, and the
 * bindings turn slices of it into path shapes, dash offsets, positions and opacities. A hook works
 * out how many milliseconds are left and the component hands them to the timing element, which
 * drives the slot. The start time is kept at module level, so a remount resumes instead of
 * starting over. When the picture is done, or is skipped for reduced motion, the gate is opened so
 * that whatever waits on it can go on.
 */
import { Fragment, useLayoutEffect, useState } from 'react';
import { AccessibilityInfo, View } from 'react-native';
import { Circle, ClipPath, Defs, G, Mask, Path, Image as Picture, Svg } from 'react-native-svg';
import { openGate, whenGate } from '#/lib/startup/bootGates';
import { setVynValue, VynBind, type VynBinding, VynTiming } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { LOGIN_WORD } from './generated/loginWord';
import { SignatureTimeline } from './signatureTimeline';

/** Runs from 0 to 1 with the time; everything that moves follows it. */
const SLOT = 'login:signature';
const GATE = 'login:signature';
const MAX_WIDTH = 560;
/** From the last frame until the rest of the screen begins to move. */
const REST_MS = 150;
/**
 * In seconds, like the timeline's own times, since it is added to a pass's end before the division
 * by the total.
 */
const PAINT_FADE = 0.12;

const { spatter, pieces, dot, ring, ringD0, total, vb } = SignatureTimeline;
const viewBox = `${vb.x} ${vb.y} ${vb.w} ${vb.h}`;

/**
 * Turns a span in seconds into a slice of the slot: with a total of 4, the span 1 to 2 becomes
 * 0.25 to 0.5.
 */
const during = (start: number, end: number) => ({ value: SLOT, inMin: start / total, inMax: end / total });

/**
 * Targets are the test ids given to the elements below, so both sides must build them from the
 * same index. A piece without a region yields no binding, yet the later pieces keep their own
 * numbers, as the index is that of the whole list. The clipped and the full picture of a pass
 * cross-fade over the same slice.
 */
const bindings: readonly VynBinding[] = [
  ...spatter.passes.map(
    ({ frames, start, end }, i): VynBinding => ({
      ...during(start, end),
      target: `ss${i}`,
      prop: 'd',
      dFrames: frames,
    }),
  ),
  ...spatter.passes.flatMap(({ end }, i): VynBinding[] => [
    { ...during(end, end + PAINT_FADE), target: `ssClip${i}`, prop: 'opacity', from: 1, to: 0 },
    { ...during(end, end + PAINT_FADE), target: `ssFull${i}`, prop: 'opacity', from: 0, to: 1 },
  ]),
  ...pieces.flatMap(({ region, frames, start, end }, i): VynBinding[] =>
    region ? [{ ...during(start, end), target: `sw${i}`, prop: 'strokeDashoffset', frames }] : [],
  ),
  { value: SLOT, target: 'sigDot', prop: 'cx', frames: dot.cx },
  { value: SLOT, target: 'sigDot', prop: 'cy', frames: dot.cy },
  { value: SLOT, target: 'sigDot', prop: 'opacity', frames: dot.op },
  { ...during(ring.start, ring.end), target: 'sigRing', prop: 'd', dFrames: ring.dFrames },
  { ...during(ring.start, ring.end), target: 'sigRing', prop: 'opacity', frames: ring.opFrames },
];

/** When the present playing began; it outlives the component, so that a new one goes on with it. */
let signatureStartedAt: number | undefined;

/** The next one plays from the beginning. */
export function resetLoginSignature() {
  // Affects the next mount only; a mounted component read the start time once, in its effect.
  signatureStartedAt = undefined;
}

/** Milliseconds left to play; none before it plays and when the picture is finished. */
function usePlaying(): number | undefined {
  const [remaining, setRemaining] = useState<number>();
  // Before the first frame is drawn: the slot may still show the picture of last time.
  useLayoutEffect(() => {
    // Leaving the screen during one of the awaits must not start the playing, so this is checked
    // after each of them.
    let isMounted = true;
    let timer: ReturnType<typeof setTimeout>;
    // Setting the state mounts the timing element, while the timer opens the gate a little later:
    // 2.5 seconds left give 2500 ms of motion and the gate at 2650 ms.
    const play = (seconds: number) => {
      const ms = Math.round(seconds * 1000);
      setRemaining(ms);
      timer = setTimeout(openGate, ms + REST_MS, GATE);
    };
    // Puts the slot at its end with no timing element, so the finished picture shows at once and
    // nobody waits at the gate.
    const finish = () => {
      setVynValue(SLOT, 1);
      openGate(GATE);
    };
    const begin = () => {
      if (!isMounted) return;
      // Noted only once the playing really begins. Set any earlier, it would make a remount during
      // the wait for the splash skip the opening strokes.
      signatureStartedAt = Date.now();
      play(total);
    };
    const start = async () => {
      setVynValue(SLOT, 0);
      // Without an answer it plays at once.
      const reduced = await AccessibilityInfo.isReduceMotionEnabled().catch(() => undefined);
      if (!isMounted) return;
      // No start time is stored here, so a later mount asks for the setting again.
      if (reduced) return finish();
      // Strictly false: a failed query gives undefined, which skips the wait for the splash.
      if (reduced === false) await whenGate('splash');
      begin();
    };

    if (signatureStartedAt === undefined) void start();
    else {
      // If the total is 3 seconds and the playing began 1.2 seconds ago, 1.8 are left. The slot
      // isn't set back to 0 on this path, as that would replay the whole word in the shorter time.
      const left = total - (Date.now() - signatureStartedAt) / 1000;
      if (left > 0) play(left);
      else finish();
    }
    return () => {
      isMounted = false;
      // A remount sets a timer of its own for the time still left.
      clearTimeout(timer);
    };
  }, []);
  return remaining;
}

/** The maker's name writes itself over a band of paint. */
export function LoginSignature() {
  const styled = useStyled();
  const ink = usePlivex().colors.text;
  const remaining = usePlaying();
  return (
    <VynBind bind={bindings} style={styled(styles.root)} accessibilityLabel="brellowmarsh, handwritten">
      {remaining !== undefined && (
        <VynTiming value={SLOT} target={1} durationMs={remaining} easing="linear" animateMount />
      )}
      <View style={styled(styles.box)}>
        <Paint />
        <Word ink={ink} />
        <Svg style={styled(styles.layer)} viewBox={viewBox} preserveAspectRatio="xMinYMid meet" pointerEvents="none">
          <Path testID="sigRing" d={ringD0} fill="none" stroke={ink} strokeWidth={1.2} opacity={0} />
          <Circle testID="sigDot" cx={dot.cx[0]} cy={dot.cy[0]} r={3.2} fill={ink} opacity={0} />
        </Svg>
      </View>
    </VynBind>
  );
}

const percent = (part: number) => `${part * 100}%` as const;

/**
 * Places the paint in shares of the word's view box, measured from its corner: an x of 10 in a box
 * that starts at -10 and is 200 wide gives a left of 10%.
 */
const paintPlace = {
  position: 'absolute',
  left: percent((spatter.x - vb.x) / vb.w),
  top: percent((spatter.y - vb.y) / vb.h),
  width: percent(spatter.w / vb.w),
  height: percent(spatter.h / vb.h),
} as const;

/** Each pass shows within its growing band first, then as a whole. */
function Paint() {
  const { x, y, w, h, passes } = spatter;
  const box = { x, y, width: w, height: h, preserveAspectRatio: 'none' };
  // The first frame is the starting clip shape, which the binding then replaces. Once the clip has
  // grown, the unclipped copy takes over, so paint outside the last band shows too.
  return passes.map(({ uri, frames }, i) => (
    <Svg key={i} style={paintPlace} viewBox={`${x} ${y} ${w} ${h}`} preserveAspectRatio="none">
      <Defs>
        <ClipPath id={`sigSp${i}`}>
          <Path testID={`ss${i}`} d={frames[0]} />
        </ClipPath>
      </Defs>
      <G clipPath={`url(#sigSp${i})`} clipRule="nonzero">
        <Picture testID={`ssClip${i}`} href={uri} {...box} />
      </G>
      <Picture testID={`ssFull${i}`} href={uri} {...box} opacity={0} />
    </Svg>
  ));
}

/** The outline, seen only where the pen has been. */
function Word({ ink }: { ink: string }) {
  const styled = useStyled();
  // White strokes in the mask uncover the filled glyphs, and each stroke is clipped to its region
  // so that it can't uncover a neighbour it crosses. The dash is as long as the path and the gap
  // is 4 longer: for a length of 100, an offset of 102 puts the whole path in the gap and an
  // offset of 0 draws all of it.
  return (
    <Svg style={styled(styles.layer)} viewBox={viewBox} preserveAspectRatio="xMinYMid meet">
      <Defs>
        {pieces.map(
          ({ region }, i) =>
            region && (
              <ClipPath key={i} id={`sigR${i}`}>
                <Path d={region} clipRule="evenodd" />
              </ClipPath>
            ),
        )}
        <Mask id="sigMask" maskUnits="userSpaceOnUse" x={vb.x} y={vb.y} width={vb.w} height={vb.h}>
          {pieces.map(({ region, d, w, len, hidden }, i) => (
            <Fragment key={i}>
              {region && (
                <G clipPath={`url(#sigR${i})`}>
                  <Path
                    testID={`sw${i}`}
                    d={d}
                    fill="none"
                    stroke="#fff"
                    strokeWidth={w}
                    strokeLinecap="round"
                    strokeLinejoin="round"
                    strokeDasharray={`${len} ${len + 4}`}
                    strokeDashoffset={hidden}
                  />
                </G>
              )}
            </Fragment>
          ))}
        </Mask>
      </Defs>
      <Path d={LOGIN_WORD.glyphPath} fill={ink} fillRule="nonzero" mask="url(#sigMask)" />
    </Svg>
  );
}

/**
 * The box height follows from the widest layout: a view box of 400 by 100 gives 140.
 */
const styles = StyleSheet.create({
  root: { maxWidth: MAX_WIDTH, marginTop: 10 },
  box: { width: '100%', height: Math.round((MAX_WIDTH * vb.h) / vb.w) },
  layer: { position: 'absolute', left: 0, top: 0, width: '100%', height: '100%' },
});
