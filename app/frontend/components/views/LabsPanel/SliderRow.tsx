/*
 * Draws one labelled number as a slider, with a figure beside it that becomes a text field when
 * pressed. During a drag the position travels as a fraction on a shared bus to which the figure is
 * bound, so the figure need not wait for a render. Live steps leave through apply.live, the
 * release through apply.commit, and typed text through apply.set after parsing and clamping. The
 * drag flag ties this together: it freezes the rendered number, stops the stored value from being
 * written to the bus and switches the binding on, until the commit has resolved.
 */
import { useLayoutEffect, useMemo, useRef } from 'react';
import { Pressable, View } from 'react-native';
import { InputGroup, InputGroupAddon } from '#/components/ui/InputGroup';
import { Slider } from '#/components/ui/Slider';
import { Text } from '#/components/ui/Text';
import { LABS_PAD } from '#/components/views/SideBar/panelParts';
import { barWidth } from '#/components/views/SideBar/sideBarGeometry';
import { setVynValue, useVynBoolState, useVynValue, VynBind, type VynBinding } from '#/native-package';
import { SIDEBAR_W } from '#/state/sidebarDock';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { dashed, isPercent, numberText, typedNumber } from './labTexts';
import { rowStyles } from './rowStyles';
import { StoredField } from './StoredField';
import { type PatchOf, useApply } from './useApply';

export interface SliderRowProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step: number;
  /** "%" shows a fraction as a percentage. */
  unit?: string;
  onPatch(value: number): PatchOf;
  targets: readonly number[];
}

/** A number to drag or to type. While it is dragged, thumb and figure move without the panel. */
export function SliderRow({ label, value, min, max, step, unit, onPatch, targets }: SliderRowProps) {
  const styled = useStyled();
  const apply = useApply(targets);
  const bus = useVynValue();
  const [isTyping, setTyping] = useVynBoolState('chrome:LabProps:numEditing', false);
  const [isDragged, setDragged] = useVynBoolState('chrome:LabProps:dragged', false);
  /** What it was when the drag began: nothing may move the thumb under the finger. */
  const held = useRef(value);
  // Follows the stored value outside a drag. During one it keeps the number from before, so
  // renders caused by the live patches hand the Slider an unchanged value.
  if (!isDragged) held.current = value;
  // Takes off the panel's padding on both sides, and 16 for the 8 that styles.slider adds at
  // either end.
  const width = barWidth(SIDEBAR_W, usePlivex().settled.width) - 2 * LABS_PAD - 16;

  // With min 20 and max 70, a value of 45 gives 25 / 50 = 0.5. Equal ends would divide by zero,
  // hence the 1.
  const fractionOf = (number: number) => (number - min) / (max - min || 1);
  const fraction = fractionOf(value);
  // Carries changes from elsewhere, such as a typed number, to the thumb. It also runs when the
  // drag flag falls, which puts the thumb on what was stored.
  useLayoutEffect(() => {
    if (!isDragged) setVynValue(bus, fraction);
  }, [bus, fraction, isDragged]);

  const id = `lab-num-${dashed(label)}`;
  const scale = { min, max, step, unit };
  const percent = isPercent(scale);
  const bind = useMemo<VynBinding[]>(() => {
    if (!isDragged) return [];
    const factor = percent ? 100 : 1;
    const decimals = percent || step >= 1 ? 0 : 2;
    // The range turns the bus fraction back into shown units: a percentage from 0 to 1 runs from 0
    // to 100 without decimals, and a plain step of 0.1 gets two.
    return [{ value: bus, target: id, prop: 'text', min: min * factor, max: max * factor, decimals }];
  }, [isDragged, bus, id, min, max, step, percent]);

  const type = (text: string) => {
    const typed = typedNumber(text, scale);
    // The comparison comes after clamping: 150 typed into a row that ends at 100 and already
    // stands there writes nothing.
    if (typed === null || typed === value) return;
    apply.set(onPatch(typed));
  };

  return (
    <View>
      <View style={styled(rowStyles.row)}>
        <Text style={styled(rowStyles.label)}>{label}</Text>
        <InputGroup size="sm" style={styles.box}>
          {isTyping ? (
            <StoredField
              key={targets[0]}
              autoFocus
              selectTextOnFocus
              value={numberText(value, scale)}
              keyboardType="numeric"
              accessibilityLabel={label}
              testID={`${id}-input`}
              onCommit={type}
              onDone={() => setTyping(false)}
            />
          ) : (
            <Pressable role="button" testID={`${id}-tap`} onPress={() => setTyping(true)} style={styles.tap}>
              {/* A figure that was driven must not outlast the drag. */}
              <VynBind key={isDragged ? 'driven' : 'still'} bind={bind}>
                <Text testID={id} selectable={false} style={styled(styles.number)}>
                  {numberText(held.current, scale)}
                </Text>
              </VynBind>
            </Pressable>
          )}
          {unit && (
            <InputGroupAddon align="inline-end">
              <Text style={styled(styles.unit)}>{unit}</Text>
            </InputGroupAddon>
          )}
        </InputGroup>
      </View>
      <View style={styles.slider}>
        <Slider
          size="sm"
          accessibilityLabel={label}
          value={[held.current]}
          min={min}
          max={max}
          step={step}
          length={width}
          valueBusName={bus}
          onValueChangeLive={([next]) => {
            // Raised ahead of the patch: if the new value were rendered with the flag still down,
            // held would take it over in mid-drag.
            setDragged(true);
            apply.live(onPatch(next));
          }}
          onValueCommit={([next]) => void apply.commit(onPatch(next)).then(() => setDragged(false))}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: 96 },
  tap: { flex: 1, alignSelf: 'stretch', justifyContent: 'center' },
  number: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontVariant: ['tabular-nums'] }),
  unit: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  slider: { alignItems: 'center', paddingHorizontal: 8 },
});
