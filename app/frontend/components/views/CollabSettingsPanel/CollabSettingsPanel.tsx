/*
 * Shows the call settings in a side bar that opens and closes with a slot value. The settings fall
 * into two kinds. Those of the room are read from the collab store, and the voice filter among
 * them is changed by asking the room, not by writing to the store here. The reaction settings are
 * read from and written to `collabSettingsStore` directly. Both kinds are drawn with the same row,
 * which gets its value and its callback from the section around it and keeps no state of its own.
 */
import { ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Once } from '#/components/ui/Once';
import { SettingsSection } from '#/components/ui/SettingsSection';
import { SettingsToggle } from '#/components/ui/Switch';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { LABS_PAD, PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useVynValueState } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { isRoomHost, useCollabStore } from '#/state/collab/collabStore';
import { collabSettingsStore, SKIN_TONE_OPTIONS, useCollabSetting } from '#/state/live/collabSettings';
import { StyleSheet, useStyled } from '#/styling';

interface CollabSettingsPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  /**
   * The panel doesn't change its slot itself: whoever passes this callback has to bring the slot
   * below 1.
   */
  onClose(): void;
}

/** How this user hears the room, and which reactions they see. */
export function CollabSettingsPanel({ openBind, onClose }: CollabSettingsPanelProps) {
  const styled = useStyled();
  // A value between 0 and 1 counts as closed.
  const isOpen = useVynValueState(openBind) >= 1;
  return (
    <SideBar
      visible={isOpen}
      onClose={onClose}
      header={<PanelTitles title="Call settings" subtitle="Audio and reactions" />}
    >
      <Once when={isOpen}>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styled(styles.content)}>
          <AudioSection />
          <View style={styled(styles.rule)} />
          <ReactionsSection />
        </ScrollView>
      </Once>
    </SideBar>
  );
}

/**
 * A controlled row: `value` is what is shown, and a press only reports the wish through
 * `onValueChange`. If the owner doesn't take it over, the switch stays as it was.
 */
interface SettingRowProps {
  label: string;
  description?: string;
  value: boolean;
  onValueChange(value: boolean): void;
  disabled?: boolean;
}

/**
 * Label and description go on to the toggle together as `words`. A disabled row is dimmed as a
 * whole, text included, and still shows its value.
 */
function SettingRow({ value, onValueChange, disabled, ...words }: SettingRowProps) {
  return (
    <View style={disabled && styles.off}>
      <SettingsToggle {...words} checked={value} onCheckedChange={onValueChange} disabled={disabled} />
    </View>
  );
}

/**
 * The two switches work differently. The speaker is written to the store at once. The voice filter
 * goes through `enableVoiceFilter`, and its switch shows `voiceFilterOn`, so it turns only when
 * the store hears of the change.
 */
function AudioSection() {
  const { enableVoiceFilter } = useCollab();
  const isSpeakerOn = useCollabStore((room) => room.isSpeakerOn);
  const setSpeakerOn = useCollabStore((room) => room.setSpeakerOn);
  const isFiltered = useCollabStore((room) => room.voiceFilterOn);
  const canFilter = useCollabStore((room) => room.voiceFilterAvailable);
  // The host alone may switch the filter, and others see its state in a disabled row.
  const isHosting = useCollabStore(isRoomHost);
  // Used only where the filter is available; otherwise the row says that it isn't, to host and
  // guests alike.
  const filterNote = isHosting ? 'Room-wide noise removal for everyone' : 'Room-wide, set by the host';
  return (
    <SettingsSection title="Audio">
      <SettingRow label="Speaker" description="Hear the room" value={isSpeakerOn} onValueChange={setSpeakerOn} />
      <SettingRow
        label="Voice filter"
        description={canFilter ? filterNote : 'Unavailable on this server'}
        value={isFiltered}
        onValueChange={(on) => void enableVoiceFilter(on)}
        disabled={!(isHosting && canFilter)}
      />
    </SettingsSection>
  );
}

/**
 * Turning reactions off disables the animation switch but doesn't touch its setting, so the
 * earlier choice is there again when they are turned back on.
 */
function ReactionsSection() {
  const styled = useStyled();
  const isShown = useCollabSetting('showReactions');
  // Compared with the `value` of the options, not with their emoji: one tile is marked when its
  // value equals the setting.
  const tone = useCollabSetting('skinTone');
  return (
    <SettingsSection title="Reactions">
      <SettingRow
        label="Show from others"
        value={isShown}
        onValueChange={(on) => collabSettingsStore.set('showReactions', on)}
      />
      <SettingRow
        label="Animate reactions"
        description="Play the animated emoji; off shows the plain glyph"
        value={useCollabSetting('animateReactions')}
        onValueChange={(on) => collabSettingsStore.set('animateReactions', on)}
        disabled={!isShown}
      />
      <Text style={styled(settingsStyles.rowLabel)}>Skin tone</Text>
      <View style={styles.tones}>
        {SKIN_TONE_OPTIONS.map((option) => (
          <ToneTile key={option.value} {...option} selected={option.value === tone} />
        ))}
      </View>
    </SettingsSection>
  );
}

/**
 * `emoji` is what the tile shows, `value` is what gets stored when it is pressed.
 */
interface ToneTileProps {
  emoji: string;
  label: string;
  value: string;
  selected: boolean;
}

/**
 * The selection is told twice, by the border and background for the eye and by the accessibility
 * state for screen readers. The label adds "skin tone", since "Default" alone would say little.
 */
function ToneTile({ emoji, label, value, selected }: ToneTileProps) {
  const styled = useStyled();
  return (
    <Button
      variant="ghost"
      size="fit"
      accessibilityLabel={`${label} skin tone`}
      accessibilityState={{ selected }}
      onPress={() => collabSettingsStore.set('skinTone', value)}
      style={styled([styles.tone, selected && styles.selected])}
    >
      <Text style={styles.hand}>{emoji}</Text>
    </Button>
  );
}

/**
 * Entries that are functions need the theme and must go through `styled(...)`. Plain objects such
 * as `tones` and `hand` can be given to a view as they are.
 */
const styles = StyleSheet.create({
  content: ({ theme }) => ({ gap: theme.spacing.lg, paddingHorizontal: LABS_PAD, paddingVertical: theme.spacing.lg }),
  rule: ({ colors }) => ({ height: StyleSheet.hairlineWidth, backgroundColor: colors.border }),
  off: { opacity: 0.45 },
  tones: { flexDirection: 'row', justifyContent: 'space-between' },
  // The border is there from the start but transparent, so a tile keeps its inner size when it is
  // selected.
  tone: ({ theme }) => ({
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: theme.borderWidth.thin,
    borderColor: 'transparent',
    borderRadius: theme.borderRadius.sm,
  }),
  // Has to come after `tone` in the style array, or the transparent border colour would win.
  selected: ({ colors }) => ({ borderColor: colors['active-foreground'], backgroundColor: colors['active-bg'] }),
  hand: { fontSize: 20, lineHeight: 26 },
});
