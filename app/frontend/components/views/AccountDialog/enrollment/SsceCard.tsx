/*
 * One card serves two exams, with `type` selecting the title, the number's label and the record
 * field behind it. The form is the saved record overlaid with what the user has changed, and
 * saving sends the whole form before letting go of those changes. Without a record there is just
 * the form. With one, the card shows the stored details and the subject editor, and keeps the form
 * for as long as the details are incomplete.
 */
import { View } from 'react-native';
import type { EnrollmentRecord } from '#/lib/account/enrollment';
import { useVynBoolState, useVynJsonState } from '#/native-package';
import { useStyled } from '#/styling';
import { Card, Field, Grid, KV, SelectField, sh } from '../blocks';
import { tell } from '../tell';
import { withoutSaved } from '../texts';
import { saveEnrollment, useEnrollmentResults } from './enrollmentStore';
import { RemoveButton, SaveButton } from './examButtons';
import { EXAM_YEARS, SSCE_SUBJECTS } from './exams';
import { SubjectEditor } from './SubjectEditor';
import { YEAR_OPTIONS } from './UtmeCard';

/**
 * `numberKey` names the record field both for reading and for saving, so the rest of the card
 * needs no branches per exam.
 */
const EXAMS = {
  waec: { title: 'WAEC', numberLabel: 'Examination number', numberKey: 'examinationNumber' },
  neco: { title: 'NECO', numberLabel: 'Registration number', numberKey: 'registrationNumber' },
} as const;

const SERIES = [
  { value: 'May/June', label: 'May/June (school)' },
  { value: 'Nov/Dec', label: 'Nov/Dec (private)' },
];

interface ExamForm {
  number: string;
  year: string;
  series: string;
}

interface SsceCardProps {
  type: keyof typeof EXAMS;
  /** The record, if there is one. */
  e?: EnrollmentRecord;
}

/** A school-leaving exam, entered by hand. */
export function SsceCard({ type, e }: SsceCardProps) {
  const styled = useStyled();
  const { title, numberLabel, numberKey } = EXAMS[type];
  // Called before the early return, as hooks must be, and so also without a record.
  const rows = useEnrollmentResults(e?.id);
  /** What was changed in the form; the rest is as the record says. */
  const [typed, setTyped] = useVynJsonState<Partial<ExamForm>>(`views:Enrol:${type}Form`, {});
  const [isSaving, setSaving] = useVynBoolState(`views:Enrol:${type}Saving`, false);
  // The changes are spread last and win even when empty: with "A1" stored and the field cleared,
  // the form holds "". A missing or empty year or series falls back to the first option, and that
  // default is sent on saving even if the user never touched it.
  const form: ExamForm = {
    number: e?.[numberKey] ?? '',
    year: e?.examYear || EXAM_YEARS[0]!,
    series: e?.examType || SERIES[0]!.value,
    ...typed,
  };
  // Merges into the latest state, so two changes made before a render are both kept.
  const change = (key: keyof ExamForm) => (text: string) => setTyped((now) => ({ ...now, [key]: text }));

  // After a failure the changes stay in the form for another try. After success they are dropped
  // by comparing the current changes with `form` as it was sent, because the user may have typed
  // on during the request.
  const save = async () => {
    setSaving(true);
    // Only the number is free text and gets trimmed. The status is `active` on every save, so a
    // pending record is sent as active.
    const record = { [numberKey]: form.number.trim(), examYear: form.year, examType: form.series, status: 'active' };
    if (await tell(saveEnrollment(type, record), { done: `${title} details saved` })) {
      setTyped((now) => withoutSaved(now, form));
    }
    setSaving(false);
  };

  // Case doesn't matter, and a record without a status isn't pending.
  const isPending = e?.status?.toLowerCase() === 'pending';
  // Built once for both returns below: the card without a record and the incomplete one.
  const fields = (
    <Grid>
      <Field
        label={numberLabel}
        value={form.number}
        onChangeText={change('number')}
        placeholder="Enter it"
        testID={e ? undefined : `${type}-num`}
      />
      <SelectField label="Exam year" value={form.year} onValueChange={change('year')} options={YEAR_OPTIONS} />
      <SelectField label="Type" value={form.series} onValueChange={change('series')} options={SERIES} />
    </Grid>
  );
  if (!e) {
    return (
      <Card
        title={title}
        description={`Your ${title} registration and grades, entered by hand (the slip reader for ${title} is not available yet).`}
      >
        {fields}
        <View style={styled(sh.actions)}>
          <SaveButton label={`Add ${title} details`} testID={`${type}-save`} isSaving={isSaving} onPress={save} />
        </View>
      </Card>
    );
  }
  // An active record without a number is still incomplete, so the form stays until one is saved.
  const isIncomplete = isPending || !e[numberKey];
  return (
    <Card
      title={title}
      description={`${e.examYear ?? ''} ${e.examType ?? ''}${isPending ? ' · pending — add your number and grades' : ''}`}
    >
      <View style={styled(sh.rows)}>
        <KV label={numberLabel} value={e[numberKey]} />
        <KV label="Exam year" value={e.examYear} />
        <KV label="Type" value={e.examType} />
        <KV label="Status" value={e.status} />
      </View>
      {isIncomplete && fields}
      <SubjectEditor e={e} rows={rows} mode="grade" subjects={SSCE_SUBJECTS} max={9} />
      <View style={styled(sh.actions)}>
        <RemoveButton type={type} label={`Remove ${title} enrollment`} done={`${title} enrollment removed`} />
        {isIncomplete && (
          <SaveButton
            label="Save details"
            accessibilityLabel={`Save ${title} details`}
            isSaving={isSaving}
            onPress={save}
          />
        )}
      </View>
    </Card>
  );
}
