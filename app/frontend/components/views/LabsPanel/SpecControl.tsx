/*
 * Turns the appearance specs that an apparatus declares into rows of controls. SpecControl chooses
 * a row by the kind of spec, reads the current value from the shown item and passes it down with
 * the target ids. A change becomes a patch for a single key and goes through useApply to the
 * targets; the rows keep no state of their own and show the new value when the item comes back
 * changed. One item supplies what is shown while the writes go to the targets, so with several of
 * them the rows may not show what each one holds.
 */
import { Pressable, View } from 'react-native';
import { Checkbox } from '#/components/ui/Checkbox';
import { InputGroup } from '#/components/ui/InputGroup';
import { Select, SelectContent, SelectItem, SelectTrigger } from '#/components/ui/Select';
import { Switch } from '#/components/ui/Switch';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { ActionButton, OptionTabs } from '#/components/views/SideBar/panelParts';
import type { Appearance, AppearanceSpec, Choice } from '#/lib/labs/apparatusTypes';
import type { LabItem } from '#/lib/labs/registry';
import { type LabStateStyle, labsSettings } from '#/lib/labs/runtime';
import { setLabStateStyle } from '#/lib/labs/settings';
import { useEngine } from '#/native-package';
import { useStyled } from '#/styling';
import { ColorRow, Swatch, SwatchStrip } from './ColorRow';
import { LAB_SWATCHES, prettyLabel, WELL_COLORS } from './labTexts';
import { rowStyles } from './rowStyles';
import { SliderRow } from './SliderRow';
import { StoredField } from './StoredField';
import { appearancePatch, useApply } from './useApply';

/**
 * Ids that a change is written to, kept apart from the item whose values are shown.
 */
interface Targets {
  targets: readonly number[];
}

interface SpecControlProps extends Targets {
  spec: AppearanceSpec;
  /** Whose values are shown. */
  item: LabItem;
}

/**
 * Anything that is not of type number gives the fallback, numeric strings included: "5" with a
 * fallback of 0 gives 0.
 */
const numberOr = (value: unknown, fallback: number) => (typeof value === 'number' ? value : fallback);

/** The control that an apparatus asks for. */
export function SpecControl({ spec, item, targets }: SpecControlProps) {
  const { appearance } = item;
  // A key that is not set reads as empty text; without the ?? it would read "undefined".
  const text = (key: string) => String(appearance[key] ?? '');
  switch (spec.spec) {
    case 'slider': {
      // The defaults fill in what the spec leaves undefined, so a slider with nothing but a key is
      // labelled with that key and runs from 0 to 100 in steps of 1. A stored value that is no
      // number shows as min, and showing it writes nothing.
      const { key, label = key, min = 0, max = 100, step = 1, unit } = spec;
      const value = numberOr(appearance[key], min);
      const onPatch = (next: number) => appearancePatch(key, next);
      return <SliderRow {...{ label, value, min, max, step, unit, onPatch, targets }} />;
    }
    case 'checkbox': {
      const { key, label = key, subLabel, useSwitch } = spec;
      return (
        <CheckRow {...{ label, useSwitch, targets }} sub={subLabel} checked={Boolean(appearance[key])} keyName={key} />
      );
    }
    case 'checkbox-group':
      return <CheckGroup {...{ spec, item, targets }} />;
    // Both kinds are drawn as the same tabs; the difference in the spec has no effect here.
    case 'radio':
    case 'toggle-buttons':
      return <ChoiceRow {...spec} value={appearance[spec.key]} keyName={spec.key} targets={targets} />;
    case 'select':
      return <SelectRow {...spec} value={appearance[spec.key]} keyName={spec.key} targets={targets} />;
    case 'text':
    case 'textarea': {
      const { key, label = key } = spec;
      return <TextRow {...{ label, targets }} value={text(key)} multiline={spec.spec === 'textarea'} keyName={key} />;
    }
    case 'color': {
      // The opacity, if the spec has one, lives under a key of its own. Colour and opacity are
      // therefore patched separately, and an opacity that is not stored as a number shows as 1.
      const { key, label = key, swatches = LAB_SWATCHES, opacity } = spec;
      return (
        <ColorRow
          {...{ label, swatches, targets }}
          value={text(key)}
          onPatch={(color) => appearancePatch(key, color)}
          opacity={
            opacity && {
              value: numberOr(appearance[opacity.key], 1),
              range: opacity.range,
              patch: (value) => appearancePatch(opacity.key, value),
            }
          }
        />
      );
    }
    case 'color-wells':
      return <WellsRow {...spec} value={appearance[spec.key]} keyName={spec.key} targets={targets} />;
    case 'header': {
      // Without a toggleKey there is no state to read: checked becomes false and HeaderRow draws
      // the title alone.
      const { header = '', toggleKey } = spec;
      return <HeaderRow {...{ header, toggleKey, targets }} checked={Boolean(toggleKey && appearance[toggleKey])} />;
    }
    case 'button':
      return <SpecButton {...{ spec, targets }} />;
    // A kind of spec that has no case above draws nothing, and the other controls are unaffected.
    default:
      return null;
  }
}

