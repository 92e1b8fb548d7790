/*
 * Lets a signed-in user add a test by its access code and lists the tests they have, each as a
 * card with its status. The list comes from the shared test store, while its busy flag and error
 * come from slots that belong to the list loading code, so a refresh started elsewhere shows here
 * too. Joining and tapping a card end the same way, by passing an id to `onOpen`, and the panel
 * takes it from there.
 */
import { __iconData as joinIcon } from 'lucide-react-native/icons/log-in';
import { __iconData as refreshIcon } from 'lucide-react-native/icons/refresh-cw';
import { Pressable, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import type { CbtExam } from '#/lib/cbt/records';
import { useVynBoolState, useVynDataState, useVynStringState, useVynValueState } from '#/native-package';
import { joinCbt, useMyCbts } from '#/state/cbtStore';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';
import { describeApiError, typeLabel } from './cbtTexts';
import { LIST_BUSY, LIST_ERROR, refreshList, useExamClock } from './examList';
import { type CbtStatus, statusLine } from './examStatus';
import { FAILED, look, RIGHT, Section } from './parts';

/**
 * Shorter input leaves the join button disabled, so three characters send no request.
 */
const SHORTEST_CODE = 4;
/**
 * Input is cut to this length as it is typed or pasted, after the spaces are gone.
 */
const LONGEST_CODE = 8;
/**
 * Subjects named on a card before the rest become an ellipsis.
 */
const NAMED_SUBJECTS = 3;

interface OpenProps {
  onOpen(examId: string): void;
}

/** Joining a test by its code, and the tests joined so far. */
export function ListBody({ onOpen }: OpenProps) {
  const styled = useStyled();
  const exams = useMyCbts();
  // One clock reading serves all the cards, so their statuses are judged at the same moment.
  const now = useExamClock(exams);
  // The slot holds a number, with 1 or more meaning a load is under way. Cards already there stay
  // visible meanwhile; only the notice about an empty list is held back until loading ends.
  const isBusy = useVynValueState(LIST_BUSY) >= 1;
  const error = useVynDataState(LIST_ERROR);
  const refresh = (
    <Button
      variant="ghost"
      size="icon-xs"
      accessibilityLabel="Refresh my CBTs"
      testID="cbt-refresh"
      disabled={isBusy}
      onPress={refreshList}
    >
      <Icon as={refreshIcon} size={14} color={({ colors }) => colors['text-muted']} />
    </Button>
  );
  return (
    <>
      <JoinForm onOpen={onOpen} />
      <Section title={`My CBTs · ${exams.length}`} aside={refresh}>
        {isBusy && (
          <Text testID="cbt-list-busy" style={styled(look.meta)}>
            Loading your CBTs…
          </Text>
        )}
        {!!error && (
          <Text testID="cbt-list-error" style={styled(look.warning)}>
            {error}
          </Text>
        )}
        {exams.length === 0 && !isBusy && (
          <Text style={styled(look.body)}>No CBTs yet. Join one with its access code.</Text>
        )}
        {exams.map((exam) => (
          <CbtCard key={exam.id} exam={exam} status={statusLine(exam, now)} onOpen={onOpen} />
        ))}
      </Section>
    </>
  );
}

/**
 * Guests see the form with its field and button disabled and a way to sign in, so they learn what
 * an account would give them.
 */
function JoinForm({ onOpen }: OpenProps) {
  const styled = useStyled();
  const { user, signIn } = useAuth();
  // An anonymous account is a user object too, so checking for a missing user would not be enough.
  const isGuest = !user || user.isAnonymous;
  const [code, setCode] = useVynStringState('views:CbtPanel:code', '');
  const [isJoining, setJoining] = useVynBoolState('views:CbtPanel:joining', false);
  const [error, setError] = useVynStringState('views:CbtPanel:joinError', '');
  // Guards the button and `join` alike: signed in, no request under way and at least four
  // characters.
  const isReady = !isGuest && !isJoining && code.length >= SHORTEST_CODE;

  const join = async () => {
    // The keyboard's go key calls this directly and knows nothing of the disabled button, so the
    // check is repeated here. It also stops a second request while one is running.
    if (!isReady) return;
    setJoining(true);
    // Clears the last failure first, so an old message does not stand beside a new attempt.
    setError('');
    try {
      // Capitals are forced here because `autoCapitalize` only guides an on-screen keyboard; a
      // pasted or typed "ab12" is sent as "AB12".
      const exam = await joinCbt(code.toUpperCase());
      // Emptied only after success. A failed code stays in the field, where it can be corrected.
      setCode('');
      toast(`Added ${exam.name}`);
      onOpen(exam.id);
    } catch (failure) {
      setError(describeApiError(failure));
    } finally {
      // Runs on both paths; without it one failure would leave the form locked.
      setJoining(false);
    }
  };
  return (
    <Section title="Join a CBT">
      <Text style={styled(look.body)}>
        Enter the access code from your teacher or exam body. The CBT is added to your list.
      </Text>
      <View style={styled(styles.joinRow)}>
        <Input
          value={code}
          onChangeText={(text) => setCode(text.replace(/\s/g, '').slice(0, LONGEST_CODE))}
          placeholder="Access code"
          autoCapitalize="characters"
          autoCorrect={false}
          returnKeyType="go"
          onSubmitEditing={join}
          editable={!isGuest}
          testID="cbt-code"
          style={styled([styles.code, !!code && styles.spaced])}
        />
        <Button
          size="icon"
          variant="secondary"
          accessibilityLabel="Join CBT"
          testID="cbt-join"
          disabled={!isReady}
          onPress={join}
        >
          <Icon as={joinIcon} />
        </Button>
      </View>
      {isJoining && (
        <Text testID="cbt-joining" style={styled(look.meta)}>
          Joining…
        </Text>
      )}
      {isGuest && (
        <View style={styled(styles.guest)}>
          <Text style={styled([look.warning, styles.grows])}>Sign in to join and sit CBTs — guests can't.</Text>
          <Button size="sm" testID="cbt-signin" onPress={signIn}>
            <Text>Sign in</Text>
          </Button>
        </View>
      )}
      {!!error && (
        <Text testID="cbt-join-error" style={styled(look.warning)}>
          {error}
        </Text>
      )}
    </Section>
  );
}

interface CbtCardProps extends OpenProps {
  exam: CbtExam;
  /**
   * Worked out by the list and passed in, so the card needs no clock of its own.
   */
  status: CbtStatus;
}

function CbtCard({ exam, status, onOpen }: CbtCardProps) {
  const styled = useStyled();
  const names = (exam.subjects ?? []).map(({ name }) => name);
  // Four subjects become "English, Physics, Art…", while exactly three are listed without the
  // ellipsis.
  const subjects = names.slice(0, NAMED_SUBJECTS).join(', ') + (names.length > NAMED_SUBJECTS ? '…' : '');
  // A test without subjects gives an empty last entry, which is filtered out so that the line does
  // not end in a dot.
  const facts = [typeLabel(exam.type), `${exam.totalQuestions} questions`, `${exam.duration} min`, subjects];
  return (
    <Pressable
      role="button"
      accessibilityLabel={`${exam.name} — open`}
      testID={`cbt-card-${exam.id}`}
      onPress={() => onOpen(exam.id)}
      style={({ pressed }) => styled([styles.card, pressed && styles.pressed])}
    >
      <View style={styled(styles.cardHead)}>
        <Text numberOfLines={1} style={styled(styles.name)}>
          {exam.name}
        </Text>
        <View style={styled([styles.badge, tones[status.tone]])}>
          <Text style={styled([styles.badgeText, textTones[status.tone]])}>{status.text}</Text>
        </View>
      </View>
      <Text style={styled(look.meta)}>{facts.filter(Boolean).join(' · ')}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  joinRow: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.md }),
  // The wide `spaced` style is added only once there is a code, so the placeholder keeps its
  // normal spacing.
  code: ({ theme }) => ({ flex: 1, textAlign: 'center', fontWeight: theme.fontWeight.semibold }),
  spaced: { letterSpacing: 6 },
  guest: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  grows: { flex: 1 },
  card: ({ theme, colors }) => ({
    gap: theme.spacing.xs,
    padding: theme.spacing.lg,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
  }),
  pressed: ({ colors }) => ({ backgroundColor: colors.hover }),
  // Wrapping lets the badge drop to a second line when name and status do not fit side by side.
  cardHead: ({ theme }) => ({ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: theme.spacing.sm }),
  // Growing pushes the badge to the far end of the row, and shrinking lets a long name be cut to
  // its one line.
  name: ({ theme, colors }) => ({
    flexGrow: 1,
    flexShrink: 1,
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  badge: ({ theme }) => ({
    paddingHorizontal: theme.spacing.sm,
    paddingVertical: 2,
    borderRadius: theme.borderRadius.sm,
  }),
  badgeText: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.medium,
    fontVariant: ['tabular-nums'],
    color: colors.text,
  }),
});

/**
 * Looked up by the status tone, so a new tone needs an entry here, in `textTones` and among the
 * button labels of the detail view.
 */
const tones = StyleSheet.create({
  ready: ({ colors }) => ({ backgroundColor: colors.hover }),
  live: ({ colors }) => ({ backgroundColor: colors['active-foreground'] }),
  done: { backgroundColor: RIGHT },
  locked: { backgroundColor: FAILED },
});

/**
 * Applied after `badgeText` so that it overrides the colour there. `ready` is empty because its
 * pale badge keeps the normal text colour.
 */
const textTones = StyleSheet.create({
  ready: {},
  live: ({ colors }) => ({ color: colors.surface }),
  done: { color: '#fff' },
  locked: { color: '#fff' },
});
