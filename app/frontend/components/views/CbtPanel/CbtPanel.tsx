/*
 * Chooses one of five views from the sitting's phase, the selected test and the correction under
 * review, and shows it in the side bar with a matching header. The phase comes from the sitting
 * store, while the selected test and reviewed question sit in named slots, so the bodies move the
 * panel along by writing to these and not by calling each other. Effects tied to the open state
 * and the user load the list, look for a sitting to pick up and leave the sitting when the user
 * changes. The rest keeps the scroll position and height steady while views replace one another.
 */
import { __iconData as backIcon } from 'lucide-react-native/icons/chevron-left';
import { memo, useCallback, useEffect, useRef } from 'react';
import { ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { guardDoubleTap } from '#/components/ui/DoubleTapGuard';
import { Icon } from '#/components/ui/Icon';
import { warmFormulas } from '#/components/ui/MathText/formulaImages';
import { Once } from '#/components/ui/Once';
import { PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import type { CbtCorrection, CbtExam, CbtResult, CbtSittingSetup } from '#/lib/cbt/records';
import { setVynData, useEngine, useVynDataState, useVynStringState, useVynValueState } from '#/native-package';
import { cbtStore, stopTutor, useMyCbts } from '#/state/cbtStore';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet } from '#/styling';
import { typeLabel } from './cbtTexts';
import { DetailBody } from './DetailBody';
import { refreshList } from './examList';
import { ListBody } from './ListBody';
import { QuestionPage } from './QuestionPage';
import { ResultBody } from './ResultBody';
import { REVIEW_OPEN, useResultView } from './resultView';
import { SittingBody } from './SittingBody';
import { leaveSitting, lookAgain, startSitting } from './sitting';
import { useSitting } from './sittingState';
import { Timer } from './Timer';
import { useReturnPlace } from './useReturnPlace';

/**
 * How old the list may be before opening the panel loads it again. A list loaded 10 s ago is kept;
 * one loaded 31 s ago is fetched anew.
 */
const FRESH_MS = 30_000;

interface CbtPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/**
 * `sitting` covers loading and submitting as well as running, and `question` is one correction
 * opened from the result.
 */
type ViewName = 'list' | 'detail' | 'sitting' | 'result' | 'question';

/** Computer-based tests, joined, sat and reviewed beside the canvas. */
export const CbtPanel = memo(({ openBind, onClose }: CbtPanelProps) => {
  const isOpen = useVynValueState(openBind) >= 1;
  // Only the id is kept and the test is looked up on each render, so a refreshed list shows at
  // once. An id no longer in the list gives no test, and an idle panel then falls back to the list
  // view.
  const [examId, setExamId] = useVynStringState('chrome:CbtPanel:exam', '');
  const exam = useMyCbts().find(({ id }) => id === examId);
  const phase = useSitting((state) => state.phase);
  const result = useSitting((state) => state.result);
  const reviewed = useVynDataState(REVIEW_OPEN);
  // The reviewed id counts only after submission and only if the result holds a correction for it.
  // A leftover id therefore leads to the result and not to an empty question page.
  const correction =
    phase === 'submitted' && reviewed
      ? result?.corrections?.find(({ questionId }) => questionId === reviewed)
      : undefined;
  const view = viewOf(phase, exam, correction);
  const resultView = useResultView(result);
  const { scroll, body, keepFieldInView } = useFieldInView();
  // While the next view loads, the panel stays under the finger: the second half of a double tap must not meet the
  // canvas, where it draws and closes the panel.
  const height = useRef(0);
  // Loading is told apart from the other sitting phases because only then is the previous view's
  // height held as a minimum.
  const isLoading = phase === 'loading';
  const { comeBack, scrollProps } = useReturnPlace(scroll, view === 'result');

  // biome-ignore lint/correctness/useExhaustiveDependencies: each view comes under the finger that called it
  useEffect(guardDoubleTap, [view, phase]);

  // The optional call below matters: the scroll view is not mounted while a question is under
  // review.
  const index = useSitting((state) => state.index);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each question is read from its top
  useEffect(() => scroll.current?.scrollTo({ y: 0, animated: false }), [index]);
  const isAsking = useSitting((state) => state.confirmSubmit);
  // What there is to choose from comes in beneath the question, where the panel may end.
  useEffect(() => {
    // Nothing is scrolled when the confirmation closes, so whoever goes back to answering stays
    // where they are.
    if (!isAsking) return;
    // Waits a frame so that the confirmation is laid out before the end is sought; scrolling at
    // once could stop at the old end.
    const frame = requestAnimationFrame(() => scroll.current?.scrollToEnd({ animated: false }));
    return () => cancelAnimationFrame(frame);
  }, [isAsking, scroll]);

  const { ref } = useEngine();
  // Two effects hang on this id. One reloads for the new user; the other returns `leaveSitting` as
  // its cleanup, so it runs when the id changes and also when the panel unmounts.
  const userId = useAuth().user?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever signs in here finds their own tests
  useEffect(() => {
    // A closed panel loads nothing. Opening it runs the rest, and so does a change of user while
    // it is open.
    if (!isOpen) return;
    warmFormulas(ref.current);
    void lookAgain();
    if (Date.now() - cbtStore.get('lastLoadedAt') > FRESH_MS) void refreshList();
  }, [isOpen, userId, ref]);

  // A sitting belongs to whoever began it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is left when the user changes
  useEffect(() => leaveSitting, [userId]);

  const start = useCallback(
    (id: string, setup?: CbtSittingSetup) => {
      // The result view can start a test too, so the id is set before the request; header and
      // detail view then speak of the test being sat.
      setExamId(id);
      // Not awaited: the view follows the phase in the sitting store, not this promise.
      void startSitting(id, setup);
    },
    [setExamId],
  );
  // Goes one level up: question to result, detail to list, and from a sitting or a result out of
  // the sitting, after which an idle phase shows the detail view if the test is still in the list.
  const goBack = () => {
    if (view === 'question') {
      stopTutor();
      // Called while the question is still the view, before the emptied slot brings the result
      // back.
      comeBack();
      setVynData(REVIEW_OPEN, '');
    } else if (view === 'detail') setExamId('');
    else leaveSitting();
  };

  return (
    <SideBar
      hug
      visible={isOpen}
      onClose={onClose}
      header={<Header view={view} exam={exam} result={result} correction={correction} onBack={goBack} />}
    >
      <Once when={isOpen}>
        {view === 'question' ? (
          <QuestionPage result={result!} c={correction!} onNav={(questionId) => setVynData(REVIEW_OPEN, questionId)} />
        ) : (
          <ScrollView
            key={view}
            {...scrollProps}
            ref={scroll}
            onLayout={({ nativeEvent }) => {
              // The loading view must not record its own height. If the detail view was 420 high,
              // 420 stays here and becomes the minimum until loading ends. The ref belongs to the
              // panel, so it outlives the scroll view, which is remounted for each view by its
              // key.
              if (!isLoading) height.current = nativeEvent.layout.height;
              void keepFieldInView();
            }}
            keyboardShouldPersistTaps="handled"
            style={[styles.scroll, isLoading && { minHeight: height.current }]}
          >
            <View ref={body} collapsable={false}>
              {view === 'list' && <ListBody onOpen={setExamId} />}
              {view === 'detail' && <DetailBody key={examId} exam={exam!} onStart={start} />}
              {view === 'sitting' && <SittingBody />}
              {view === 'result' && <ResultBody view={resultView} exam={exam} onStart={start} />}
            </View>
          </ScrollView>
        )}
      </Once>
    </SideBar>
  );
});

/**
 * The order of the checks matters. `submitted` is also not idle, so it has to be caught before the
 * second line, which takes loading, running and submitting together. The non-null assertions in
 * the panel rest on this function: `detail` implies a test and `question` a correction.
 */
function viewOf(phase: string, exam?: CbtExam, correction?: CbtCorrection): ViewName {
  if (phase === 'submitted') return correction ? 'question' : 'result';
  if (phase !== 'idle') return 'sitting';
  return exam ? 'detail' : 'list';
}

interface HeaderProps {
  view: ViewName;
  exam?: CbtExam;
  result: CbtResult | null;
  correction?: CbtCorrection;
  onBack(): void;
}

/**
 * Reads the phase itself because `sitting` alone does not say whether Back may be offered: it is
 * there while loading, but not while running or submitting.
 */
function Header({ view, exam, result, correction, onBack }: HeaderProps) {
  const phase = useSitting((state) => state.phase);
  const type = exam ? typeLabel(exam.type) : '';
  if (view === 'list') return <PanelTitles title="CBT" subtitle="Computer-based tests" />;
  // While the clock runs the timer is shown and there is no Back button, so a stray tap in the
  // header cannot leave the sitting.
  if (phase === 'running') {
    return (
      <>
        <PanelTitles title={exam?.name ?? 'CBT'} subtitle="Use the canvas as rough paper" />
        <Timer />
      </>
    );
  }
  // Corrections count from 0, so index 0 of 12 reads "Question 1 of 12". For a test that is not in
  // the list, the title under review takes the name stored with the result.
  return (
    <>
      {phase !== 'submitting' && (
        <Button variant="ghost" size="icon-sm" accessibilityLabel="Back" testID="cbt-back" onPress={onBack}>
          <Icon as={backIcon} size={18} />
        </Button>
      )}
      {correction ? (
        <PanelTitles
          title={`Question ${correction.index + 1} of ${result?.corrections?.length ?? 0}`}
          subtitle={`${exam?.name ?? result?.examName ?? ''} · review`}
        />
      ) : (
        <PanelTitles title={exam?.name ?? 'CBT'} subtitle={view === 'result' ? 'Result' : type} />
      )}
    </>
  );
}

/**
 * Without growing, the scroll view is only as tall as its content, which lets the panel hug it;
 * shrinking makes it scroll once the panel can get no taller.
 */
const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
});