interface CheckRowProps extends Targets {
  label: string;
  sub?: string;
  checked: boolean;
  useSwitch?: boolean;
  keyName: string;
}

/**
 * Ties a ToggleRow to one key. The press writes the opposite of the shown state and does not flip
 * each target by itself: if the shown piece is on and another is off, one press sends off to both.
 */
export function CheckRow({ label, sub, checked, useSwitch, keyName, targets }: CheckRowProps) {
  const { set } = useApply(targets);
  const toggle = () => set(appearancePatch(keyName, !checked));
  return <ToggleRow {...{ label, sub, checked, useSwitch }} onToggle={toggle} />;
}

interface ToggleRowProps extends Pick<CheckRowProps, 'label' | 'sub' | 'checked' | 'useSwitch'> {
  onToggle(): void;
}

/** The whole row can be pressed. */
export function ToggleRow({ label, sub, checked, useSwitch, onToggle }: ToggleRowProps) {
  // The Switch or Checkbox inside only mirrors the state. Its wrapper lets touches through to the
  // Pressable and is hidden from screen readers, so a press toggles once and the row is announced
  // as one control.
  const styled = useStyled();
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      accessibilityLabel={label}
      onPress={onToggle}
      style={styled(rowStyles.row)}
    >
      <View style={rowStyles.copy}>
        <Text style={styled(rowStyles.heading)}>{label}</Text>
        {sub && <Text style={styled(rowStyles.sub)}>{sub}</Text>}
      </View>
      <View aria-hidden pointerEvents="none">
        {useSwitch ? (
          <Switch size="sm" value={checked} onValueChange={onToggle} />
        ) : (
          <Checkbox size="sm" checked={checked} onCheckedChange={onToggle} />
        )}
      </View>
    </Pressable>
  );
}

/**
 * Each box is a key of its own. The visible test gets the current appearance, so ticking one box
 * can show or hide another. Only a result of exactly false hides a box; one without a test stays.
 * Hiding a box leaves its stored value as it is.
 */
function CheckGroup({ spec, item, targets }: SpecControlProps & { spec: { spec: 'checkbox-group' } }) {
  const styled = useStyled();
  const { label = '', checkboxes } = spec as Extract<AppearanceSpec, { spec: 'checkbox-group' }>;
  return (
    <View>
      {label !== '' && <Text style={styled(rowStyles.heading)}>{label}</Text>}
      {checkboxes
        .filter(({ visible }) => visible?.(item.appearance) !== false)
        .map(({ key, label, useSwitch }) => (
          <CheckRow
            key={key}
            {...{ label, useSwitch, targets }}
            checked={Boolean(item.appearance[key])}
            keyName={key}
          />
        ))}
    </View>
  );
}

/**
 * Shared by the tabs and the drop-down list, which differ in looks but write the same kind of
 * patch.
 */
interface ChoiceRowProps extends Targets {
  label: string;
  options: readonly Choice[];
  value: Appearance[string] | undefined;
  keyName: string;
}

/**
 * An undefined choice from the tabs is dropped, so a key can be changed here but not cleared. The
 * test compares with undefined and not for truth, which lets values such as 0, false and empty
 * text through.
 */
function ChoiceRow({ label, options, value, keyName, targets }: ChoiceRowProps) {
  const styled = useStyled();
  const { set } = useApply(targets);
  return (
    <View style={styled(rowStyles.stack)}>
      <Text style={styled(rowStyles.heading)}>{label}</Text>
      <OptionTabs
        value={value}
        options={options.map((option) => ({
          value: option.value as Appearance[string] | undefined,
          label: prettyLabel(option.label),
          testID: `lab-${keyName}-${option.value}`,
        }))}
        onChange={(next) => next !== undefined && set(appearancePatch(keyName, next))}
      />
    </View>
  );
}

/**
 * The cast on value is for the type checker and converts nothing: a key that is not set reaches
 * the Select as undefined.
 */
function SelectRow({ label, options, value, keyName, targets }: ChoiceRowProps) {
  const styled = useStyled();
  const { set } = useApply(targets);
  return (
    <View style={styled(rowStyles.row)}>
      <Text style={styled(rowStyles.label)}>{label}</Text>
      <Select size="sm" value={value as string | number} onValueChange={(next) => set(appearancePatch(keyName, next))}>
        <SelectTrigger accessibilityLabel={label} testID={`lab-${keyName}`} />
        <SelectContent side="bottom" align="end" sideOffset={6}>
          {options.map((option) => (
            <SelectItem key={option.value} value={option.value} label={prettyLabel(option.label)} />
          ))}
        </SelectContent>
      </Select>
    </View>
  );
}

interface TextRowProps extends Targets {
  label: string;
  value: string;
  multiline: boolean;
  keyName: string;
}

/**
 * The key on the field is the first target, so another selection mounts a fresh field in place of
 * reusing the old one with its half-typed text. StoredField holds on to the onCommit from the
 * moment of typing, so text and value are compared as they were then, and a text that ends up
 * equal to that value writes nothing.
 */
