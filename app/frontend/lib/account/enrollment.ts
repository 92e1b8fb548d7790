/** Exam registrations, their subject results and the choice of institutions, as the server keeps them. */
export type EnrollmentType = 'utme' | 'waec' | 'neco' | 'academic' | 'course';

export interface EnrollmentRecord {
  id: string;
  type: EnrollmentType;
  examYear?: string;
  examType?: string;
  registrationNumber?: string;
  /** WAEC has this in place of a registration number. */
  examinationNumber?: string;
  status?: string;
  // From a registration slip.
  candidateName?: string;
  firstName?: string;
  lastName?: string;
  stateOfOrigin?: string;
  // From a report card.
  institution?: string;
  currentClass?: string;
  term?: string;
  session?: string;
  studentName?: string;
  department?: string;
  overallAverage?: number;
  classPosition?: number;
  totalStudents?: number;
  promotionStatus?: string;
  lastAnalyzedAt?: string;
  recommendation?: string;
}

export interface EnrollmentResult {
  id: string;
  subjectName: string;
  subjectCode: string;
  grade: string | null;
  score: number | null;
  examType?: string;
  examYear?: string;
  enrollmentId?: string;
  enrollmentType?: string;
}

export interface InstitutionChoice {
  /** 1 to 4. */
  choiceOrder: number;
  institution: { id: string; title?: string; name?: string };
  programme?: { id: string; title: string; department?: string };
}

export interface InstitutionRecord {
  id: string;
  title: string;
  state?: string;
  type?: string;
  ownership?: string;
}

export interface ProgrammeRecord {
  id: string;
  title: string;
  department?: string;
  duration?: string;
}
