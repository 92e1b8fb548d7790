/** What the dock's middle row holds: a slider, or what the slice brush cuts. */
import { View } from 'react-native';
import { Checkbox } from '#/components/ui/Checkbox';
import { Slider } from '#/components/ui/Slider';
import { Text } from '#/components/ui/Text';
import type { BrushRow } from '#/lib/brushCatalog';
import { useEngine } from '#/native-package';
import { type SliceSetting, setSliceSetting, useSliceSetting } from '#/state/brushes/sliceSettings';
import { StyleSheet, useStyled } from '#/styling';
import { NUDGE_BRUSH, widthRange } from './dockRules';

/** The slider's track keeps this much free. */
const MARGINS = 26;
/**
 * The radius shown while there is no engine, or one without `getNudgeRadius`.
 */
const NUDGE_RADIUS = 120;

/**
 * `dockWidth` is the whole dock; each slider subtracts `MARGINS` itself, so a dock of 240 gets a
 * track of 214.
 */
interface SliderRowProps {
  dockWidth: number;
  onConfigChange(changed: { width?: number; smoothness?: number }): void;
}

/**
 * Keeps no value of its own: every render asks the engine. The range takes in the current value
 * too, so a width of 200 on a brush that ends at 100 stretches the slider to 200 instead of
 * falling outside it.
 */
export function WidthSlider({ brush, dockWidth, onConfigChange }: SliderRowProps & { brush: BrushRow | undefined }) {
  const { getEngine } = useEngine();
  const engine = getEngine();
  const isNudge = brush?.id === NUDGE_BRUSH;
  // The nudge brush shows its radius on the same slider; without an engine an ordinary brush shows
  // 0.
  const current = isNudge ? (engine?.getNudgeRadius?.() ?? NUDGE_RADIUS) : (engine?.getWidth() ?? 0);
  return (
    <Slider
      size="sm"
      {...widthRange(brush, current)}
      step={0.05}
      value={[current]}
      length={dockWidth - MARGINS}
      accessibilityLabel="Width"
      onValueCommit={([width]) => {
        // The nudge tool has a radius of its own and no width to remember.
        if (isNudge) return getEngine()?.setNudgeRadius?.(width);
        // The engine is fetched again here, since it may have been replaced since the render. It
        // gets the value before the owner hears of it.
        getEngine()?.setWidth(width);
        onConfigChange({ width });
      }}
    />
  );
}

/**
 * The user reads "Flexibility", but the engine and the callback call the value smoothness. It runs
 * up to 1.
 */
export function FlexibilitySlider({ dockWidth, onConfigChange }: SliderRowProps) {
  const { getEngine } = useEngine();
  return (
    <Slider
      size="sm"
      max={1}
      value={[getEngine()?.getSmoothness() ?? 0]}
      length={dockWidth - MARGINS}
      accessibilityLabel="Flexibility"
      onValueCommit={([smoothness]) => {
        getEngine()?.setSmoothness(smoothness);
        // The owner is told even if there was no engine to take the value.
        onConfigChange({ smoothness });
      }}
    />
  );
}

/**
 * These options bypass `onConfigChange`: they belong to the slice settings and not to a brush's
 * width or smoothness.
 */
export function SliceOptions() {
  return (
    <View style={styles.options}>
      <SliceOption label="Erasers" setting="includeEraserStrokes" />
      <SliceOption label="Active layer only" setting="limitToActiveLayer" />
      <SliceOption label="Locked items" setting="includeLockedItems" />
    </View>
  );
}

/**
 * The tick comes from the shared slice settings, and a change goes there along with the current
 * engine, so the row needs no state.
 */
function SliceOption({ label, setting }: { label: string; setting: SliceSetting }) {
  const styled = useStyled();
  const { getEngine } = useEngine();
  return (
    <View style={styled(styles.option)}>
      <Checkbox
        size="sm"
        checked={useSliceSetting(setting)}
        onCheckedChange={(value) => setSliceSetting(getEngine(), setting, value)}
        accessibilityLabel={label}
      />
      <Text numberOfLines={1} style={styled(styles.label)}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  options: { flex: 1, flexDirection: 'row', justifyContent: 'space-between' },
  // Option and label both shrink, so in a narrow dock the text is cut to one line rather than
  // pushing its neighbours out.
  option: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: theme.spacing.sm }),
  label: ({ theme, colors }) => ({ flexShrink: 1, fontSize: theme.fontSize.label, color: colors['muted-foreground'] }),
});
