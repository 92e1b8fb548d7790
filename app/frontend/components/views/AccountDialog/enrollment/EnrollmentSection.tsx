/*
 * Puts together the enrollment screen: it starts the loading for a signed-in user, reads the
 * shared store and hands each exam card its own record, or undefined if there is none. The cards
 * are drawn while loading and after an error too, so the message stands above them and doesn't
 * replace them.
 */
import { memo, useEffect } from 'react';
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { useAuth } from '#/state/session/AuthContext';
import { useStyled } from '#/styling';
import { Card, Hint, sh } from '../blocks';
import { AcademicCard } from './AcademicCard';
import { ChoicesCard } from './ChoicesCard';
import {
  enrollmentOf,
  loadEnrollments,
  useEnrollmentError,
  useEnrollmentLoading,
  useEnrollments,
} from './enrollmentStore';
import { SsceCard } from './SsceCard';
import { UtmeCard } from './UtmeCard';

/** Exam registrations with their subjects, and where one wants to study. */
export const EnrollmentSection = memo(() => {
  const styled = useStyled();
  const { user } = useAuth();
  // An anonymous session counts as a guest, just like no user at all.
  const isGuest = !user || user.isAnonymous;
  const records = useEnrollments();
  const error = useEnrollmentError();
  // Only the first load shows the hint; a reload with records present leaves the cards alone.
  const isLoading = useEnrollmentLoading() && records.length === 0;
  useEffect(() => {
    if (!isGuest) void loadEnrollments();
  }, [isGuest]);

  // Must stay below the hooks, which have to run for guests too.
  if (isGuest) {
    return <Card title="Guest" description="Sign in to add your JAMB, WAEC and NECO details and your report card." />;
  }
  return (
    <View style={styled(sh.section)}>
      {error ? (
        <Text role="alert" style={styled(sh.error)}>
          {error}
        </Text>
      ) : (
        isLoading && <Hint text="Loading your enrollments…" />
      )}
      <UtmeCard e={enrollmentOf(records, 'utme')} />
      <ChoicesCard />
      <SsceCard type="waec" e={enrollmentOf(records, 'waec')} />
      <SsceCard type="neco" e={enrollmentOf(records, 'neco')} />
      <AcademicCard e={enrollmentOf(records, 'academic')} />
    </View>
  );
});
