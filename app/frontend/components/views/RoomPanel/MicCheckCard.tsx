/*
 * Shows in one line how the microphone stands, with a button where the user can do something about
 * it and a wave where there is sound to show. While the card is visible it asks for permission,
 * puts the answer in the collab store and, if granted, switches on the voice controller's monitor.
 * What the monitor answers is kept as the obstacle. Icon, words, button and wave all follow from
 * the permission, the on-air state and that obstacle. Hiding or unmounting the card switches the
 * monitor off again.
 */
import { __iconData as micIcon } from 'lucide-react-native/icons/mic';
import { __iconData as micOffIcon } from 'lucide-react-native/icons/mic-off';
import { useCallback, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { MicWave } from '#/components/views/RoomControls/MicWave';
import { describeDeviceFailure } from '#/lib/voice/deviceFailure';
import { openMicSettings, requestMicPermission } from '#/lib/voice/micPermission';
import { type CollabState, useCollabStore } from '#/state/collab/collabStore';
import { isHeard } from '#/state/live/ownMedia';
import { getVoiceController } from '#/state/live/useVoiceRoom';
import { StyleSheet, useStyled } from '#/styling';

/** This user is heard in the room. */
const isOnAir = (room: CollabState) => room.voiceStatus === 'connected' && isHeard(room);

/**
 * The record type demands words for each permission value, so a new value won't compile until it
 * has some. The words for "granted" are used only where the monitor is supported.
 */
const WORDS: Record<CollabState['micPermission'], string> = {
  unknown: 'Checking the microphone…',
  granted: 'Ready. Say something to test it.',
  denied: 'Microphone not allowed. You can listen but not talk.',
  blocked: 'Microphone blocked in system settings.',
  unsupported: "Voice isn't available on this device.",
};

/** Whether the microphone works, before anybody else hears it. */
export function MicCheckCard({ visible }: { visible: boolean }) {
  const styled = useStyled();
  const permission = useCollabStore((room) => room.micPermission);
  const setMicPermission = useCollabStore((room) => room.setMicPermission);
  const onAir = useCollabStore(isOnAir);
  const voice = getVoiceController();
  // Mirrors the prop on each render, because the callback below goes on after an await and would
  // otherwise see the value from when it was made.
  const isShown = useRef(visible);
  isShown.current = visible;
  /** What stands in the way although the microphone is allowed. */
  const [obstacle, setObstacle] = useState<{ name?: string } | null>(null);

  const check = useCallback(async () => {
    const answer = await requestMicPermission();
    // Stored before the visibility is looked at, so the answer counts even when the panel has
    // closed meanwhile.
    setMicPermission(answer);
    // The panel may have closed while the phone asked.
    if (answer === 'granted' && isShown.current) setObstacle(await voice.setMonitor(true));
  }, [setMicPermission, voice]);
  useEffect(() => {
    if (!visible) return;
    void check();
    return () => void voice.setMonitor(false);
  }, [visible, check, voice]);

  // An old obstacle may still be in state, so it only counts while the permission is granted and
  // the user is off air. With "granted", off air and { name: 'NotFoundError' }, this is that
  // object, and the card turns red and offers another try; once on air it is false.
  const failure = permission === 'granted' && !onAir && obstacle;
  // "unknown" and "unsupported" keep the plain icon and the muted colour.
  const isDeaf = permission === 'denied' || permission === 'blocked' || Boolean(failure);
  // The order matters: being heard in the room outranks a failure, and a failure outranks the
  // fixed words.
  const words = () => {
    if (onAir) return 'On air.';
    if (failure) {
      const { title, description } = describeDeviceFailure('microphone', failure);
      return `${title}. ${description}`;
    }
    // Without a monitor there is nothing to test by speaking, so the invitation to say something
    // is left out.
    return permission === 'granted' && !voice.monitorSupported ? 'Microphone ready.' : WORDS[permission];
  };
  const waveColor = styled.prop(({ colors }) => colors[onAir ? 'text' : 'text-muted']);
  return (
    <View style={styled(styles.card)}>
      <View style={styled(styles.head)}>
        <Icon
          as={isDeaf ? micOffIcon : micIcon}
          size={16}
          color={({ colors }) => colors[isDeaf ? 'danger' : 'text-muted']}
        />
        <Text numberOfLines={2} style={styled([styles.words, isDeaf && styles.deaf])}>
          {words()}
        </Text>
        {(permission === 'denied' || failure) && (
          <Button size="sm" variant="secondary" onPress={() => void check()}>
            <Text>{failure ? 'Try again' : 'Allow'}</Text>
          </Button>
        )}
        {permission === 'blocked' && (
          <Button size="sm" variant="secondary" onPress={openMicSettings}>
            <Text>Open settings</Text>
          </Button>
        )}
      </View>
      {permission === 'granted' && !failure && (voice.monitorSupported || onAir) && (
        <MicWave color={waveColor} height={24} barWidth={3} gap={5} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: ({ theme, colors }) => ({
    gap: theme.spacing.md,
    marginTop: theme.spacing.lg,
    marginHorizontal: theme.spacing.lg,
    padding: theme.spacing.md,
    borderRadius: theme.borderRadius.sm,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    backgroundColor: colors.card,
  }),
  head: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  words: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  deaf: ({ colors }) => ({ color: colors.danger }),
});
