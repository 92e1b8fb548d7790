/*
 * Draws the actions for the current selection. Most buttons call back to the owner through props,
 * but the count and the lab button read native slots themselves, so they follow the selection even
 * when the memoized pill isn't rendered again. The lab button also acts through panel slots
 * instead of a callback.
 */
import { __iconData as flipVIcon } from 'lucide-react-native/icons/carets-to-axis-dashed-horizontal';
import { __iconData as flipHIcon } from 'lucide-react-native/icons/carets-to-axis-dashed-vertical';
import { __iconData as copyIcon } from 'lucide-react-native/icons/copy';
import { __iconData as filterIcon } from 'lucide-react-native/icons/droplet';
import { __iconData as filterOnIcon } from 'lucide-react-native/icons/droplet-off';
import { __iconData as labIcon } from 'lucide-react-native/icons/flask-conical';
import { __iconData as cutIcon } from 'lucide-react-native/icons/scissors';
import { __iconData as deleteIcon } from 'lucide-react-native/icons/trash';
import { __iconData as clearIcon } from 'lucide-react-native/icons/x';
import { memo } from 'react';
import { BlockSep } from '#/components/ui/Block';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { readLabSelection } from '#/lib/labs/selected';
import { LABS_SELECTED } from '#/lib/labs/slots';
import { useVynDataState, useVynValueState, VynBind, type VynBinding } from '#/native-package';
import { IMAGE_FILTER } from '#/native-package/engineCodes';
import { TCX_SEL_COUNT } from '#/state/canvas/uiSlots';
import { LAB_PROPS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { StyleSheet, useStyled } from '#/styling';
import { Pill, TintedButton } from './Pill';
import { StackMenu, type StackMenuProps } from './StackMenu';

interface SelectActionsPillProps extends StackMenuProps {
  vertical: boolean;
  onDuplicate: () => void;
  onCut: () => void;
  onFlipH: () => void;
  onFlipV: () => void;
  onDelete: () => void;
  onClear: () => void;
  /** −1 = the selection has no picture. */
  imageFilter: number;
  /**
   * Called for both looks of the button, whether a filter is on or not; the owner decides what
   * follows.
   */
  onImageFilter: () => void;
}

/**
 * What isn't named here lands in `stack` and goes to `StackMenu`, so a new prop of the pill's own
 * has to be taken out by name. The filter button depends on `imageFilter`: at −1 it is absent, at
 * `IMAGE_FILTER.None` it shows the plain droplet in text colour, and at other values from 0 up the
 * crossed-out droplet in the active colour.
 */
export const SelectActionsPill = memo(
  ({
    vertical,
    onDuplicate,
    onCut,
    onFlipH,
    onFlipV,
    onDelete,
    onClear,
    imageFilter,
    onImageFilter,
    ...stack
  }: SelectActionsPillProps) => (
    <Pill vertical={vertical}>
      <CountChip vertical={vertical} />
      <BlockSep vertical={vertical} />
      <IconButton icon={copyIcon} accessibilityLabel="Duplicate" onPress={onDuplicate} />
      <IconButton icon={cutIcon} accessibilityLabel="Cut" onPress={onCut} />
      <LabPropertiesButton />
      <IconButton icon={flipHIcon} accessibilityLabel="Flip horizontal" onPress={onFlipH} />
      <IconButton icon={flipVIcon} accessibilityLabel="Flip vertical" onPress={onFlipV} />
      <StackMenu {...stack} />
      {imageFilter >= 0 && (
        <TintedButton
          icon={imageFilter === IMAGE_FILTER.None ? filterIcon : filterOnIcon}
          label="Image filter"
          color={imageFilter === IMAGE_FILTER.None ? 'text' : 'active-foreground'}
          onPress={onImageFilter}
        />
      )}
      <IconButton icon={deleteIcon} accessibilityLabel="Delete selection" tone="danger" onPress={onDelete} />
      <IconButton icon={clearIcon} accessibilityLabel="Clear selection" onPress={onClear} />
    </Pill>
  ),
);

/**
 * Writes the count into the text whose testID equals `target`; the two names must change together.
 * Defined outside the component, so each render passes the same array.
 */
const COUNT_BIND: VynBinding[] = [
  { value: TCX_SEL_COUNT, target: 'tcxSelCount', prop: 'text', min: 0, max: 1, decimals: 0 },
];

function CountChip({ vertical }: { vertical: boolean }) {
  const styled = useStyled();
  // The 0 in the text is only what stands there until the binding writes the count.
  return (
    <VynBind bind={COUNT_BIND} style={styled([styles.chip, vertical ? styles.chipInColumn : styles.chipInRow])}>
      <Text testID="tcxSelCount" style={styled(styles.count)}>
        0
      </Text>
    </VynBind>
  );
}

/** Only while nothing but apparatus is selected. */
function LabPropertiesButton() {
  // Both slots are read before the early return below, since hooks must run in the same order on
  // every render.
  const labs = readLabSelection(useVynDataState(LABS_SELECTED)).length;
  const selected = Math.round(useVynValueState(TCX_SEL_COUNT));
  // Equal counts mean that nothing else is selected: 2 labs of 2 selected show the button, 2 of 3
  // don't. The check for 0 keeps it away when the selection is empty and the counts agree too.
  if (labs === 0 || labs !== selected) return null;
  return (
    <TintedButton
      icon={labIcon}
      label="Lab properties"
      color="active-foreground"
      testID="tcxSelLab"
      onPress={() => setPanelSlots(LAB_PROPS_OPEN)}
    />
  );
}

const styles = StyleSheet.create({
  // The least width keeps the chip from getting narrower with a small count.
  chip: ({ theme, colors }) => ({
    minWidth: 26,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: theme.spacing.sm,
    borderRadius: theme.borderRadius.xs,
    backgroundColor: colors['active-bg'],
  }),
  // The margin lies along the pill's direction, here and in the column variant, to set the chip
  // off from its neighbours.
  chipInRow: ({ theme }) => ({ marginHorizontal: theme.spacing.md }),
  chipInColumn: ({ theme }) => ({ marginVertical: theme.spacing.md }),
  // Digits of equal width keep the number from shifting as it counts.
  count: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.semibold,
    fontVariant: ['tabular-nums'],
    color: colors['active-foreground'],
  }),
});
