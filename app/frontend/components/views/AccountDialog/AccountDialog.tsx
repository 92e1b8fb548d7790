/*
 * Shows the account dialog: a head with the person's address or name, a bar of tabs, and the
 * chosen section below. The outer component holds the chosen tab, and the inner one loads the
 * account for signed-in users and tries again while loading fails. Closing goes through
 * `onOpenChange`, so whoever renders the dialog owns its open state. All sections share one scroll
 * view, which is why changing the tab also resets the scroll position.
 */
import { useEffect } from 'react';
import { ScrollView, View } from 'react-native';
import { Dialog, DialogContent, DialogOverlay, DialogPortal, DialogTitle } from '#/components/ui/Dialog';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import { useVynStringState } from '#/native-package';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';
import { AccountToaster } from './AccountToaster';
import { loadAccount, useAccountError } from './accountStore';
import { EnrollmentSection } from './enrollment/EnrollmentSection';
import { NotificationsSection } from './NotificationsSection';
import { PreferencesSection } from './PreferencesSection';
import { ProfileSection } from './ProfileSection';
import { SecuritySection } from './SecuritySection';

/**
 * The order here is the order on the bar. Each key must also have a `TabsContent` with the same
 * `value` below, or its tab opens on an empty page.
 */
const TABS = {
  profile: 'Profile',
  enrollment: 'Enrollment',
  notifications: 'Notifications',
  security: 'Security',
  preferences: 'Preferences',
} as const;

export type AccountTab = keyof typeof TABS;

/** The height of a field's label and a margin, dp. */
const LABEL = 34;
/** Between a load that failed and the next. */
const AGAIN_MS = 4000;

interface AccountDialogProps {
  open: boolean;
  onOpenChange(open: boolean): void;
  /** Shown at each opening; without it, the tab that was chosen last. */
  initialTab?: AccountTab;
}

/** All that belongs to the person: profile, exams, notifications, sign-in, preferences. */
export function AccountDialog({ open, onOpenChange, initialTab }: AccountDialogProps) {
  const styled = useStyled();
  const [tab, setTab] = useVynStringState('views:Account:tab', initialTab ?? 'profile');
  // Sets the tab when the dialog opens or `initialTab` changes. `tab` is not among the
  // dependencies, so a tab the person picks afterwards isn't set back.
  useEffect(() => {
    if (open && initialTab) setTab(initialTab);
  }, [open, initialTab, setTab]);

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styled(styles.card)}>
          <Account tab={tab} onTab={setTab} onDone={() => onOpenChange(false)} />
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

interface AccountProps {
  tab: string;
  onTab(tab: string): void;
  onDone(): void;
}

/** Lives while the dialog is open. */
function Account({ tab, onTab, onDone }: AccountProps) {
  const styled = useStyled();
  const { user } = useAuth();
  // An anonymous user counts as a guest: nothing is loaded, and the head says "Guest".
  const isSignedIn = Boolean(user && !user.isAnonymous);
  useEffect(() => {
    if (isSignedIn) void loadAccount();
  }, [isSignedIn]);
  // The network comes back without a word.
  const hasFailed = useAccountError() !== '';
  // Tries again every 4 seconds until the error is empty, the person signs out or the dialog
  // closes. The effect depends on whether there is an error, not on its text, so a different
  // message doesn't restart the interval. The first try comes 4 seconds after the failure, as the
  // load above has just run.
  useEffect(() => {
    if (!isSignedIn || !hasFailed) return;
    const timer = setInterval(loadAccount, AGAIN_MS);
    return () => clearInterval(timer);
  }, [isSignedIn, hasFailed]);
  const { scroll, body, keepFieldInView } = useFieldInView(LABEL);
  // The scroll view stays when the tab changes. Without the jump to the top, a short section could
  // open scrolled to where a long one was left. It isn't animated, as the content is new anyway.
  const show = (next: string) => {
    onTab(next);
    scroll.current?.scrollTo({ y: 0, animated: false });
  };

  return (
    <>
      <View style={styled(styles.head)}>
        <DialogTitle>Account</DialogTitle>
        <Text numberOfLines={1} style={styled(styles.who)}>
          {user && !user.isAnonymous ? user.email || user.name : 'Guest'}
        </Text>
      </View>
      <Tabs value={tab} onValueChange={show} size="sm" style={styles.tabs}>
        <View style={styled(styles.bar)}>
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={styled(styles.barContent)}
          >
            <TabsList>
              {Object.entries(TABS).map(([value, label]) => (
                <TabsTrigger key={value} value={value}>
                  {label}
                </TabsTrigger>
              ))}
            </TabsList>
          </ScrollView>
        </View>
        <ScrollView
          ref={scroll}
          onLayout={keepFieldInView}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          style={styles.pages}
          contentContainerStyle={styled(styles.page)}
        >
          <View ref={body} collapsable={false}>
            <TabsContent value="profile">
              <ProfileSection />
            </TabsContent>
            <TabsContent value="enrollment">
              <EnrollmentSection />
            </TabsContent>
            <TabsContent value="notifications">
              <NotificationsSection />
            </TabsContent>
            <TabsContent value="security">
              <SecuritySection onDone={onDone} />
            </TabsContent>
            <TabsContent value="preferences">
              <PreferencesSection />
            </TabsContent>
          </View>
        </ScrollView>
      </Tabs>
      <AccountToaster />
    </>
  );
}

/**
 * Entries that are functions need the theme, colors or size and have to go through `styled(...)`.
 * Plain objects, such as `tabs` and `pages`, are passed as they are; one that becomes a function
 * needs the call where it is used.
 */
const styles = StyleSheet.create({
  // 88% of the height, up to 820: a height of 800 gives 704, while 1000 would give 880 and is held
  // at 820.
  card: ({ settled }) => ({ width: 760, height: Math.min(820, settled.height * 0.88) }),
  head: ({ theme }) => ({
    gap: 2,
    paddingTop: theme.spacing['4'],
    paddingHorizontal: theme.spacing['4'],
    paddingBottom: theme.spacing.lg,
  }),
  who: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  tabs: { flex: 1, gap: 0 },
  bar: ({ colors }) => ({ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.border }),
  barContent: ({ theme }) => ({ paddingHorizontal: theme.spacing['4'], paddingBottom: theme.spacing.md }),
  pages: { flex: 1 },
  page: ({ theme }) => ({ padding: theme.spacing['4'] }),
});
