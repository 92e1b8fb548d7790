/** What an account prefers, in the groups in which it is saved. */
export const DEFAULT_PREFERENCES = {
  notifications: {
    cbt: { examReminders: true, scoreNotifications: true, upcomingExams: true, examDeadlines: true },
    vclass: {
      classReminders: true,
      assignmentDeadlines: true,
      attendanceAlerts: true,
      materialUpdates: true,
      classChanges: true,
    },
    account: { loginAlerts: true, securityUpdates: true, profileChanges: true },
    channels: { email: true, push: true, sms: false, inApp: true },
  },
  security: {
    twoFactorEnabled: false,
    twoFactorMethod: 'email',
    sessionTimeout: 30,
    loginNotifications: true,
    deviceTracking: true,
    biometricLogin: false,
  },
  display: {
    theme: 'system',
    language: 'en',
    dateFormat: 'dd/mm/yyyy',
    timeFormat: '12h',
    timezone: 'Africa/Lagos',
    compactView: false,
    showProfileImage: true,
  },
  privacy: {
    profileVisibility: 'public',
    showOnlineStatus: true,
    allowDirectMessages: true,
    showActivityStatus: true,
    sharePerformanceData: false,
    allowAnalytics: true,
  },
  study: {
    /** In minutes, like the break. */
    defaultStudyDuration: 45,
    breakDuration: 15,
    dailyGoalHours: 3,
    preferredStudyTime: 'morning',
    reminderFrequency: 'daily',
    focusMode: false,
  },
  accessibility: {
    highContrast: false,
    largeText: false,
    screenReader: false,
    keyboardNavigation: false,
    reducedMotion: false,
  },
};

/**
 * Derived from the defaults, so a key added there becomes a required key of this type. Since the
 * object is not `as const`, the values widen: `theme` is any string and `sessionTimeout` any
 * number, and the compiler won't catch an unknown theme or method.
 */
export type AccountPreferences = typeof DEFAULT_PREFERENCES;
/**
 * Only the outermost keys, such as `notifications` or `study`. The parts within a group, such as
 * `cbt` or `channels`, are not groups of their own.
 */
export type PreferenceGroup = keyof AccountPreferences;
