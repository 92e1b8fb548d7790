/*
 * Shows a person's JAMB registration in the account dialog, or a form to create one as long as no
 * record is passed in. The record comes from the caller, while its subject rows are read from the
 * enrollment store by the record's id. The form keeps its draft in keyed Vyn state and hands it to
 * saveEnrollment, which reloads the store once the server has taken it. A caller that takes the
 * record from that store then sees the filled card in place of the form.
 */
import { View } from 'react-native';
import type { EnrollmentRecord } from '#/lib/account/enrollment';
import { useVynBoolState, useVynStringState } from '#/native-package';
import { useStyled } from '#/styling';
import { Card, Field, Grid, Hint, KV, SelectField, sh } from '../blocks';
import { tell } from '../tell';
import { saveEnrollment, useEnrollmentResults } from './enrollmentStore';
import { RemoveButton, SaveButton, UploadButton } from './examButtons';
import { EXAM_YEARS, UTME_SUBJECTS } from './exams';
import { SubjectEditor } from './SubjectEditor';

export const YEAR_OPTIONS = EXAM_YEARS.map((year) => ({ value: year, label: year }));

export function UtmeCard({ e }: { e?: EnrollmentRecord }) {
  const styled = useStyled();
  // Called before the early return, since React needs the same hooks in the same order on each
  // render. An undefined id falls back to a shared empty list.
  const rows = useEnrollmentResults(e?.id);
  if (!e) return <NewUtmeCard />;
  // A row without a score adds 0 but still counts as a subject: 60, null and 55 show as 115 across
  // 3 subjects.
  const total = rows.reduce((sum, { score }) => sum + (score ?? 0), 0);
  const names = [e.firstName, e.lastName].filter(Boolean).join(' ');
  return (
    <Card
      title="JAMB (UTME)"
      description={`${e.examYear ?? ''} · ${e.registrationNumber || 'no registration number'}`}
      right={<UploadButton kind="utme" label="Re-read slip" />}
    >
      <View style={styled(sh.rows)}>
        <KV label="Candidate" value={e.candidateName || names} />
        <KV label="Registration number" value={e.registrationNumber} />
        <KV label="Exam year" value={e.examYear} />
        <KV label="State of origin" value={e.stateOfOrigin} />
        <KV label="Status" value={e.status} />
      </View>
      <SubjectEditor e={e} rows={rows} mode="score" subjects={UTME_SUBJECTS} max={4} />
      <Hint text={`Total ${total} / 400 across ${rows.length} subject${rows.length === 1 ? '' : 's'}.`} />
      <View style={styled(sh.actions)}>
        <RemoveButton type="utme" label="Remove JAMB enrollment" done="JAMB enrollment removed" />
      </View>
    </Card>
  );
}

function NewUtmeCard() {
  const styled = useStyled();
  const [number, setNumber] = useVynStringState('views:Enrol:utmeReg', '');
  // The list starts with the current year, so that is the default, and its fixed length of 20
  // makes the assertion hold.
  const [examYear, setYear] = useVynStringState('views:Enrol:utmeYear', EXAM_YEARS[0]!);
  const [isSaving, setSaving] = useVynBoolState('views:Enrol:utmeSaving', false);
  // Spaces alone trim to nothing, which keeps the save button disabled.
  const registrationNumber = number.trim();
  const save = async () => {
    // Disables the button while the request runs, so a second press does not post again.
    setSaving(true);
    const record = { registrationNumber, examYear, examType: 'UTME', status: 'active' };
    await tell(saveEnrollment('utme', record), { done: 'JAMB details saved' });
    setSaving(false);
  };
  return (
    <Card
      title="JAMB (UTME)"
      description="Upload your registration slip and the assistant fills in your details and subjects, or enter them by hand."
      right={<UploadButton kind="utme" label="Upload slip" />}
    >
      <Grid>
        <Field
          label="Registration number"
          value={number}
          onChangeText={setNumber}
          placeholder="e.g. 20241234567AB"
          testID="utme-reg"
        />
        <SelectField label="Exam year" value={examYear} onValueChange={setYear} options={YEAR_OPTIONS} />
      </Grid>
      <View style={styled(sh.actions)}>
        <SaveButton
          label="Save JAMB details"
          testID="utme-save"
          isSaving={isSaving}
          disabled={!registrationNumber}
          onPress={save}
        />
      </View>
    </Card>
  );
}
