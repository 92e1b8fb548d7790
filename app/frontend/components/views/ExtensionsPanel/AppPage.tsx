/*
 * Renders the detail page of one extension: a head with the open button, a short text with feature
 * bullets, and the reviews section. Availability and its note come from the flag lookup and feed
 * both the button label and the strip of figures, so the two agree. The strip reads the same
 * review state, kind 'extension' plus the app id, that the reviews section below asks the store to
 * load. This page starts no review request of its own.
 */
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
import { Reviews, ratingTexts } from './Reviews';
import { useReviews } from './reviewsStore';
import { Star } from './Stars';

/** One extension: what it is, and the way into it. */
export function AppPage({ app }: { app: Extension }) {
  const styled = useStyled();
  const { user, signIn } = useAuth();
  // The default steps in only when the flag result leaves available undefined; a false from the
  // flag stands, even if the app's own entry says true.
  const { available = app.available, note } = useExtensionFlag(app.id, app.available);
  // Only the app with the id 'cbt' asks for an account here, and an anonymous session counts as
  // signed out.
  const needsSignIn = app.id === 'cbt' && (!user || user.isAnonymous);
  // The order of the cases matters. Sign-in comes first, so a signed-out user reads 'Sign in to
  // open' for 'cbt' even while it is switched off. After that availability wins over the note, and
  // an empty or null note falls through to the general text.
  const label = needsSignIn
    ? 'Sign in to open'
    : available
      ? `Open ${app.name}`
      : note
        ? `Unavailable — ${note}`
        : 'Unavailable right now';
  // Uses the same needsSignIn as the label. The sign-in branch ends with signIn and launches
  // nothing afterwards, so the user presses the button again once signed in.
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
        <Figures app={app} available={available} note={note} />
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
      <Reviews appId={app.id} />
    </>
  );
}

interface FiguresProps {
  app: Extension;
  available: boolean;
  /**
   * Tested for truthiness, so null, undefined and an empty string all count as no note.
   */
  note: string | null | undefined;
}

function Figures({ app, available, note }: FiguresProps) {
  const styled = useStyled();
  // The texts come from the helper that the rating card also uses, so the strip and the card can't
  // word the same rating differently. The star is left out until there is at least one rating.
  const { isRated, score, count } = ratingTexts(useReviews('extension', app.id));
  return (
    <View style={styled(styles.figures)}>
      <Stat big={score} small={count} star={isRated} />
      <Stat big={app.version} small="Version" divided />
      <Stat
        big={available ? 'Free' : 'Off'}
        small={available ? 'Included with Vyn' : note || 'Switched off for now'}
        divided
      />
    </View>
  );
}

interface StatProps {
  big: string;
  small: string;
  star?: boolean;
  /** From the one before it. */
  divided?: boolean;
}

/**
 * Both switches default to false, so a plain cell has neither star nor divider. The small text is
 * cut after two lines, which keeps a long note from stretching the strip.
 */
function Stat({ big, small, star = false, divided = false }: StatProps) {
  const styled = useStyled();
  return (
    <View style={styled([styles.stat, divided && styles.divided])}>
      <View style={styles.statFigure}>
        <Text style={styled(styles.statBig)}>{big}</Text>
        {star && <Star filled size={13} />}
      </View>
      <Text numberOfLines={2} style={styled(styles.statSmall)}>
        {small}
      </Text>
    </View>
  );
}

/**
 * Entries written as functions need the theme and have to go through styled(); plain objects such
 * as copy and statFigure can be handed to a view directly.
 */
const styles = StyleSheet.create({
  section: ({ theme }) => ({ gap: theme.spacing.lg, paddingHorizontal: LABS_PAD, paddingVertical: theme.spacing.lg }),
  // Used on the first section only, since the reviews section draws its own top border.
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
  figures: ({ theme, colors }) => ({
    flexDirection: 'row',
    paddingVertical: theme.spacing.md,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
  }),
  stat: ({ theme }) => ({
    flex: 1,
    alignItems: 'center',
    gap: theme.spacing.xxs,
    paddingHorizontal: theme.spacing.sm,
  }),
  // A left border, so the first cell goes without it and lines appear only between cells.
  divided: ({ colors }) => ({ borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: colors.border }),
  statFigure: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  statBig: ({ theme, colors }) => ({
    fontSize: 16,
    fontWeight: theme.fontWeight.bold,
    color: colors.text,
  }),
  statSmall: ({ theme, colors }) => ({
    fontSize: theme.fontSize.meta,
    textAlign: 'center',
    color: colors['text-muted'],
  }),
  text: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors['text-secondary'] }),
});
