/** The rows of which the inspector's sections are made. */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Slider } from '#/components/ui/Slider';
import { Switch } from '#/components/ui/Switch';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { __LayoutView, StyleSheet, useStyled } from '#/styling';

/**
 * The least height of a row, not a fixed one: taller content still makes it grow.
 */
const ROW_H = 28;

export function Section({ title, children }: { title: string; children: ReactNode }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.section)}>
      <View style={styled(styles.head)}>
        <Text role="heading" aria-level={2} style={styled(styles.title)}>
          {title}
        </Text>
      </View>
      <View style={styled(styles.body)}>{children}</View>
    </View>
  );
}

export function Hint({ text }: { text: string }) {
  return <Text style={useStyled()(styles.hint)}>{text}</Text>;
}

interface RowProps {
  label: string;
  value: string;
  /** A sample of it. */
  color?: string;
}

/**
 * The label grows and the value may shrink, so a long value gives way first. It stays on one line
 * and is cut in the middle, which keeps both its beginning and its end readable.
 */
export function Row({ label, value, color }: RowProps) {
  const styled = useStyled();
  return (
    <View style={styled(styles.row)}>
      <Text style={styled(styles.label)}>{label}</Text>
      {color && <View style={styled([styles.swatch, { backgroundColor: color }])} />}
      <Text numberOfLines={1} ellipsizeMode="middle" style={styled(styles.value)}>
        {value}
      </Text>
    </View>
  );
}

interface SwitchRowProps {
  label: string;
  value: boolean;
  onChange(on: boolean): void;
}

/**
 * The switch shows the value it is given and keeps none here, so the caller must pass the new one
 * back after onChange. The label is given to the switch again because the text beside it is a
 * separate element.
 */
export function SwitchRow({ label, value, onChange }: SwitchRowProps) {
  const styled = useStyled();
  return (
    <View style={styled(styles.row)}>
      <Text style={styled(styles.label)}>{label}</Text>
      <Switch size="sm" value={value} onValueChange={onChange} accessibilityLabel={label} />
    </View>
  );
}

/**
 * Number.isFinite converts nothing: undefined, null, NaN, the infinities and a text such as '5'
 * all fail. A plain comparison with undefined would not catch NaN.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);
/**
 * Small values get a second decimal so that fine steps show: 0.256 reads "0.26", while 12 reads
 * "12.0". The sign does not matter, so -0.5 reads "-0.50".
 */
const formatted = (value: number) => value.toFixed(Math.abs(value) < 1 ? 2 : 1);

/**
 * ScaleRow uses the label and the unit for the text above the slider; min, max and step go on to
 * the slider as they are.
 */
interface Scale {
  label: string;
  min: number;
  max: number;
  step: number;
  unit?: string;
}

interface SliderRowProps extends Scale {
  value: number;
  onChange(value: number): void;
}

/**
 * Wraps the one value in a list for ScaleRow and unwraps it again on the way back. A value that is
 * no finite number is shown as 0, without a call to onChange.
 */
export function SliderRow({ value, onChange, ...scale }: SliderRowProps) {
  return <ScaleRow {...scale} values={[isNumber(value) ? value : 0]} onChange={([next]) => onChange(next)} />;
}

interface RangeRowProps extends Scale {
  lo: number | undefined;
  hi: number | undefined;
  onChange(lo: number, hi: number): void;
}

/**
 * An end that is missing stands at that end of the scale: with min 0, max 2 and only lo = 0.5, the
 * row shows 0.5 and 2. This is for display until the user commits; then both ends are passed on,
 * the filled-in one too.
 */
export function RangeRow({ lo, hi, onChange, ...scale }: RangeRowProps) {
  const values = [isNumber(lo) ? lo : scale.min, isNumber(hi) ? hi : scale.max];
  return <ScaleRow {...scale} values={values} onChange={([low, high]) => onChange(low, high)} />;
}

/**
 * The list has one entry from SliderRow and two from RangeRow, in the order low, high, and each of
 * them unpacks the answer in that same order.
 */
interface ScaleRowProps extends Scale {
  values: readonly number[];
  onChange(values: number[]): void;
}

/**
 * The slider's length is a number, 0.75 of the row's width, so nothing is drawn until the layout
 * has a width above 0. The unit is written once, after the last value: 0.5 and 2 with 'px' read
 * "0.50 → 2.0px". The caller's onChange hangs on the slider's commit alone.
 */
function ScaleRow({ label, values, unit = '', onChange, ...range }: ScaleRowProps) {
  const styled = useStyled();
  return (
    <__LayoutView
      __childFn={({ layout: { width } }) =>
        width > 0 && (
          <>
            <View style={settingsStyles.sliderHead}>
              <Text style={styled(styles.label)}>{label}</Text>
              <Text style={styled(settingsStyles.sliderValue)}>{values.map(formatted).join(' → ') + unit}</Text>
            </View>
            <Slider
              {...range}
              size="sm"
              value={values}
              length={0.75 * width}
              showDragBubble
              accessibilityLabel={label}
              onValueCommit={onChange}
            />
          </>
        )
      }
    />
  );
}

/**
 * Each entry is a function of the theme, so it has to go through styled before a view can use it.
 */
const styles = StyleSheet.create({
  // Without the hidden overflow the head's square background would stick out over the rounded
  // corners.
  section: ({ theme, colors }) => ({
    overflow: 'hidden',
    backgroundColor: colors.card,
    borderRadius: theme.borderRadius.md,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
  }),
  head: ({ theme, colors }) => ({
    paddingVertical: theme.spacing.md,
    paddingHorizontal: theme.spacing.lg,
    backgroundColor: colors['active-bg'],
  }),
  title: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.bold,
    letterSpacing: 1,
    textTransform: 'uppercase',
    color: colors['active-foreground'],
  }),
  body: ({ theme }) => ({ gap: theme.spacing.md, padding: theme.spacing.lg }),
  hint: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    fontStyle: 'italic',
    color: colors['text-muted'],
  }),
  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md, minHeight: ROW_H }),
  // Growing takes up the free width, which pushes the value or the switch to the right edge.
  label: ({ theme, colors }) => ({ flexGrow: 1, fontSize: theme.fontSize.sm, color: colors.text }),
  value: ({ theme, colors }) => ({
    flexShrink: 1,
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  swatch: ({ colors }) => ({
    width: 16,
    height: 16,
    borderRadius: 4,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
  }),
});
