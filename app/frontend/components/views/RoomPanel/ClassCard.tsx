/*
 * Shows a class's subscriber count and, below it, one of two bodies: the host gets a form that
 * rings the class, anyone else a toggle to be called, with the phone's ring setup under it once
 * subscribed. The form loads the words kept for the current class, saves them when a field loses
 * focus or a ring starts, and sends them through the collab client.
 */
import { useEffect } from 'react';
import { View } from 'react-native';
import { InputGroup, InputGroupInput } from '#/components/ui/InputGroup';
import { Show } from '#/components/ui/Show';
import { SettingsToggle } from '#/components/ui/Switch';
import { Text } from '#/components/ui/Text';
import { RoomButton } from '#/components/views/RoomControls/RoomButton';
import { useVynBoolState, useVynStringState } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { isRoomHost, useCollabStore } from '#/state/collab/collabStore';
import { useStyled } from '#/styling';
import { cardStyles } from './cards';
import { RingSetupCard } from './RingSetupCard';
import { keepRingCopy, ringCopyOf, ringCopyStore } from './ringCopy';
import { describeRings } from './ringTexts';

/** Students ask to be called when the class holds again; the host calls them. */
export function ClassCard() {
  const styled = useStyled();
  const { subscribeClass } = useCollab();
  const isHosting = useCollabStore(isRoomHost);
  const subscribers = useCollabStore((room) => room.classState?.subscribers ?? 0);
  const isSubscribed = useCollabStore((room) => room.classState?.subscribed ?? false);
  return (
    <View style={styled(cardStyles.card)}>
      <View style={styled(cardStyles.head)}>
        <Text style={styled(cardStyles.label)}>Class</Text>
        <Text style={styled(cardStyles.small)}>{subscribers} subscribed</Text>
      </View>
      {isHosting ? (
        <RingForm />
      ) : (
        <View>
          <SettingsToggle
            label="Call me when this class holds again"
            description="The host can ring your phone; Join opens the class."
            checked={isSubscribed}
            onCheckedChange={(on) => void subscribeClass(on)}
          />
          <Show when={isSubscribed}>
            <RingSetupCard />
          </Show>
        </View>
      )}
    </View>
  );
}

/**
 * The main button rings this class and needs at least one subscriber. The second one appears only
 * when the host's total is higher than this class's count: 5 against 2 shows it, 2 against 2 does
 * not. It works with no subscribers here, since the others are in other classes.
 */
function RingForm() {
  const styled = useStyled();
  const { ringClass } = useCollab();
  const {
    classKey = '',
    subscribers = 0,
    hostTotal = 0,
    title: name,
  } = useCollabStore((room) => room.classState) ?? {};
  const ring = useCollabStore((room) => room.ring);
  const isConnected = useCollabStore((room) => room.status === 'connected');
  const [isRinging, setRinging] = useVynBoolState('chrome:ClassCard:ringInflight', false);
  const [title, setTitle] = useVynStringState('chrome:ClassCard:ringTitle', '');
  const [body, setBody] = useVynStringState('chrome:ClassCard:ringBody', '');
  useEffect(() => {
    // Each class has words of its own, and the card outlives a room.
    let isCurrent = true;
    // The kept words can be read only after the store has loaded, so the fields are filled in a
    // later step, even if the class has changed by then.
    void ringCopyStore.whenHydrated().then(() => {
      if (!isCurrent) return;
      const copy = ringCopyOf(classKey);
      setTitle(copy.title);
      setBody(copy.body);
    });
    // Moving from BIOLOGY to PHYSICS before the store has loaded turns off the first run's flag,
    // so its late answer can't put the old title in the new class's field.
    return () => {
      isCurrent = false;
    };
  }, [classKey, setTitle, setBody]);

  // Saves the text untrimmed under the class key of this render.
  const keep = () => keepRingCopy(classKey, { title, body });
  const call = async (scope: 'board' | 'all') => {
    // A second call while one is under way does nothing; both buttons are also disabled by the
    // same state.
    if (isRinging) return;
    setRinging(true);
    // A ring can start without a blur having saved the latest words, so they are saved here too.
    keep();
    // A field of nothing but spaces trims to an empty string and is sent as null.
    await ringClass(scope, title.trim() || null, body.trim() || null);
    setRinging(false);
  };
  // A call in flight comes first, then a ring that is still going, which offers to ring again.
  const ringLabel = isRinging ? 'Ringing…' : ring?.ringing ? 'Ring again' : 'Ring the class';
  return (
    <>
      <Text style={styled(cardStyles.note)}>{describeRings(ring, subscribers)}</Text>
      <InputGroup size="sm">
        <InputGroupInput
          testID="ringTitle"
          placeholder={name ? `Title · ${name}` : 'Ring title'}
          value={title}
          onChangeText={setTitle}
          onBlur={keep}
        />
      </InputGroup>
      <InputGroup size="sm">
        <InputGroupInput
          testID="ringBody"
          placeholder="Your class is starting now. Tap to join the live classroom."
          value={body}
          onChangeText={setBody}
          onBlur={keep}
        />
      </InputGroup>
      <View style={styled(cardStyles.row)}>
        <RoomButton
          variant="primary"
          size="sm"
          testID="ringClass"
          disabled={isRinging || subscribers === 0 || !isConnected}
          onPress={() => void call('board')}
        >
          {ringLabel}
        </RoomButton>
        {hostTotal > subscribers && (
          <RoomButton variant="quiet" size="sm" disabled={isRinging || !isConnected} onPress={() => void call('all')}>
            {`Ring all my classes · ${hostTotal}`}
          </RoomButton>
        )}
      </View>
    </>
  );
}
