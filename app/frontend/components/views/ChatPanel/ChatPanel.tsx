/*
 * Shows one conversation of the room, the general one or a private one, with a composer below it.
 * The open slot and the conversation come from shared values, messages and people from the collab
 * store; buildMessageItems turns them into bubbles and peerOf finds the other person. A scroll
 * hook watches the same state and hands the list its ref and handlers, which keep the newest
 * message in view.
 */
import { memo, useEffect, useMemo, useRef } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView, View } from 'react-native';
import { Avatar, AvatarFallback, AvatarImage, initialsFromName } from '#/components/ui/Avatar';
import { ChatBubble } from '#/components/ui/ChatBubble';
import { Once } from '#/components/ui/Once';
import { Text } from '#/components/ui/Text';
import { LABS_PAD, PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useVynDataState, useVynKeyboard, useVynValueState } from '#/native-package';
import { type ChatMessage, GENERAL_CONVERSATION, useCollabStore } from '#/state/collab/collabStore';
import { CHAT_CONVERSATION } from '#/state/sidebarDock';
import { StyleSheet, useStyled } from '#/styling';
import { Composer } from './Composer';
import { buildMessageItems, type Peer, peerOf } from './messageItems';

interface ChatPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/**
 * One constant array for a conversation without messages: a new [] on each render would make the
 * memo below build its items again every time.
 */
const NO_MESSAGES: readonly ChatMessage[] = [];

/** What people in the room write to everybody, or to one of them. */
export function ChatPanel({ openBind, onClose }: ChatPanelProps) {
  const isOpen = useVynValueState(openBind) >= 1;
  // An empty value falls back to the general conversation.
  const conversation = useVynDataState(CHAT_CONVERSATION) || GENERAL_CONVERSATION;
  const isGeneral = conversation === GENERAL_CONVERSATION;
  const messages = useCollabStore((room) => room.conversations[conversation]) ?? NO_MESSAGES;
  const localUserId = useCollabStore((room) => room.localUserId);
  const participants = useCollabStore((room) => room.participants);
  const knownNames = useCollabStore((room) => room.knownNames);
  const peer = peerOf(conversation, messages, { localUserId, participants, knownNames });
  const items = useMemo(
    () => buildMessageItems(messages, localUserId, participants, isGeneral),
    [messages, localUserId, participants, isGeneral],
  );
  // Takes the number of messages, not the array, so a change that leaves the number alone doesn't
  // scroll.
  const list = useNewestInView({ isOpen, conversation, count: messages.length });
  const styled = useStyled();

  return (
    <SideBar visible={isOpen} onClose={onClose} header={<Header isGeneral={isGeneral} peer={peer} />}>
      <Once when={isOpen}>
        <ScrollView
          {...list}
          keyboardShouldPersistTaps="handled"
          style={styles.list}
          contentContainerStyle={styled(styles.messages)}
        >
          {items.map(({ message, avatarUrl, ...item }) => (
            <ChatBubble
              key={message.id}
              {...item}
              text={message.text}
              senderName={message.senderName}
              avatarUrl={avatarUrl ?? undefined}
            />
          ))}
          {items.length === 0 && (
            <Text style={styled(styles.empty)}>
              {isGeneral ? 'No messages yet. Say hello.' : 'Start your private conversation.'}
            </Text>
          )}
        </ScrollView>
        <Composer isGeneral={isGeneral} peer={peer} />
      </Once>
    </SideBar>
  );
}

/**
 * The peer may be null in a private conversation; the title then falls back to "Direct message".
 */
const Header = memo(({ isGeneral, peer }: { isGeneral: boolean; peer: Peer | null }) => {
  const styled = useStyled();
  if (isGeneral) return <PanelTitles title="General" subtitle="Everyone in this session" />;
  return (
    <View style={styled(styles.header)}>
      <Avatar size="sm">
        <AvatarFallback>{initialsFromName(peer?.name)}</AvatarFallback>
        <AvatarImage src={peer?.avatarUrl} alt={peer?.name ?? ''} />
      </Avatar>
      <PanelTitles title={peer?.name ?? 'Direct message'} subtitle="Direct message" />
    </View>
  );
});

/** Within this the end counts as seen. */
const NEAR_END = 48;

/** Scrolls to the last message whenever there is a new one to see, or keyboard or field have taken its room. */
function useNewestInView({ isOpen, conversation, count }: { isOpen: boolean; conversation: string; count: number }) {
  const list = useRef<ScrollView>(null);
  // Reduced to a boolean, so the effect below runs when the keyboard comes or goes, not for each
  // height it reports.
  const isKeyboardUp = useVynValueState(`${useVynKeyboard()}:settled`) > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation ends elsewhere
  useEffect(() => {
    // A closed panel or an empty list has nothing to scroll to. Opening the panel runs the effect
    // again, since isOpen is among its dependencies.
    if (!isOpen || count === 0) return;
    // Waits a frame so that the new bubble can be laid out before the end is looked for. The
    // cleanup cancels a scroll still waiting, so several changes in quick succession don't each
    // start one.
    const frame = requestAnimationFrame(() => list.current?.scrollToEnd({ animated: true }));
    return () => cancelAnimationFrame(frame);
  }, [isOpen, conversation, count, isKeyboardUp]);
  // Starts as true, so the first layout goes to the end before anything was scrolled. It is a ref
  // because it changes while scrolling and nothing rendered depends on it.
  const isAtEnd = useRef(true);
  return {
    ref: list,
    scrollEventThrottle: 16,
    onScroll: ({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }: ScrollEvent) => {
      // The distance from the lower edge of the view to the end of the content. With content of
      // 2000, a view of 600 and an offset of 1360 it is 40, which counts as the end; at an offset
      // of 1300 it is 100, and a change of layout leaves the reader there.
      isAtEnd.current = contentSize.height - contentOffset.y - layoutMeasurement.height <= NEAR_END;
    },
    // The field below grows with what one writes. Who reads further up stays there.
    onLayout: () => isAtEnd.current && list.current?.scrollToEnd({ animated: false }),
  };
}

const styles = StyleSheet.create({
  header: ({ theme }) => ({ flex: 1, flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  list: { flex: 1 },
  // Growing to the full height of the list gives the auto margin of the empty text room to centre
  // it; with many messages the content is simply longer than the view.
  messages: ({ theme }) => ({ flexGrow: 1, paddingHorizontal: LABS_PAD, paddingVertical: theme.spacing.lg }),
  empty: ({ theme, colors }) => ({
    margin: 'auto',
    fontSize: theme.fontSize.sm,
    color: colors['text-muted'],
  }),
});
