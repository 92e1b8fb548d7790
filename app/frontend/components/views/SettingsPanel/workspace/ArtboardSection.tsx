/*
 * Lets the user switch the artboard on and set its preset, size, orientation, border and dimming.
 * The switches, presets, orientation and dimming go through the settings store. The size fields
 * deal with the engine directly, in centimetres, by way of `readSizeCm` and `saveSizeCm`. What is
 * typed there stays apart from the settings until it is saved, and an `artboardChanged` event
 * fills the fields again from the engine.
 */
import { __iconData as checkIcon } from 'lucide-react-native/icons/check';
import { useCallback, useEffect } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { InputGroup, InputGroupAddon, InputGroupInput } from '#/components/ui/InputGroup';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { readNumber } from '#/lib/text/readNumber';
import { addEngineEventListener, useEngine, useVynState, useVynStringState } from '#/native-package';
import { ARTBOARD_PRESET } from '#/native-package/engineCodes';
import { StyleSheet, useStyled } from '#/styling';
import { OWN_SIZE } from '../constants';
import { Available, PresetGrid, SectionHeader, Segmented, SliderRow } from '../controls/rows';
import { SwitchRow } from '../controls/SwitchRow';
import { settingsStore, useSettings } from '../settingsStore';
import { readSizeCm, saveSizeCm } from './artboardSize';
import { percent } from './GridSection';
import { sectionStyles } from './sectionStyles';

/**
 * `value` is what ends up in `artboardPreset`; the sublabels are only text. The size of the square
 * is set in `choosePreset`, so the two have to be changed together.
 */
const ARTBOARD_PRESETS = [
  { value: ARTBOARD_PRESET.Endless, label: 'Infinite' },
  { value: ARTBOARD_PRESET.A4, label: 'A4', sublabel: '210×297mm' },
  { value: ARTBOARD_PRESET.FullHd, label: '1080p', sublabel: '1920×1080' },
  { value: OWN_SIZE, label: 'Square', sublabel: '1080×1080' },
];

const ARTBOARD_ORIENTATIONS = [
  { value: 'portrait', label: 'Portrait' },
  { value: 'landscape', label: 'Landscape' },
] as const;

function choosePreset(preset: number) {
  // Each setter notifies on its own. With the size first, whoever hears of the preset already
  // finds 1080 × 1080 in the store. The other presets leave the stored custom size alone.
  if (preset === OWN_SIZE) settingsStore.setArtboardCustomSize(1080, 1080);
  settingsStore.setArtboardPreset(preset);
}

/** A sheet of fixed size on the endless canvas. */
export function ArtboardSection() {
  // The engine is fetched at the press, not while rendering. Without one, or without
  // `recenterArtboardToViewport`, the press does nothing.
  const { getEngine } = useEngine();
  // Selected one by one, so that settings not shown here do not render the section again.
  const isOn = useSettings((settings) => settings.artboardEnabled);
  const preset = useSettings((settings) => settings.artboardPreset);
  const orientation = useSettings((settings) => settings.artboardOrientation);
  const isDimmed = useSettings((settings) => settings.artboardDimOutside);
  const dimming = useSettings((settings) => settings.artboardDimOpacity);
  return (
    <View style={sectionStyles.wide}>
      <SwitchRow
        of="artboardEnabled"
        label="Enable artboard"
        description="Show a fixed-size canvas region with optional border + dim outside"
      />
      <Available when={isOn}>
        <PresetGrid presets={ARTBOARD_PRESETS} selected={preset} onSelect={choosePreset} />
        <SizeRow />
        <SectionHeader title="Orientation" />
        <View style={styles.orientation}>
          <View style={styles.wide}>
            <Segmented
              options={ARTBOARD_ORIENTATIONS}
              value={orientation}
              onChange={settingsStore.setArtboardOrientation}
            />
          </View>
          <Button
            variant="outline"
            size="sm"
            disabled={!isOn}
            onPress={() => getEngine()?.recenterArtboardToViewport?.()}
          >
            <Text>Recenter</Text>
          </Button>
        </View>
        <SwitchRow of="artboardShowBorder" label="Show border" />
        <SwitchRow of="artboardDimOutside" label="Dim outside" />
        {isDimmed && (
          <SliderRow
            label="Dim opacity"
            value={dimming}
            min={0}
            max={1}
            step={0.05}
            renderValue={percent}
            onChange={settingsStore.setArtboardDimOpacity}
          />
        )}
      </Available>
    </View>
  );
}