function TextRow({ label, value, multiline, keyName, targets }: TextRowProps) {
  const styled = useStyled();
  const { set } = useApply(targets);
  return (
    <View style={styled(rowStyles.stack)}>
      <Text style={styled(rowStyles.heading)}>{label}</Text>
      <InputGroup size="sm">
        <StoredField
          key={targets[0]}
          {...{ value, multiline }}
          accessibilityLabel={label}
          testID={`lab-text-${keyName}`}
          onCommit={(text) => text !== value && set(appearancePatch(keyName, text))}
        />
      </InputGroup>
    </View>
  );
}

interface WellsRowProps extends Targets {
  label: string;
  colors: readonly { value: string; label: string; hex?: string }[];
  value: Appearance[string] | undefined;
  keyName: string;
}

/**
 * The colour drawn is the well's own hex, else the entry in WELL_COLORS, else the value itself:
 * "off" without a hex is drawn as #111111, while a value that is already a colour is used
 * directly. What gets stored, and compared to mark the selection, is the value and not the drawn
 * colour.
 */
function WellsRow({ label, colors, value, keyName, targets }: WellsRowProps) {
  const styled = useStyled();
  const { set } = useApply(targets);
  return (
    <View style={styled(rowStyles.stack)}>
      <Text style={styled(rowStyles.heading)}>{label}</Text>
      <SwatchStrip>
        {colors.map((well) => (
          <Swatch
            key={well.value}
            color={well.hex ?? WELL_COLORS[well.value] ?? well.value}
            label={well.label}
            selected={well.value === value}
            testID={`lab-well-${well.value}`}
            onPress={() => set(appearancePatch(keyName, well.value))}
          />
        ))}
      </SwatchStrip>
    </View>
  );
}

interface HeaderRowProps extends Targets {
  header: string;
  toggleKey?: string;
  checked: boolean;
}

/**
 * The handler exists only along with a toggleKey, and its absence is what makes SectionHead leave
 * out the switch.
 */
function HeaderRow({ header, toggleKey, checked, targets }: HeaderRowProps) {
  const { set } = useApply(targets);
  return (
    <SectionHead
      title={header}
      checked={checked}
      onToggle={toggleKey ? () => set(appearancePatch(toggleKey, !checked)) : undefined}
    />
  );
}

interface SectionHeadProps {
  title: string;
  checked: boolean;
  /** Without it there is nothing to switch. */
  onToggle?(): void;
}

/**
 * The handler takes no argument, so the new state that the switch reports is ignored; the caller
 * works it out from checked.
 */
export function SectionHead({ title, checked, onToggle }: SectionHeadProps) {
  const styled = useStyled();
  return (
    <View style={styled(rowStyles.row)}>
      <Text style={styled([settingsStyles.sectionTitle, rowStyles.copy])}>{title}</Text>
      {onToggle && <Switch size="sm" value={checked} onValueChange={onToggle} accessibilityLabel={title} />}
    </View>
  );
}

function SpecButton({ spec, targets }: Targets & { spec: Extract<AppearanceSpec, { spec: 'button' }> }) {
  const { set } = useApply(targets);
  // Each piece changes from its own state.
  const press = () =>
    set((item) => {
      // The spec's onClick may return nothing, in which case the patch for that piece is empty and
      // carries no appearance.
      const appearance = spec.onClick(item.appearance);
      return appearance ? { appearance } : {};
    });
  return <ActionButton label={spec.label ?? 'Apply'} onPress={press} />;
}

/**
 * The labels show water written in each style, as a sample of the result.
 */
const STATE_STYLES: { value: LabStateStyle; label: string; testID: string }[] = [
  { value: 'normal', label: 'Normal · H₂O(l)', testID: 'lab-som-normal' },
  { value: 'subscript', label: 'Subscript · H₂O₍ₗ₎', testID: 'lab-som-subscript' },
];

/** For apparatus whose label can be a formula. */
export function ChemTextRows({ item, chemKey, targets }: Targets & { item: LabItem; chemKey: string }) {
  const styled = useStyled();
  const { ref } = useEngine();
  // This style comes from the labs settings and not from the item, so the tabs write it through
  // the engine and the targets play no part. With no engine at hand, a press on a tab does
  // nothing.
  const style = labsSettings.use('stateOfMatterStyle');
  // The style only matters to labels read as formulas, so its tabs appear only while the switch
  // above is on.
  const isOn = Boolean(item.appearance[chemKey]);
  return (
    <>
      <CheckRow
        useSwitch
        label="ChemText"
        sub="H2SO4 → H₂SO₄ · Mg2+ → Mg²⁺ · 2H2 + O2 -> 2H2O"
        checked={isOn}
        keyName={chemKey}
        targets={targets}
      />
      {isOn && (
        <View style={styled(rowStyles.stack)}>
          <Text style={styled(rowStyles.heading)}>States of matter style</Text>
          <OptionTabs
            value={style}
            options={STATE_STYLES}
            onChange={(next) => ref.current && setLabStateStyle(ref.current, next)}
          />
        </View>
      )}
    </>
  );
}
