/*
 * Lets the user set a colour by a swatch or a typed hex value, with an opacity slider if the
 * caller wants one. Both ways of choosing a colour meet in onPatch, which builds the patch, and
 * set from useApply takes it for the targets. The colour itself is not kept here: it comes in as
 * value, which also decides which swatch is marked.
 */
import { Pressable, View } from 'react-native';
import { InputGroup, InputGroupAddon } from '#/components/ui/InputGroup';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';
import { dashed, LAB_SWATCHES, normHex } from './labTexts';
import { rowStyles } from './rowStyles';
import { SliderRow } from './SliderRow';
import { StoredField } from './StoredField';
import { type PatchOf, useApply } from './useApply';

interface SwatchProps {
  color: string;
  label: string;
  selected: boolean;
  testID: string;
  onPress(): void;
}

/**
 * A swatch has no text, so the label is its only name for a screen reader. The choice is told
 * twice, by aria-pressed and by the border.
 */
export function Swatch({ color, label, selected, testID, onPress }: SwatchProps) {
  const styled = useStyled();
  return (
    <Pressable
      role="button"
      aria-pressed={selected}
      accessibilityLabel={label}
      testID={testID}
      onPress={onPress}
      style={styled([styles.swatch, { backgroundColor: color }, selected && styles.selected])}
    />
  );
}

/** Colours side by side in one strip. */
export function SwatchStrip({ children }: { children: React.ReactNode }) {
  return <View style={useStyled()(styles.strip)}>{children}</View>;
}

/**
 * The caller decides through onPatch which property the colour belongs to, so the same row can
 * serve different ones. Without opacity there is no slider.
 */
export interface ColorRowProps {
  label: string;
  value: string;
  swatches?: Readonly<Record<string, string>>;
  onPatch(color: string): PatchOf;
  opacity?: { value: number; range: readonly [number, number]; patch(value: number): PatchOf };
  targets: readonly number[];
}

/**
 * The hex field is keyed by the first target: when another piece comes first, a new field is
 * mounted and half-typed text is not carried over to it.
 */
export function ColorRow({ label, value, swatches = LAB_SWATCHES, onPatch, opacity, targets }: ColorRowProps) {
  const styled = useStyled();
  const { set } = useApply(targets);
  // Case is ignored, so '#FF8000' matches '#ff8000'. Otherwise the texts must be equal: '#fff'
  // does not match '#ffffff'.
  const isChosen = (color: string) => color.toLowerCase() === value.toLowerCase();
  return (
    <View style={styled(rowStyles.stack)}>
      <Text style={styled(rowStyles.heading)}>{label}</Text>
      <SwatchStrip>
        {Object.entries(swatches).map(([name, color]) => (
          <Swatch
            key={name}
            color={color}
            label={name}
            selected={isChosen(color)}
            testID={`lab-swatch-${dashed(name)}`}
            onPress={() => set(onPatch(color))}
          />
        ))}
      </SwatchStrip>
      <InputGroup size="sm" style={styles.hex}>
        <InputGroupAddon align="inline-start">
          <Text style={styled(rowStyles.sub)}>#</Text>
        </InputGroupAddon>
        <StoredField
          key={targets[0]}
          value={value.replace(/^#/, '')}
          autoCapitalize="none"
          accessibilityLabel={`${label}: hex value`}
          testID="lab-color-hex"
          onCommit={(text) => {
            // The field shows the value without its '#', which stands beside it as fixed text, so
            // the typed text has to be normalised before it is compared or sent.
            const color = normHex(text);
            // Text that gives no colour is dropped, and so is the colour that is already set, so
            // committing an unchanged field makes no edit.
            if (color && !isChosen(color)) set(onPatch(color));
          }}
        />
      </InputGroup>
      {opacity && (
        <SliderRow
          label="Opacity"
          value={opacity.value}
          min={opacity.range[0]}
          max={opacity.range[1]}
          step={0.01}
          unit="%"
          onPatch={opacity.patch}
          targets={targets}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  // The strip clips the square swatches to its rounded corners. They have no width of their own
  // and share the strip's through flex: 1, so more swatches mean narrower ones.
  strip: ({ theme, colors }) => ({
    flexDirection: 'row',
    height: 28,
    overflow: 'hidden',
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.sm,
  }),
  swatch: { flex: 1 },
  selected: ({ colors }) => ({ borderWidth: 2, borderColor: colors['active-foreground'] }),
  hex: { width: 132 },
});
