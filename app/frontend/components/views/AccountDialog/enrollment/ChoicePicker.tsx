/*
 * Searches institutions as the user types, then the courses of the one picked, and saves the
 * result as the choice of the given order. Whether an institution is held decides which of the two
 * steps is drawn. Both steps use the same delayed search hook, whose answers land in state kept
 * under keys that contain the order, so pickers for different orders don't mix. Picking a course,
 * or taking the institution alone, leads to `save`, and the parent hears of it only after success.
 */
import { useEffect } from 'react';
import { Pressable, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Input } from '#/components/ui/Input';
import { Text } from '#/components/ui/Text';
import type { InstitutionRecord, ProgrammeRecord } from '#/lib/account/enrollment';
import { useVynBoolState, useVynJsonState, useVynStringState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { Empty, sh } from '../blocks';
import { tell } from '../tell';
import { type ChoiceOrder, ORDINALS } from './choiceOrders';
import { institutionProgrammes, searchInstitutions, setChoice } from './enrollmentStore';

/**
 * Milliseconds without a change to the query before the search is sent.
 */
const INSTITUTION_PAUSE = 300;
const COURSE_PAUSE = 250;
/**
 * Measured after trimming: "U " is still too short, "UI" is searched.
 */
const SHORTEST_QUERY = 2;

interface ChoicePickerProps {
  order: ChoiceOrder;
  /** A choice was saved. */
  onDone(): void;
}

/** First the school, then one of its courses. */
export function ChoicePicker({ order, onDone }: ChoicePickerProps) {
  const styled = useStyled();
  // For order 2 and the name `q` this gives `views:Enrol:pick:2:q`.
  const slot = (name: string) => `views:Enrol:pick:${order}:${name}`;
  const [query, setQuery] = useVynStringState(slot('q'), '');
  const [hits, setHits] = useVynJsonState<InstitutionRecord[]>(slot('hits'), []);
  // Null means the first step. Setting it back to null returns to the institution list with its
  // query as it was left, because that text is held here and not in the step that gets unmounted.
  const [institution, setInstitution] = useVynJsonState<InstitutionRecord | null>(slot('inst'), null);
  const [courseQuery, setCourseQuery] = useVynStringState(slot('pq'), '');
  const [isBusy, setBusy] = useVynBoolState(slot('busy'), false);

  // `programmeId` is null when the institution is saved without a course. A second press while a
  // save is running does nothing; this guard matters for the course rows, which, unlike the button
  // below them, are not disabled while busy.
  const save = async (programmeId: string | null) => {
    if (!institution || isBusy) return;
    setBusy(true);
    const isSaved = await tell(setChoice(order, institution.id, programmeId), {
      done: `${ORDINALS[order]} choice saved`,
    });
    // Reset before `onDone`, which may close and unmount this picker. After a failed save the
    // picker stays open with the institution still picked, ready for another try.
    setBusy(false);
    if (isSaved) onDone();
  };

  return (
    <View style={styled(sh.card)}>
      {institution ? (
        <CourseStep
          key={institution.id}
          slot={slot('progs')}
          institution={institution}
          query={courseQuery}
          onQuery={setCourseQuery}
          isBusy={isBusy}
          onChange={() => setInstitution(null)}
          onSave={(programmeId) => void save(programmeId)}
        />
      ) : (
        <InstitutionStep
          testID={`choice-${order}-search`}
          query={query}
          onQuery={setQuery}
          hits={hits}
          onHits={setHits}
          onPick={setInstitution}
        />
      )}
    </View>
  );
}

/** Asks once typing has rested; an answer to an earlier question counts no more. */
function useSearch<T>(
  query: string,
  pause: number,
  find: (query: string) => Promise<T[]>,
  onFound: (found: T[]) => void,
) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the functions only serve the query
  useEffect(() => {
    // Two guards are needed. Clearing the timer stops a search that hasn't been sent; this flag
    // drops the answer to one that has. If "Iba" is already being looked up when "Ibad" is typed,
    // the late answer for "Iba" can't overwrite the newer list.
    let isWanted = true;
    const timer = setTimeout(async () => {
      // A failed search counts as an empty result, so the step shows its "no match" text and no
      // error.
      const found = await find(query).catch(() => []);
      if (isWanted) onFound(found);
    }, pause);
    // Runs before the next query's effect and also on unmount, so no answer arrives for a step
    // that has gone.
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [query]);
}

interface InstitutionStepProps {
  testID: string;
  query: string;
  onQuery(query: string): void;
  hits: InstitutionRecord[];
  onHits(hits: InstitutionRecord[]): void;
  onPick(institution: InstitutionRecord): void;
}

function InstitutionStep({ testID, query, onQuery, hits, onHits, onPick }: InstitutionStepProps) {
  // The search follows the trimmed text, so adding a space at the end doesn't send it again.
  const wanted = query.trim();
  const isShort = wanted.length < SHORTEST_QUERY;
  // Empties the list at once when the query becomes too short, without waiting for the search
  // pause. `onHits` has to keep its identity between renders: a new function each time would rerun
  // this and set a fresh array while the query is short.
  useEffect(() => {
    if (isShort) onHits([]);
  }, [isShort, onHits]);
  useSearch(wanted, INSTITUTION_PAUSE, async (text) => (isShort ? [] : searchInstitutions(text)), onHits);
  return (
    <>
      <Input
        size="sm"
        value={query}
        onChangeText={onQuery}
        placeholder="Search institutions (e.g. UNILAG, Ibadan)"
        autoCorrect={false}
        testID={testID}
      />
      {hits.map((hit) => (
        <PickRow
          key={hit.id}
          title={hit.title}
          sub={[hit.state, hit.type, hit.ownership].filter(Boolean).join(' · ')}
          onPress={() => onPick(hit)}
        />
      ))}
      {!isShort && hits.length === 0 && <Empty text="No institution matches." />}
    </>
  );
}

interface CourseStepProps {
  /**
   * The whole state key for the course list, already built by the parent.
   */
  slot: string;
  institution: InstitutionRecord;
  query: string;
  onQuery(query: string): void;
  isBusy: boolean;
  /** Back to the institutions. */
  onChange(): void;
  onSave(programmeId: string | null): void;
}

function CourseStep({ slot, institution, query, onQuery, isBusy, onChange, onSave }: CourseStepProps) {
  const styled = useStyled();
  const [courses, setCourses] = useVynJsonState<ProgrammeRecord[]>(slot, []);
  // The hook reruns on the query alone. A different institution reaches it because the parent keys
  // this step by the institution's id, which mounts it anew and starts a new search. An empty
  // query is sent too, unlike in the institution step, so courses are asked for before anything is
  // typed.
  useSearch(query.trim(), COURSE_PAUSE, (text) => institutionProgrammes(institution.id, text), setCourses);
  return (
    <>
      <View style={styled(sh.row)}>
        <Text numberOfLines={1} style={styled([sh.pickTitle, styles.title])}>
          {institution.title}
        </Text>
        <Button variant="ghost" size="xs" accessibilityLabel="Pick another institution" onPress={onChange}>
          <Text style={styled(sh.btnMuted)}>Change</Text>
        </Button>
      </View>
      <Input
        size="sm"
        value={query}
        onChangeText={onQuery}
        placeholder="Search courses at this institution"
        autoCorrect={false}
      />
      {courses.map((course) => (
        <PickRow
          key={course.id}
          title={course.title}
          sub={[course.department, course.duration].filter(Boolean).join(' · ')}
          onPress={() => onSave(course.id)}
        />
      ))}
      {courses.length === 0 && <Empty text="No course matches — you can save the institution alone." />}
      <View style={styled(sh.actions)}>
        <Button
          variant="outline"
          size="xs"
          accessibilityLabel="Save institution without a course"
          disabled={isBusy}
          onPress={() => onSave(null)}
        >
          <Text>Save institution only</Text>
        </Button>
      </View>
    </>
  );
}

/**
 * `sub` may be empty, when none of its parts are known; its line is then left out.
 */
function PickRow({ title, sub, onPress }: { title: string; sub: string; onPress(): void }) {
  const styled = useStyled();
  return (
    <Pressable role="button" onPress={onPress} style={styles.pick}>
      <Text numberOfLines={1} style={styled(sh.pickTitle)}>
        {title}
      </Text>
      {!!sub && (
        <Text numberOfLines={1} style={styled(sh.hint)}>
          {sub}
        </Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  title: { flex: 1 },
  pick: { paddingVertical: 6, gap: 2 },
});
