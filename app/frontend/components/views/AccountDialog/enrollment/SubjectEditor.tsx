/*
 * Edits the subjects of one exam record, either as scores or as grades. Adding, changing and
 * removing each go straight to the store as a request of their own, so there is no common save
 * button. A subject is added with a starting value, which the user then corrects in its row.
 * Grades are saved as soon as they are picked; scores are held as typed text until the field is
 * submitted or left.
 */
import { __iconData as deleteIcon } from 'lucide-react-native/icons/trash';
import { useRef } from 'react';
import { View } from 'react-native';
import { guardDoubleTap } from '#/components/ui/DoubleTapGuard';
import { IconButton } from '#/components/ui/IconButton';
import { Input, keepFocus } from '#/components/ui/Input';
import { Text } from '#/components/ui/Text';
import type { EnrollmentRecord, EnrollmentResult } from '#/lib/account/enrollment';
import { useVynJsonState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { say } from '../AccountToaster';
import { Empty, Grid, SelectField, sh } from '../blocks';
import { tell } from '../tell';
import { deleteResult, hasResult, upsertResult } from './enrollmentStore';
import { type ExamSubject, SSCE_GRADES } from './exams';

/** Scores for the UTME, grades for the others. */
type Mode = 'score' | 'grade';

const GRADES = SSCE_GRADES.map((grade) => ({ value: grade, label: grade }));

interface SubjectEditorProps {
  e: EnrollmentRecord;
  rows: EnrollmentResult[];
  mode: Mode;
  subjects: readonly ExamSubject[];
  /**
   * The picker disappears when the rows and the additions under way reach this number together.
   */
  max: number;
}

/** The subjects of an exam, and a picker for more of them. */
export function SubjectEditor({ e, rows, mode, subjects, max }: SubjectEditorProps) {
  const styled = useStyled();
  /** On their way to the server: not offered a second time. */
  const [adding, setAdding] = useVynJsonState<string[]>(`views:Enrol:add:${e.id}`, []);
  // With MTH in a row and ENG being added, neither is offered. Without `adding`, ENG could be
  // picked again before its row arrives.
  const taken = new Set([...rows.map(({ subjectCode }) => subjectCode), ...adding]);
  const add = async (code: string) => {
    const subject = subjects.find((each) => each.code === code);
    // A code that isn't in `subjects` is ignored.
    if (!subject) return;
    // Set before the request, so the picker and the count against `max` react at once.
    setAdding((codes) => [...codes, code]);
    // A starting value for the new row, C6 or 0, not something the user entered.
    const value = mode === 'grade' ? { grade: 'C6' } : { score: 0 };
    await tell(upsertResult(e, subject, value), { failed: 'Not added: ' });
    // Taken off after a failure as well, which puts the subject back in the picker.
    setAdding((codes) => codes.filter((each) => each !== code));
  };
  const remove = (row: EnrollmentResult) => {
    // The next row moves up under the finger: a double tap must not take that one too.
    guardDoubleTap();
    void tell(deleteResult(e.id, row.id), { failed: '' });
  };
  return (
    <View style={styled(styles.editor)}>
      <Text style={styled(sh.label)}>Subjects</Text>
      {rows.length === 0 && (
        <Empty
          text={mode === 'score' ? 'No subjects yet — add your four UTME subjects.' : 'No grades yet — add a subject.'}
        />
      )}
      {rows.map((row) => (
        <SubjectRow key={row.id} e={e} r={row} mode={mode} onRemove={() => remove(row)} />
      ))}
      {rows.length + adding.length < max && (
        <Grid>
          <SelectField
            label="Add a subject"
            value=""
            placeholder="Pick a subject…"
            onValueChange={(code) => void add(code)}
            options={subjects
              .filter(({ code }) => !taken.has(code))
              .map(({ code, name }) => ({ value: code, label: name }))}
          />
        </Grid>
      )}
    </View>
  );
}

interface SubjectRowProps {
  e: EnrollmentRecord;
  r: EnrollmentResult;
  mode: Mode;
  onRemove(): void;
}

function SubjectRow({ e, r, mode, onRemove }: SubjectRowProps) {
  const styled = useStyled();
  // A row without a code gets one from its name: "Biology" gives "BIO". The updates below also
  // pass `r.id`, which `add` leaves out because it has no row yet.
  const subject = { name: r.subjectName, code: r.subjectCode || r.subjectName.slice(0, 3).toUpperCase() };
  return (
    <View style={styled(sh.row)}>
      <Text numberOfLines={1} style={styles.name}>
        {r.subjectName}
      </Text>
      {mode === 'grade' ? (
        <SelectField
          label=""
          accessibilityLabel={`Grade in ${r.subjectName}`}
          value={r.grade ?? ''}
          placeholder="Grade"
          options={GRADES}
          onValueChange={(grade) => void tell(upsertResult(e, subject, { grade }, r.id))}
          style={styles.grade}
        />
      ) : (
        <ScoreField e={e} r={r} save={(score) => tell(upsertResult(e, subject, { score }, r.id))} />
      )}
      <IconButton
        icon={deleteIcon}
        size="sm"
        accessibilityLabel={`Remove ${r.subjectName}`}
        // What was typed goes with the subject.
        {...keepFocus}
        onPress={onRemove}
      />
    </View>
  );
}

interface ScoreFieldProps extends Pick<SubjectRowProps, 'e' | 'r'> {
  save(score: number): Promise<unknown>;
}

/** Shows the stored score, but for what is typed until that is saved. */
function ScoreField({ e, r, save }: ScoreFieldProps) {
  // Null means untouched, so the stored score shows. An empty string is an edit: the field stays
  // blank and doesn't jump back while the user clears it.
  const [typed, setTyped] = useVynJsonState<string | null>(`views:Enrol:score:${r.id}`, null);
  // Leaving the field follows the submit key.
  const saving = useRef<string | null>(null);
  const commit = async () => {
    // Stops in three cases: nothing was typed, the same text is already being saved because submit
    // and blur both call this, or the subject was removed while its field had focus, where saving
    // could bring it back.
    if (typed === null || typed === saving.current || !hasResult(e.id, r.id)) return;
    // Reads the leading whole number: "7.9" gives 7, and an empty field gives NaN.
    const score = Number.parseInt(typed, 10);
    // The negated range also catches NaN, for which every comparison is false; testing for below 0
    // or above 100 would let it through.
    if (!(score >= 0 && score <= 100)) say('A UTME subject score is 0 to 100');
    else if (score !== r.score) {
      // A ref and not state, because the blur may come before another render and must see this at
      // once.
      saving.current = typed;
      await save(score);
      saving.current = null;
    }
    // Clears only the text this call dealt with. If "75" was sent and the field now says "78",
    // that newer text stays. A rejected entry such as "120" is cleared too, so the stored score
    // returns.
    setTyped((now) => (now === typed ? null : now));
  };
  return (
    <Input
      size="sm"
      value={typed ?? String(r.score ?? '')}
      onChangeText={setTyped}
      onBlur={commit}
      onSubmitEditing={commit}
      keyboardType="numeric"
      placeholder="0"
      accessibilityLabel={`Score in ${r.subjectName}`}
      style={styles.score}
    />
  );
}

const styles = StyleSheet.create({
  editor: ({ theme }) => ({ gap: theme.spacing.md }),
  name: { flex: 1 },
  grade: { flexGrow: 0, flexShrink: 0, flexBasis: 96, minWidth: 96 },
  score: { width: 72, textAlign: 'center' },
});
