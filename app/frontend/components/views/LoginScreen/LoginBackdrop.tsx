/*
 * Paints what lies behind the sign-in screen: line shapes and a guide in a square at the top
 * right, and a portrait in the lower corner. The geometry is computed from the window's size and
 * memoised, while one flag, `moves`, decides whether anything drifts. When it is false the shapes
 * are still drawn, but the views that drive their values are not mounted.
 */
import { memo, useEffect, useMemo, useState } from 'react';
import { Image, View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { useGate } from '#/lib/startup/bootGates';
import { getPowerSaveMode } from '#/lib/systemActions';
import { VynAnimatedView, VynBind } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { buildGuide } from './buildGuide';
import { portrait } from './images';
import { buildShapes, type DriftingShape } from './loginShapes';
import { MeasuringGuide } from './MeasuringGuide';
import { useMotionState } from './motion';

interface LoginBackdropProps {
  /** The screen stands in one column, with a larger, fainter portrait. */
  phone?: boolean;
  /**
   * Makes the portrait fully transparent but leaves it mounted.
   */
  hidePortrait?: boolean;
}

/** Drifting shapes, a measuring guide and a portrait behind the sign-in screen. */
export const LoginBackdrop = memo(({ phone = false, hidePortrait = false }: LoginBackdropProps) => {
  const styled = useStyled();
  const { width, height, insets } = usePlivex();
  const moves = useBackdropMoves();
  // The longer side makes a square that covers the window either way up. 412 × 915 and 915 × 412
  // both give 915, so turning the phone does not rebuild the shapes.
  const side = Math.ceil(Math.max(width, height));
  const shorter = Math.min(width, height);
  // Taken out as a number so that the guide's memo compares the inset itself and not the object
  // around it.
  const topInset = insets.top;
  const shapes = useMemo(() => buildShapes(side), [side]);
  const guide = useMemo(() => buildGuide(side, shorter, topInset, shorter < 600), [side, shorter, topInset]);
  return (
    <View style={styled(styles.page)} pointerEvents="none" aria-hidden>
      <View style={styled([styles.square, { width: side, height: side }])}>
        {shapes.map((shape) => (
          <Drifting key={shape.id} shape={shape} moves={moves} />
        ))}
        <MeasuringGuide guide={guide} side={side} moves={moves} />
      </View>
      <Portrait phone={phone} hidden={hidePortrait} />
    </View>
  );
});

/** Once the name has been written, unless the phone wants less motion or saves power. */
function useBackdropMoves(): boolean {
  const motion = useMotionState();
  const isWritten = useGate('login:signature');
  // Until the phone has answered, it counts as not saving power.
  const [savesPower, setSavesPower] = useState(false);
  // Asked once per mount, so a later change of the setting is not noticed. The flag drops an
  // answer that comes after unmounting, and an answer other than `true` leaves the motion on.
  useEffect(() => {
    let isMounted = true;
    void getPowerSaveMode().then((saves) => isMounted && setSavesPower(saves === true));
    return () => {
      isMounted = false;
    };
  }, []);
  return motion === 'play' && isWritten && !savesPower;
}

/**
 * The two drivers come and go with `moves`, while the bound drawing stays. The view box has its
 * origin in the middle, so the path's coordinates run around 0.
 */
const Drifting = memo(({ shape, moves }: { shape: DriftingShape; moves: boolean }) => {
  const styled = useStyled();
  const { colors } = usePlivex();
  const { id, S, d, width, color, opacity, binds, morphSlot, driftSlot, morphLoop, driftLoop } = shape;
  return (
    <>
      {moves && (
        <>
          <VynAnimatedView style={styled(styles.driver)} animConfig={morphLoop} valueOut={morphSlot} />
          <VynAnimatedView style={styled(styles.driver)} animConfig={driftLoop} valueOut={driftSlot} />
        </>
      )}
      <VynBind bind={binds} style={styled([styles.box, { width: S, height: S }])}>
        <Svg width={S} height={S} viewBox={`${-S / 2} ${-S / 2} ${S} ${S}`}>
          <Path
            testID={id}
            d={d}
            fill="none"
            stroke={color ?? colors.text}
            strokeWidth={width}
            strokeLinejoin="round"
            strokeLinecap="round"
            opacity={opacity}
          />
        </Svg>
      </VynBind>
    </>
  );
});

/** In the page's lower right corner, which it overhangs a little. */
function portraitPlace({ width, height }: { width: number; height: number }, phone: boolean) {
  // The height follows from the already rounded width, which keeps the 1600 × 896 shape. A phone
  // window of 412 × 915 gives 255 × 143, reaching 12 beyond the right edge and 9 below the bottom.
  const w = Math.round(width * (phone ? 0.62 : 0.44));
  return {
    right: -Math.round(width * 0.03),
    bottom: -Math.round(height * 0.01),
    width: w,
    height: Math.round((w * 896) / 1600),
  };
}

/**
 * `hidden` wins over `phone`. The picture is tinted with the text colour, so it follows the theme.
 */
function Portrait({ phone, hidden }: { phone: boolean; hidden: boolean }) {
  const window = usePlivex();
  return (
    <Image
      testID="login-portrait"
      source={portrait}
      resizeMode="contain"
      tintColor={window.colors.text}
      style={{ position: 'absolute', ...portraitPlace(window, phone), opacity: hidden ? 0 : phone ? 0.4 : 0.92 }}
    />
  );
}

/**
 * The page cuts off what the square and the portrait let hang over its edges.
 */
const styles = StyleSheet.create({
  page: { position: 'absolute', left: 0, top: 0, right: 0, bottom: 0, overflow: 'hidden' },
  square: { position: 'absolute', top: 0, right: 0 },
  box: { position: 'absolute', left: 0, top: 0 },
  driver: { position: 'absolute', width: 0, height: 0 },
});
