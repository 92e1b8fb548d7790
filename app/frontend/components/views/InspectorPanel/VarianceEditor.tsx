/*
 * Edits one curve through a slider for the selected sample and a graph that selects it. Dragging
 * changes just the `working` copy, which the graph draws live; letting go hands the finished curve
 * to `onChange`. Curves from outside, such as after a reset, replace the copy, and `taken` tells
 * them apart from the editor's own curve coming back.
 */
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { Slider } from '#/components/ui/Slider';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { useVynJsonState, useVynState } from '#/native-package';
import { __LayoutView, StyleSheet, useStyled } from '#/styling';
import { CurveGraph } from './CurveGraph';
import { hasSamples, IDENTITY, SAMPLES } from './curves';

const CURVE_H = 120;

interface VarianceEditorProps {
  label: string;
  /** Nothing, or an empty list: the brush has no such curve. */
  points: readonly number[] | undefined;
  /**
   * Gets a full curve of `SAMPLES` values, even if the brush had none before.
   */
  onChange(curve: number[]): void;
}

/** Sets one sample of a curve at a time. */
export function VarianceEditor({ label, points, onChange }: VarianceEditorProps) {
  const styled = useStyled();
  // A brush without a curve is edited as if it had the identity, and gets a real curve with the
  // first commit.
  const isIdentity = !hasSamples(points);
  const given = isIdentity ? IDENTITY : points;
  const [working, setWorking] = useVynJsonState('views:VarianceEditor:working', given);
  const [selected, select] = useVynState('views:VarianceEditor:selectedIdx', 0);

  /** The curve that was taken over last: what the editor itself has written comes back and is no news. */
  const signature = isIdentity ? 'identity' : given.join();
  // A ref, because noting a curve must not cause a render. It starts with the first curve, so the
  // effect does nothing after mounting.
  const taken = useRef(signature);
  // Runs after every render, and the comparison keeps it from overwriting a drag: `points` do not
  // change while dragging, so the signature stays the same. After a reset it turns from "1,1,2,…"
  // into "identity", and the copy is replaced.
  useEffect(() => {
    if (signature === taken.current) return;
    taken.current = signature;
    setWorking(given);
  });

  // Builds a new array and fills gaps with 1, so a short curve comes out at full length.
  const changed = (value: number) =>
    Array.from({ length: SAMPLES }, (_, i) => (i === selected ? value : (working[i] ?? 1)));
  // The signature is noted before `onChange`, so when the same values return as `points` the
  // effect takes them for known.
  const commit = (value: number) => {
    const curve = changed(value);
    taken.current = curve.join();
    onChange(curve);
    setWorking(curve);
  };
  // Falls back to 1 where the curve is shorter than the selected index.
  const value = working[selected] ?? 1;
  return (
    <__LayoutView
      style={styled(styles.editor)}
      __childFn={({ layout: { width } }) =>
        width > 0 && (
          <>
            <View style={settingsStyles.sliderHead}>
              <Text style={styled(settingsStyles.rowLabel)}>{label}</Text>
              <Text style={styled([settingsStyles.sliderValue, isIdentity && styles.dim])}>
                {`#${selected + 1}/${SAMPLES} · ${value.toFixed(2)}${isIdentity ? ' · identity' : ''}`}
              </Text>
            </View>
            <Slider
              size="sm"
              min={0}
              max={2}
              step={0.01}
              value={[value]}
              length={0.75 * width}
              showDragBubble
              accessibilityLabel={label}
              onValueChangeLive={([live]) => setWorking(changed(live))}
              onValueCommit={([released]) => commit(released)}
            />
            <CurveGraph
              points={working}
              isIdentity={isIdentity}
              width={width}
              height={CURVE_H}
              selectedIndex={selected}
              onSelect={select}
            />
          </>
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  editor: ({ theme }) => ({ gap: theme.spacing.xs }),
  dim: { opacity: 0.5 },
});
