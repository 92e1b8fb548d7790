/** The account's profile as the server keeps it. */
export interface AccountProfile {
  firstName?: string;
  middleName?: string;
  lastName?: string;
  phone?: string;
  gender?: string;
  nationality?: string;
  stateOfOrigin?: string;
  /** A time text that begins with the date. */
  dateOfBirth?: string | null;
  address?: { street?: string; city?: string; state?: string; country?: string; postalCode?: string };
  emergencyContact?: { name?: string; relationship?: string; phone?: string; email?: string };
  academicProfile?: {
    institutionName?: string;
    faculty?: string;
    department?: string;
    course?: string;
    level?: string;
    expectedGraduation?: string;
    studentId?: string;
    admissionYear?: number | null;
  };
  // The server's own.
  email?: string;
  profileImage?: string | null;
  points?: number;
  rank?: number;
  /** In percent. */
  profileCompleteness?: number;
  accountCreated?: string;
}

/** Only what changed; in the nested records too. */
export type ProfilePatch = Partial<
  Omit<AccountProfile, 'email' | 'profileImage' | 'points' | 'rank' | 'profileCompleteness' | 'accountCreated'>
>;
