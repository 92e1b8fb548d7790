import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import { BulletRow, LABS_PAD } from '#/components/views/SideBar/panelParts';
import { useExtensionFlag } from '#/lib/config';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';
import type { Extension } from './extensions';
import { launchExtension } from './launchExtension';

/** One extension: what it is, and the way into it. */
export function AppPage({ app }: { app: Extension }) {
  const styled = useStyled();
  const { user, signIn } = useAuth();
  const { available = app.available, note } = useExtensionFlag(app.id, app.available);
  const needsSignIn = app.id === 'cbt' && (!user || user.isAnonymous);
  const label = needsSignIn
    ? 'Sign in to open'
    : available
      ? `Open ${app.name}`
      : note
        ? `Unavailable — ${note}`
        : 'Unavailable right now';
  const open = () => {
    if (!needsSignIn) return launchExtension(app);
    toast('Sign in to use CBTs');
    void signIn();
  };
  return (
    <>
      <View style={styled([styles.section, styles.line])}>
        <View style={styled(styles.head)}>
          <View style={styled(styles.iconBox)}>
            <Icon as={app.icon} size={30} />
          </View>
          <View style={styles.copy}>
            <Text style={styled(styles.name)}>{app.name}</Text>
            <Text style={styled(styles.developer)}>{app.developer}</Text>
            <Text variant="muted">{app.description}</Text>
          </View>
        </View>
        <Button accessibilityLabel={`Open ${app.name}`} testID="ext-open" onPress={open}>
          <Text>{label}</Text>
        </Button>
      </View>
      <View style={styled(styles.section)}>
        <Text style={styled(settingsStyles.sectionTitle)}>About this app</Text>
        <Text style={styled(styles.text)}>{app.about}</Text>
        {app.features.map((feature) => (
          <BulletRow key={feature} text={feature} />
        ))}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  section: ({ theme }) => ({ gap: theme.spacing.lg, paddingHorizontal: LABS_PAD, paddingVertical: theme.spacing.lg }),
  line: ({ colors }) => ({ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.border }),
  head: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.lg }),
  iconBox: ({ theme, colors }) => ({
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.md,
    backgroundColor: colors.hover,
  }),
  copy: { flex: 1 },
  name: ({ theme, colors }) => ({
    fontSize: theme.fontSize.display,
    fontWeight: theme.fontWeight.bold,
    color: colors.text,
  }),
  developer: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors['active-foreground'],
  }),
  text: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors['text-secondary'] }),
});
