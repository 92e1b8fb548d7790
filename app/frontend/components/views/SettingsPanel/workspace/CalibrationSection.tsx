/*
 * Shows the screen's diagonal, its width and the CSS pixels per centimetre, all read-only. The
 * device is detected first; only then does a timer ask the engine for its calibration, until a
 * usable number comes. That number and the device's pixel sizes give the diagonal, and the
 * diagonal gives the width in centimetres. Until then the card shows a waiting text.
 */
import { useEffect } from 'react';
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { useEngine, useVynJsonState, useVynState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { type DetectedDevice, detectDevice, diagonalFromCalibration, widthCmFromDiagonal } from '../calibration';
import { SectionHeader, SliderRow } from '../controls/rows';
import { sectionStyles } from './sectionStyles';

const ASK_AGAIN_MS = 200;
/**
 * Where the slider stands while the diagonal is still 0. The card does not show this number as
 * detected.
 */
const USUAL_DIAGONAL = 14;
/**
 * One decimal: 6.04 reads as 6.0".
 */
const inches = (diagonal: number) => `${diagonal.toFixed(1)}"`;

/** How large the screen is, as the engine knows it. Nothing can be changed here. */
export function CalibrationSection() {
  const styled = useStyled();
  const { device, diagonal, cssPerCm } = useScreenSize();
  // Stays 0 until both device and diagonal are known. The card prints it only once the diagonal is
  // above 0.
  const width = device && diagonal > 0 ? widthCmFromDiagonal(device.nativeWidth, device.nativeHeight, diagonal) : 0;
  return (
    <View style={sectionStyles.wide}>
      <SectionHeader
        title="Screen size"
        description="Auto-detected from the OS via xdpi. The grid, ruler and artboard already read 1 cm = 1 cm physically — no calibration needed here."
      />
      <View pointerEvents="none" style={styles.readOnly}>
        <SliderRow
          label="Diagonal (read-only)"
          value={diagonal || USUAL_DIAGONAL}
          min={3}
          max={40}
          step={0.1}
          renderValue={inches}
          onChange={() => {}}
        />
      </View>
      <View style={styled(styles.card)}>
        {diagonal > 0 && cssPerCm > 0 ? (
          <>
            <Text style={styled(styles.found)}>
              <Text style={styled(styles.strong)}>Detected</Text>
              {`: 1 cm = ${cssPerCm.toFixed(2)} CSS px`}
            </Text>
            <Text style={styled(styles.note)}>
              {`Screen ≈ ${width.toFixed(1)} cm wide (${inches(diagonal)} diagonal)`}
            </Text>
          </>
        ) : (
          <Text style={styled(styles.note)}>Waiting for the engine's xdpi calibration to land…</Text>
        )}
      </View>
    </View>
  );
}

/** Asks the engine until it knows. */
function useScreenSize() {
  const { getEngine } = useEngine();
  const [device, setDevice] = useVynJsonState<DetectedDevice | null>('views:CalibrationSection:hint', null);
  const [diagonal, setDiagonal] = useVynState('views:CalibrationSection:nativeDiagonal', 0);
  const [cssPerCm, setCssPerCm] = useVynState('views:CalibrationSection:nativeCssPerCm', 0);

  // The detection may end after the section has gone; the flag then drops its result.
  useEffect(() => {
    let isMounted = true;
    void detectDevice().then((found) => isMounted && setDevice(found));
    return () => {
      isMounted = false;
    };
  }, [setDevice]);

  // Runs anew when the device arrives, since the diagonal cannot be worked out without its pixel
  // sizes.
  useEffect(() => {
    if (!device) return;
    const { nativeWidth, nativeHeight, dpr } = device;
    const ask = () => {
      const found = readCalibration(getEngine);
      // Anything up to 0.1, including the 0 of readCalibration, counts as no answer yet, and the
      // timer goes on.
      if (found <= 0.1) return;
      clearInterval(timer);
      setCssPerCm(found);
      // The native width over dpr is the width in CSS pixels, the unit of the calibration: 1080 /
      // 3 = 360. The native sides go in undivided.
      setDiagonal(diagonalFromCalibration(found, nativeWidth / dpr, nativeWidth, nativeHeight));
    };
    // The timer must exist before the first ask: a ready engine answers at once, and ask then
    // clears the timer. In the other order, reading the constant too early would throw.
    const timer = setInterval(ask, ASK_AGAIN_MS);
    ask();
    return () => clearInterval(timer);
  }, [device, getEngine, setCssPerCm, setDiagonal]);

  return { device, diagonal, cssPerCm };
}

/**
 * Gives 0 for each way of not knowing: no engine, no such call, an empty result or a throw. The
 * caller has one case to test for and can ask again.
 */
function readCalibration(getEngine: ReturnType<typeof useEngine>['getEngine']): number {
  try {
    return getEngine()?.getCmCalibration?.() ?? 0;
  } catch {
    // Not ready yet.
    return 0;
  }
}

const styles = StyleSheet.create({
  readOnly: { opacity: 0.45 },
  // A style that needs the theme is a function and goes through styled() where it is used;
  // readOnly is a plain object and is passed as it is.
  card: ({ theme, colors }) => ({
    gap: theme.spacing.xs,
    padding: theme.spacing.lg,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.sm,
  }),
  found: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.text }),
  strong: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontWeight: theme.fontWeight.semibold }),
  note: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 17, color: colors['text-muted'] }),
});
