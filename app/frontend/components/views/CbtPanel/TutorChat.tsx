/*
 * Draws the conversation with the tutor and the line for writing to it. Messages, draft and busy
 * flags belong to the `tutor` object, which the chat and the composer both take as a prop, so
 * neither keeps state here. An empty chat offers a button that asks for an explanation; after that
 * the messages appear as bubbles, grouped into runs of the same role. An answer still arriving is
 * plain text and gets its math layout once it is complete.
 */
import { __iconData as sparkleIcon } from 'lucide-react-native/icons/sparkles';
import { memo } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { ChatBubble, chatBubbleText } from '#/components/ui/ChatBubble';
import { Icon } from '#/components/ui/Icon';
import { MathText } from '#/components/ui/MathText/MathText';
import { Text } from '#/components/ui/Text';
import { PanelComposer } from '#/components/views/SideBar/PanelComposer';
import type { TutorMessage } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { useContentWidth } from './contentWidth';
import { look, Section } from './parts';
import type { Tutor } from './useTutor';

/**
 * Taken off the content width to limit how wide math in an answer may become.
 */
const BUBBLE_EXTRAS = 36;
const LONGEST_QUESTION = 600;

export function SparkleHeading({ text }: { text: string }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.heading)}>
      <Icon as={sparkleIcon} size={14} />
      <Text style={styled(look.subHeading)}>{text}</Text>
    </View>
  );
}

export function TutorChat({ tutor }: { tutor: Tutor }) {
  const styled = useStyled();
  // `isBusy` holds back the buttons and is passed on by the composer, while `isAnswering` only
  // marks the last bubble as still being written.
  const { messages, isAnswering, isBusy } = tutor;
  // Keys are positions, so a growing answer keeps its bubble. A neighbour outside the list is
  // undefined and ends a run: for user, assistant, assistant, `first` is true, true, false and
  // `last` is true, false, true.
  return (
    <Section>
      <View style={styled(styles.head)}>
        <SparkleHeading text="Tutor" />
        {messages.length > 0 && !isBusy && (
          <Button
            variant="ghost"
            size="sm"
            accessibilityLabel="Start the chat over"
            testID="cbt-tutor-reset"
            onPress={tutor.startOver}
          >
            <Text>Start over</Text>
          </Button>
        )}
      </View>
      {messages.length === 0 ? (
        <Button
          variant="outline"
          size="sm"
          accessibilityLabel="Solve with AI"
          testID="cbt-explain"
          disabled={isBusy}
          onPress={tutor.explain}
        >
          <Icon as={sparkleIcon} />
          <Text>Solve with AI</Text>
        </Button>
      ) : (
        <View>
          {messages.map(({ role, content }, at) => (
            <TutorBubble
              key={at}
              role={role}
              content={content}
              first={messages[at - 1]?.role !== role}
              last={messages[at + 1]?.role !== role}
              streaming={isAnswering && role === 'assistant' && at === messages.length - 1}
            />
          ))}
        </View>
      )}
    </Section>
  );
}

interface TutorBubbleProps extends TutorMessage {
  first: boolean;
  last: boolean;
  /**
   * True for at most one bubble: the last message, and only if it is the assistant's.
   */
  streaming: boolean;
}

/**
 * While an answer grows, the earlier bubbles get equal props, and the memo spares them a new
 * render.
 */
const TutorBubble = memo(({ role, content, first, last, streaming }: TutorBubbleProps) => {
  const styled = useStyled();
  const width = useContentWidth();
  if (role === 'user') return <ChatBubble isMe showTail={first} runEnd={last} text={content} />;
  // Plain text during streaming avoids laying out a formula of which only half has arrived. Before
  // the first words "Thinking…" stands alone; afterwards a cursor mark follows the text.
  return (
    <ChatBubble
      fullWidth
      showHeader={first}
      showTail={first}
      runEnd={last}
      senderName="Tutor"
      avatarNode={
        <View style={styled(styles.avatar)}>
          <Icon as={sparkleIcon} size={14} />
        </View>
      }
      testID="cbt-ai-explanation"
    >
      <View style={styles.answer}>
        {streaming
          ? !!content && <Text style={styled(chatBubbleText)}>{content}</Text>
          : !!content && <MathText text={content} maxWidth={width - BUBBLE_EXTRAS} style={chatBubbleText} />}
        {streaming && <Text style={styled(look.meta)}>{content ? '▍' : 'Thinking…'}</Text>}
      </View>
    </ChatBubble>
  );
});

/**
 * The draft is read from and written to `tutor`, so the code behind `send` can reach it without
 * the composer passing it along.
 */
export function TutorComposer({ tutor }: { tutor: Tutor }) {
  return (
    <PanelComposer
      name="views:CbtPanel:composerLine"
      small
      text={tutor.draft}
      onChangeText={tutor.setDraft}
      placeholder={tutor.messages.length > 0 ? 'Ask about this question…' : 'Or ask something specific…'}
      maxLength={LONGEST_QUESTION}
      isBusy={tutor.isBusy}
      sendLabel="Send"
      onSend={tutor.send}
      testID="kbtrace-composer"
      inputTestID="cbt-tutor-input"
      sendTestID="cbt-tutor-send"
    />
  );
}

const styles = StyleSheet.create({
  heading: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.sm }),
  head: { minHeight: 32, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  avatar: ({ colors }) => ({
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 4,
    backgroundColor: colors.hover,
  }),
  answer: { flex: 1 },
});
