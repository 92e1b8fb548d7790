/*
 * Lists the registered stylus buttons, each with a picker for its action and a way to remove it,
 * and opens the dialog that registers another. The list comes straight from the
 * stylusButtonActions setting, keyed by device and button bit, so adding or removing a button is a
 * change in the store. A second setting, for devices that keep the long press to themselves,
 * narrows every picker to the single-click actions.
 */
import { __iconData as addIcon } from 'lucide-react-native/icons/plus';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { CircularPicker } from '#/components/ui/CircularPicker';
import { Icon } from '#/components/ui/Icon';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { useVynBoolState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { SwitchRow } from '../controls/SwitchRow';
import { settingsStore, useSettings } from '../settingsStore';
import { CLICK_OPTIONS, HOLD_OPTIONS } from './options';
import { StylusButtonCaptureDialog } from './StylusButtonCaptureDialog';
import { SubSection } from './SubSection';
import { stylusButtonLabel } from './stylusButtons';

/**
 * Built once outside the component, so the pickers get the same array on each render.
 */
const ALL_OPTIONS = [...CLICK_OPTIONS, ...HOLD_OPTIONS];

/** What the buttons on the stylus do. */
export function SideButtonSection() {
  const styled = useStyled();
  const actions = useSettings((settings) => settings.stylusButtonActions);
  const isSystemOwned = useSettings((settings) => settings.stylusButtonSystemOverride);
  const [isCapturing, setCapturing] = useVynBoolState('views:SideButtonSection:capturing', false);
  // Called by the dialog with the key of the captured button. A new key enters the list as
  // DoNothing, while one that is already there keeps its action, so pressing a known button again
  // resets nothing. Reading through getState gives the actions as they are at that moment, not as
  // of the last render.
  const register = (key: string) => {
    if (!settingsStore.getState().stylusButtonActions[key]) settingsStore.setStylusButtonAction(key, 'DoNothing');
    setCapturing(false);
  };
  // Keys such as d3-b32 are not integer-like, so they come out in the order in which they were put
  // into the object, not sorted by number.
  const buttons = Object.entries(actions);
  return (
    <SubSection
      title="Side Buttons"
      description="Map each stylus button to an action — register a button by pressing it"
    >
      <SwitchRow
        of="stylusButtonSystemOverride"
        label="System owns long-press"
        description="ON if the OS/device reserves the button's press-and-hold (e.g. screenshot) — only single-click actions are offered"
      />
      {buttons.length === 0 && (
        <Text style={styled(s.sectionDesc)}>No stylus buttons registered yet — tap + and press one.</Text>
      )}
      {buttons.map(([key, action]) => (
        <View key={key} style={styles.button}>
          <View style={styled(s.row)}>
            <Text style={styled(s.rowLabel)}>{stylusButtonLabel(key)}</Text>
            <Button variant="ghost" size="xs" onPress={() => settingsStore.removeStylusButton(key)}>
              <Text>Remove</Text>
            </Button>
          </View>
          <CircularPicker
            options={isSystemOwned ? CLICK_OPTIONS : ALL_OPTIONS}
            value={action}
            onChange={(next) => settingsStore.setStylusButtonAction(key, next)}
          />
        </View>
      ))}
      {/* Drawn, since few fonts have the wide plus sign. */}
      <Button variant="outline" size="sm" accessibilityLabel="＋ Add stylus button" onPress={() => setCapturing(true)}>
        <Icon as={addIcon} />
        <Text>Add stylus button</Text>
      </Button>
      <StylusButtonCaptureDialog open={isCapturing} onClose={() => setCapturing(false)} onCaptured={register} />
    </SubSection>
  );
}

const styles = StyleSheet.create({ button: { gap: 6 } });
