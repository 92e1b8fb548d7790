/*
 * Lays out the panel's body for a joined room: the invite code, the video and class cards, then a
 * searchable list of participants. The search text and the raised-hands filter are kept under
 * named state keys and passed with the room's participants to listPeople, which returns the rows
 * to draw. Hosts also get a button that lowers all hands at once.
 */
import { __iconData as copyIcon } from 'lucide-react-native/icons/copy';
import { __iconData as linkIcon } from 'lucide-react-native/icons/link';
import { __iconData as searchIcon } from 'lucide-react-native/icons/search';
import { useEffect } from 'react';
import { ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { InputGroup, InputGroupAddon, InputGroupInput } from '#/components/ui/InputGroup';
import { Text } from '#/components/ui/Text';
import { DIM, RoomButton } from '#/components/views/RoomControls/RoomButton';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import { clipboardSetString } from '#/lib/systemActions';
import { useVynBoolState, useVynStringState } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { isRoomHost, useCollabStore } from '#/state/collab/collabStore';
import { pushNotification } from '#/state/inbox/notifications';
import { useCollabSetting, withSkinTone } from '#/state/live/collabSettings';
import { StyleSheet, useStyled } from '#/styling';
import { ClassCard } from './ClassCard';
import { ClassVideoCard } from './ClassVideoCard';
import { ParticipantRow } from './ParticipantRow';
import { listPeople } from './people';

/** How to get in, and who is there. */
export function InRoomBody() {
  const styled = useStyled();
  const { lowerAllHands } = useCollab();
  const { participants, activityAt, localUserId, hostId } = useCollabStore();
  const isHosting = isRoomHost({ localUserId, hostId });
  const [query, setQuery] = useVynStringState('views:RoomPanel:query', '');
  const [handsOnly, setHandsOnly] = useVynBoolState('views:RoomPanel:handsOnly', false);
  const tone = useCollabSetting('skinTone');
  // Counted over all participants, whatever the search says. With 12 people and 3 raised hands the
  // heading shows 12, or 3 with the filter on, even when a search leaves one row.
  const hands = participants.filter(({ isHandRaised }) => isHandRaised).length;
  // When the last hand goes down the filter is switched off, or the list would stay empty with
  // people in the room. The effect also runs on mount, which clears a filter left on from before.
  useEffect(() => {
    if (hands === 0) setHandsOnly(false);
  }, [hands, setHandsOnly]);
  // Worked out anew on each render, so the rows follow the search, the filter and the latest
  // activity without a copy to keep in step.
  const people = listPeople({ participants, activityAt, localUserId, query, handsOnly });
  // The scroll view and the body both hand over their refs, and the hook's callback runs whenever
  // the scroll view's layout changes.
  const { scroll, body, keepFieldInView } = useFieldInView();

  // Taps are set to 'handled' so that a button works at the first press while the keyboard is up.
  // The body must not be collapsed, since Android may drop a view that only does layout and leave
  // the ref without a native view. The hand toggle is drawn while a hand is up or the filter is
  // on, so the filter can be undone in either case. For an empty list the filter's message comes
  // first, then the search's, and a search of only spaces counts as none.
  return (
    <ScrollView ref={scroll} onLayout={keepFieldInView} keyboardShouldPersistTaps="handled">
      <View ref={body} collapsable={false} style={styled(styles.content)}>
        <AccessCard />
        <ClassVideoCard />
        <ClassCard />
        <InputGroup size="sm">
          <InputGroupAddon>
            <Icon as={searchIcon} size={14} />
          </InputGroupAddon>
          <InputGroupInput
            placeholder="Search people"
            autoCapitalize="none"
            autoCorrect={false}
            returnKeyType="search"
            value={query}
            onChangeText={setQuery}
          />
        </InputGroup>
        <View style={styled(styles.peopleHead)}>
          <Text style={styled([styles.label, styles.grows])}>People with access</Text>
          {(hands > 0 || handsOnly) && (
            <Button
              variant="ghost"
              size="fit"
              accessibilityLabel={handsOnly ? 'Show everyone' : `Show raised hands (${hands})`}
              onPress={() => setHandsOnly(!handsOnly)}
              style={styled([styles.handToggle, handsOnly && styles.handsOnly])}
            >
              <Text>{withSkinTone('👋', tone)}</Text>
            </Button>
          )}
          {isHosting && hands > 0 && (
            <RoomButton variant="quiet" size="sm" onPress={() => void lowerAllHands()}>
              Lower all
            </RoomButton>
          )}
          <Text style={styled(styles.count)}>{handsOnly ? hands : participants.length}</Text>
        </View>
        <View>
          {people.map((person) => (
            <ParticipantRow key={person.userId} person={person} localUserId={localUserId} isHosting={isHosting} />
          ))}
          {people.length === 0 && (
            <Text style={styled(styles.empty)}>
              {handsOnly
                ? 'No hands raised.'
                : query.trim()
                  ? 'No one matches that.'
                  : 'No one has joined yet. Share the code.'}
            </Text>
          )}
        </View>
      </View>
    </ScrollView>
  );
}

/**
 * Shows a dash while there is no invite code. The code can also be selected by hand, apart from
 * the copy button.
 */
function AccessCard() {
  const styled = useStyled();
  const inviteCode = useCollabStore((room) => room.inviteCode);
  const copy = async () => {
    // Without a code, or when the clipboard reports no success, nothing is announced, so the
    // notification appears only for a copy that went through.
    if (!inviteCode || !(await clipboardSetString(inviteCode))) return;
    pushNotification({ kind: 'collab', title: 'Invite code copied', body: inviteCode });
  };
  return (
    <View style={styled(styles.card)}>
      <Text style={styled(styles.label)}>Who has access?</Text>
      <Text style={styled(styles.value)}>Anyone with the code</Text>
      <View style={styled(styles.codeRow)}>
        <Icon as={linkIcon} size={16} />
        <Text selectable numberOfLines={1} style={styled(styles.code)}>
          {inviteCode || '—'}
        </Text>
        <IconButton icon={copyIcon} size="sm" accessibilityLabel="Copy invite code" onPress={() => void copy()} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  content: ({ theme }) => ({ gap: theme.spacing.lg, padding: theme.spacing.lg }),
  card: ({ theme, colors }) => ({
    gap: theme.spacing.xs,
    padding: theme.spacing.lg,
    borderRadius: theme.borderRadius.sm,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    backgroundColor: colors.card,
  }),
  label: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors['text-secondary'],
  }),
  grows: { flex: 1 },
  value: ({ theme }) => ({ fontWeight: theme.fontWeight.semibold }),
  codeRow: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  code: { flex: 1, fontFamily: 'monospace', letterSpacing: 0.8 },
  // The minimum height is that of the small buttons, 28, so the row doesn't jump when the hand
  // toggle and Lower all come and go.
  peopleHead: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    minHeight: DIM.sm.h,
  }),
  // Same height as the small RoomButton beside it, with a minimum width of 32 to keep the lone
  // emoji easy to press.
  handToggle: ({ theme }) => ({
    height: DIM.sm.h,
    minWidth: 32,
    borderRadius: theme.borderRadius.xs,
  }),
  // Added after handToggle while the filter is on; it only fills the background, so the toggle
  // keeps its size.
  handsOnly: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  count: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  empty: ({ theme, colors }) => ({
    paddingVertical: theme.spacing.lg,
    fontSize: theme.fontSize.sm,
    textAlign: 'center',
    color: colors['text-muted'],
  }),
});
