/*
 * Shows the report card in one of two forms. Without a record it is an invitation to upload one;
 * with a record it lists the figures, the subjects with their marks and the recommendation, with
 * buttons to read a card again or remove the record. Nothing is edited in place, and the small
 * helpers at the end turn optional fields into text that `KV` can show.
 */
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import type { EnrollmentRecord, EnrollmentResult } from '#/lib/account/enrollment';
import { useStyled } from '#/styling';
import { Card, Hint, KV, sh } from '../blocks';
import { formatDate } from '../texts';
import { useEnrollmentResults } from './enrollmentStore';
import { RemoveButton, UploadButton } from './examButtons';

/** The latest report card, as the assistant read it. */
export function AcademicCard({ e }: { e?: EnrollmentRecord }) {
  const styled = useStyled();
  // Stands before the early return because hooks must run in the same order on each render; hence
  // the id may be undefined here.
  const rows = useEnrollmentResults(e?.id);
  if (!e) {
    return (
      <Card
        title="Report card"
        description="Upload your latest report card; the assistant reads your class, subjects and scores."
        right={<UploadButton kind="academic" label="Upload report card" />}
      />
    );
  }
  return (
    <Card title="Report card" description={describe(e)} right={<UploadButton kind="academic" label="Re-read card" />}>
      <View style={styled(sh.rows)}>
        <KV label="Student" value={e.studentName} />
        <KV label="Department" value={e.department} />
        <KV label="Average" value={e.overallAverage == null ? null : `${e.overallAverage}%`} />
        <KV label="Position" value={positionOf(e)} />
        <KV label="Promotion" value={e.promotionStatus} />
        <KV label="Read on" value={formatDate(e.lastAnalyzedAt)} />
      </View>
      {rows.length > 0 && (
        <View style={styled(sh.rows)}>
          <Text style={styled(sh.label)}>Subjects</Text>
          {rows.map((row) => (
            <KV key={row.id} label={row.subjectName} value={markOf(row)} />
          ))}
        </View>
      )}
      {!!e.recommendation && <Hint text={e.recommendation} />}
      <View style={styled(sh.actions)}>
        <RemoveButton type="academic" label="Remove academic record" done="Academic record removed" />
      </View>
    </Card>
  );
}

/**
 * "Hill College", "SS2", "Second" and "2023/2024" give "Hill College · SS2 Second term 2023/2024".
 * Trimming removes the space left at the end when there is no session.
 */
function describe({ institution = '', currentClass = '', term, session = '' }: EnrollmentRecord): string {
  return `${institution} · ${currentClass} ${term ? `${term} term` : ''} ${session}`.trim();
}

/**
 * 5 and 40 give "5 of 40"; without a total, or with 0, just "5". Null becomes a dash in `KV`.
 */
function positionOf({ classPosition, totalStudents }: EnrollmentRecord): string | null {
  if (classPosition == null) return null;
  return totalStudents ? `${classPosition} of ${totalStudents}` : String(classPosition);
}

/**
 * Keeps a score of 0, which a plain truthiness filter would lose: 0 and "F9" give "0 · F9".
 */
const markOf = ({ score, grade }: EnrollmentResult) =>
  [score, grade].filter((value) => value != null && value !== '').join(' · ');
