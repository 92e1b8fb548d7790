/*
 * Shows the settings tab for the account: a card that opens the account dialog, and below it, for
 * those signed in, the sections for notifications, preferences and security. Signing in decides
 * three things together: whether the account is loaded, which text the card has, and whether the
 * sections are there. The dialog is rendered either way, so the button also works for a guest.
 */
import { memo, useEffect } from 'react';
import { ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Text } from '#/components/ui/Text';
import { AccountDialog } from '#/components/views/AccountDialog/AccountDialog';
import { loadAccount } from '#/components/views/AccountDialog/accountStore';
import { Card, sh } from '#/components/views/AccountDialog/blocks';
import { NotificationsSection } from '#/components/views/AccountDialog/NotificationsSection';
import { PreferencesSection } from '#/components/views/AccountDialog/PreferencesSection';
import { SecuritySection } from '#/components/views/AccountDialog/SecuritySection';
import { useVynBoolState } from '#/native-package';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';

/** The way into the account dialog, and the switches that one looks for in the settings. */
export const AccountTab = memo(() => {
  const styled = useStyled();
  const { user } = useAuth();
  // An anonymous user has a user object too, so testing for null alone would show the account
  // sections to guests.
  const isSignedIn = user !== null && !user.isAnonymous;
  const [isOpen, setOpen] = useVynBoolState('views:SettingsAccount:open', false);
  // Depends on the flag and not on the user object, so a new object for somebody who stays signed
  // in does not load the account again. The promise is not awaited; the tab renders meanwhile.
  useEffect(() => {
    if (isSignedIn) void loadAccount();
  }, [isSignedIn]);
  // With "handled", a tap on a button works at once while the keyboard is open, instead of only
  // closing it.
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.scroll}
      contentContainerStyle={styles.content}
    >
      <Card
        title="Profile and enrollment"
        description={
          isSignedIn
            ? 'Your names, contact details, JAMB, WAEC and NECO records, institution choices and report card.'
            : 'Sign in to set up your profile and exam enrollments.'
        }
      >
        <View style={styled(sh.actions)}>
          <Button
            size="sm"
            accessibilityLabel="Open profile and enrollment"
            testID="settings-open-account"
            onPress={() => setOpen(true)}
          >
            <Text style={styled(sh.btnText)}>Open</Text>
          </Button>
        </View>
      </Card>
      {isSignedIn && (
        <>
          <NotificationsSection />
          <PreferencesSection />
          <SecuritySection />
        </>
      )}
      <AccountDialog open={isOpen} onOpenChange={setOpen} initialTab="profile" />
    </ScrollView>
  );
});

/**
 * The padding belongs to the content and not to the scroll view, so it scrolls along and does not
 * cut the cards off at the edges.
 */
const styles = StyleSheet.create({ scroll: { flex: 1 }, content: { padding: 12, gap: 12 } });
