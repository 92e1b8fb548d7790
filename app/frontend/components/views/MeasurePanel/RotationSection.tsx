/*
 * Lays out one section for an angle: a large knob ring cut by the top left corner, a text field,
 * and four chips for the quarter turns. A spin of the ring goes out through onSpin, while the
 * field and the chips share onCommit with a value in degrees. The section stores no angle: onSeed
 * gives the text for the readout and the field, and the caller binds later changes through the two
 * test IDs. The constants for the knob also set the margins around it, so size and place change
 * together.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { InputGroup, InputGroupAddon } from '#/components/ui/InputGroup';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';
import { LiveField } from './LiveField';
import { RotationKnobRing, type RotationKnobRingProps, rotationKnobBox } from './RotationKnobRing';

export interface RotationSectionProps extends Pick<RotationKnobRingProps, 'discTestID' | 'onSpin'> {
  title?: string;
  /** The slot with the angle, and its unit in degrees. */
  bus: string;
  busToDeg: number;
  /** Of the two texts that the caller binds to the angle. */
  bigTestID: string;
  fieldTestID: string;
  /** The current angle as text. */
  onSeed(): string;
  editing: boolean;
  onFocusField(): void;
  onBlurField(): void;
  /**
   * Gets degrees from the field and from the chips. Turning the ring does not come here but goes
   * to onSpin.
   */
  onCommit(degrees: number): void;
  disabled?: boolean;
  /** At the end of the field. */
  trailing?: ReactNode;
  /** No line below. */
  last?: boolean;
  /**
   * Side padding of the section. The knob's left margin subtracts it again, so the ring's place
   * does not depend on it: with 16, the padding of 16 and a margin of 44 - HALF - 16 put the box
   * at 44 - HALF.
   */
  sectionPad?: number;
}

/**
 * Spread into the ring and also read by HALF and OUTER. A size changed here moves the layout with
 * it; one changed at the ring alone would leave the margins wrong.
 */
const KNOB = { radius: 96, band: 24, scale: 1, needleDeg: 135 };
const HALF = rotationKnobBox(KNOB.radius, KNOB.band, KNOB.scale) / 2;
/**
 * From the centre to the outer edge of the band: 96 + 24 / 2 = 108.
 */
const OUTER = KNOB.radius + KNOB.band / 2;
/** From the section's top left corner: of the ring only the lower right shows. */
const CENTRE = 44;
/**
 * Used twice: as padding of the section and, subtracted, in the knob's top margin. The two cancel
 * out, which keeps the centre at 44 from the top edge.
 */
const PAD_V = 12;

/** An angle to turn, to type or to pick. */
export function RotationSection({
  title = 'Rotation',
  bus,
  busToDeg,
  bigTestID,
  fieldTestID,
  discTestID,
  onSeed,
  editing,
  onFocusField,
  onBlurField,
  onCommit,
  onSpin,
  disabled = false,
  trailing,
  last = false,
  sectionPad = 16,
}: RotationSectionProps) {
  const styled = useStyled();
  // A chip commits its own number unchanged, by the same path as a typed angle.
  const chip = (degrees: number) => (
    <RotationChip label={`${degrees}°`} disabled={disabled} onPress={() => onCommit(degrees)} />
  );
  // The knob's wrapper lets touches pass through to what lies under it and leaves them to its
  // children. When disabled it becomes 'none', which shuts out the children too.
  return (
    <View style={styled([styles.section, { paddingHorizontal: sectionPad }, !last && styles.line])}>
      <View
        style={styled([styles.knob, { marginLeft: CENTRE - HALF - sectionPad }, disabled && styles.off])}
        pointerEvents={disabled ? 'none' : 'box-none'}
      >
        <RotationKnobRing {...KNOB} {...{ bus, busToDeg, discTestID, onSpin }} enabled={!disabled}>
          <Text style={styled(settingsStyles.sectionTitle)} selectable={false}>
            {title}
          </Text>
          <View style={styles.readout}>
            <Text testID={bigTestID} selectable={false} style={styled(styles.big)}>
              {onSeed()}
            </Text>
            <Text selectable={false} style={styled(styles.unit)}>
              °
            </Text>
          </View>
        </RotationKnobRing>
      </View>
      <View style={styled(styles.side)}>
        <InputGroup size="sm" style={styles.field}>
          <LiveField
            {...{ editing, onFocusField, onBlurField, onCommit, disabled }}
            testID={fieldTestID}
            seed={onSeed}
          />
          <InputGroupAddon align="inline-end">
            <Text style={styled([styles.unit, styles.bold])}>°</Text>
            {trailing}
          </InputGroupAddon>
        </InputGroup>
        <View style={styled(styles.chips)}>
          {chip(0)}
          {chip(90)}
        </View>
        <View style={styled(styles.chips)}>
          {chip(180)}
          {chip(270)}
        </View>
      </View>
    </View>
  );
}

interface RotationChipProps {
  label: string;
  disabled?: boolean;
  onPress(): void;
}

/** A button that takes an equal share of its row. */
export function RotationChip({ label, disabled, onPress }: RotationChipProps) {
  // The dimming is the section's own style, added to whatever the button does for its disabled
  // state.
  const styled = useStyled();
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={disabled}
      onPress={onPress}
      style={styled([styles.chip, disabled && styles.off])}
    >
      <Text style={styled(styles.chipLabel)}>{label}</Text>
    </Button>
  );
}

const styles = StyleSheet.create({
  // The hidden overflow cuts off the part of the ring that the negative margins push past the top
  // left corner.
  section: ({ theme }) => ({
    flexDirection: 'row',
    gap: theme.spacing.lg,
    paddingVertical: PAD_V,
    overflow: 'hidden',
  }),
  // The right and bottom margins of the knob below, OUTER - HALF, make it take room just as far as
  // the band reaches. The side column thus starts at 44 + 108 = 152 from the left, plus the gap.
  line: ({ colors }) => ({ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.border }),
  knob: { marginTop: CENTRE - HALF - PAD_V, marginRight: OUTER - HALF, marginBottom: OUTER - HALF },
  off: { opacity: 0.45 },
  readout: { flexDirection: 'row', alignItems: 'flex-start' },
  // Digits of equal width keep the readout from shifting while the angle changes.
  big: ({ theme }) => ({
    fontSize: 22,
    lineHeight: 26,
    fontWeight: theme.fontWeight.bold,
    fontVariant: ['tabular-nums'],
  }),
  unit: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  bold: ({ theme }) => ({ fontWeight: theme.fontWeight.bold }),
  // Takes the width that the knob leaves. The zero minimum lets it shrink below the width of its
  // content.
  side: ({ theme }) => ({ flex: 1, minWidth: 0, gap: theme.spacing.md }),
  field: { alignSelf: 'flex-end', width: 132, maxWidth: '100%' },
  chips: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.md }),
  chip: { flex: 1, paddingHorizontal: 0 },
  chipLabel: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontWeight: theme.fontWeight.semibold }),
});