/** Engines count in pixels: what comes back of a typed size may be off by a hair. */
const isOther = (text: string, cm: number) => text !== '' && !(Math.abs(readNumber(text) - cm) < 1e-4);
/**
 * 21 becomes "21.0". A size of 0 or less gives an empty text, which lets the placeholders fall
 * back to the sides of an A4 sheet.
 */
const inCm = (cm: number) => (cm > 0 ? cm.toFixed(1) : '');

/**
 * Holds two versions of the size: the engine's as numbers and the user's as text. Comparing them
 * decides whether there is something to save.
 */
function SizeRow() {
  const styled = useStyled();
  const { getEngine } = useEngine();
  // 0 until an engine has reported a size.
  const [width, setWidth] = useVynState('views:ArtboardSection:engineWidthCm', 0);
  const [height, setHeight] = useVynState('views:ArtboardSection:engineHeightCm', 0);
  const [typedWidth, typeWidth] = useVynStringState('views:ArtboardSection:pendingW', '');
  const [typedHeight, typeHeight] = useVynStringState('views:ArtboardSection:pendingH', '');

  // Has to keep its identity between renders, since the effect below depends on it. A new function
  // at each render would run the effect after every keystroke and put the engine's size over the
  // text being typed.
  const read = useCallback(() => {
    const size = readSizeCm(getEngine());
    // Without a size to read, the fields keep what they show.
    if (!size) return;
    setWidth(size.width);
    setHeight(size.height);
    // Replaces the typed text as well, so an artboard changed elsewhere discards input that was
    // not saved.
    typeWidth(inCm(size.width));
    typeHeight(inCm(size.height));
  }, [getEngine, setWidth, setHeight, typeWidth, typeHeight]);
  // The engine tells of every artboard that it shows, whoever has set it.
  useEffect(() => {
    // Events tell only of later changes, so the size at the start has to be fetched here.
    read();
    return addEngineEventListener((name) => name === 'artboardChanged' && read());
  }, [read]);

  // One differing field is enough: with 21 from the engine, "22" is a change and "21" is not. An
  // empty field does not count as one.
  const hasChanged = isOther(typedWidth, width) || isOther(typedHeight, height);
  // Sets nothing locally: the numbers and texts follow only when `read` runs again after the
  // engine's event.
  const save = () => saveSizeCm(getEngine(), readNumber(typedWidth), readNumber(typedHeight));
  return (
    <View style={styled(styles.size)}>
      <SizeField label="Width" value={typedWidth} placeholder={inCm(width) || '21.0'} onChangeText={typeWidth} />
      <Text style={styled(s.inputSeparator)}>×</Text>
      <SizeField label="Height" value={typedHeight} placeholder={inCm(height) || '29.7'} onChangeText={typeHeight} />
      <Button
        variant={hasChanged ? 'default' : 'outline'}
        size="icon-sm"
        accessibilityLabel="Save artboard size"
        disabled={!hasChanged}
        onPress={save}
      >
        <Icon as={checkIcon} size={16} />
      </Button>
    </View>
  );
}

interface SizeFieldProps {
  label: string;
  value: string;
  placeholder: string;
  onChangeText(text: string): void;
}

/**
 * `label` is both the caption and the accessible name. The remaining props go to the input as they
 * are, so one added to `SizeFieldProps` reaches it without a change here.
 */
function SizeField({ label, ...input }: SizeFieldProps) {
  const styled = useStyled();
  return (
    <View style={styled(s.inputField)}>
      <Text style={styled(s.inputLabel)}>{label}</Text>
      <InputGroup size="sm">
        <InputGroupInput {...input} accessibilityLabel={label} keyboardType="numeric" />
        <InputGroupAddon align="inline-end">
          <Text style={styled(s.inputLabel)}>cm</Text>
        </InputGroupAddon>
      </InputGroup>
    </View>
  );
}

const styles = StyleSheet.create({
  orientation: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  wide: { flex: 1 },
  // A function because the gap comes from the theme; it has to pass through `styled`, unlike the
  // plain styles above, which are used directly.
  size: ({ theme }) => ({ flexDirection: 'row', alignItems: 'flex-end', gap: theme.spacing.md }),
});
