/*
 * Lists the phone settings that still keep a class ring from coming through, each with a button to
 * change it. The capabilities are read once when the card is made and kept in state; the missing
 * parts are worked out from them on each render. Pressing a button asks for the permission or
 * opens the setting, then reads the capabilities again after a short wait, so a row disappears
 * once its setting is on.
 */
import { useEffect } from 'react';
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { RoomButton } from '#/components/views/RoomControls/RoomButton';
import { type RingCaps, useVynJsonState, vynNotification } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { cardStyles } from './cards';

/**
 * The order here is the order on screen. Each kind is both the key looked up in the capabilities
 * and the name handed to the settings call, so the two must agree.
 */
const PARTS: readonly { kind: keyof RingCaps; label: string; why: string }[] = [
  {
    kind: 'notifications',
    label: 'Notifications',
    why: 'The ring is delivered as an incoming call notification.',
  },
  {
    kind: 'overlay',
    label: 'Display over other apps',
    why: 'Lets the class ring take over the screen even under Do Not Disturb or while you use another app.',
  },
  {
    kind: 'fullScreen',
    label: 'Full-screen ring',
    why: 'Lets the ring take the screen when your phone is locked (Android 14+).',
  },
  {
    kind: 'dnd',
    label: 'Ring through Do Not Disturb',
    why: "Class rings interrupt DND; ordinary notifications still don't.",
  },
  { kind: 'channel', label: 'Ring alerts on', why: 'The Class rings channel must stay set to alert.' },
];

/** The phone takes a moment to tell of a setting that was changed. */
const SETTLED_MS = 1500;

/** What this phone still lacks to ring for a class; nothing where it can't tell. */
export function RingSetupCard() {
  const styled = useStyled();
  const [caps, setCaps] = useVynJsonState<RingCaps | null>('chrome:RingSetup:caps', null);
  // An undefined answer becomes null, which is the value that hides the card.
  const look = async () => setCaps((await vynNotification.getRingCapabilities()) ?? null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the card is made
  useEffect(() => void look(), []);
  // Covers both the time before the first answer and a phone that gives none.
  if (!caps) return null;

  // Notifications have a permission prompt of their own; the other kinds are changed on a settings
  // screen.
  const allow = async (kind: keyof RingCaps) => {
    if (kind === 'notifications') await vynNotification.requestPermission();
    else await vynNotification.openRingSetting(kind);
    // The wait starts once the call above has resolved. Reading straight away could bring back the
    // old value and leave the row standing.
    setTimeout(() => void look(), SETTLED_MS);
  };
  // If only "dnd" is false, one row remains; if none is, the title and the note switch to the
  // completed wording.
  const missing = PARTS.filter(({ kind }) => !caps[kind]);
  return (
    <View style={styled(styles.setup)}>
      <Text style={styled(styles.title)}>{missing.length > 0 ? 'Finish ring setup' : 'Ring setup complete'}</Text>
      <Text style={styled(cardStyles.note)}>
        {missing.length > 0
          ? 'A class ring wakes your phone, rings loudly over Do Not Disturb and takes the screen with Join / Cancel — these Android settings make that possible.'
          : 'Your phone will ring loudly and show the class full screen.'}
      </Text>
      {missing.map(({ kind, label, why }) => (
        <View key={kind} style={styled(styles.part)}>
          <View style={styles.words}>
            <Text style={styled(styles.title)}>{label}</Text>
            <Text style={styled(cardStyles.note)}>{why}</Text>
          </View>
          <RoomButton variant="quiet" size="sm" testID={`ringFix-${kind}`} onPress={() => void allow(kind)}>
            Allow
          </RoomButton>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  setup: ({ theme }) => ({ gap: theme.spacing.sm, marginTop: theme.spacing.md }),
  title: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontWeight: theme.fontWeight.semibold }),
  part: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  words: { flex: 1 },
});
