/*
 * Lays out the sign-in screen in two arrangements: one scrolling column, or copy on the left with
 * the sheet fixed beside it. Brand and sheet are mounted once for each and shown by turns, while
 * the copy with the written name exists once. The gate 'login:signature' orders the motion: the
 * backdrop and the sheet's glow wait until the name is written, and unmounting closes it again.
 * The buttons only call the session's functions; progress and errors come back through `useAuth`.
 */
import { __iconData as chevronIcon } from 'lucide-react-native/icons/chevron-right';
import { useCallback, useEffect, useRef } from 'react';
import { Image, ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Show } from '#/components/ui/Show';
import { Spinner } from '#/components/ui/Spinner';
import { Text } from '#/components/ui/Text';
import { useRemoteConfig } from '#/lib/config';
import { releaseSplash, resetGate, useGate } from '#/lib/startup/bootGates';
import { setVynValue, VynBind, type VynBinding, VynLiquidGlass } from '#/native-package';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, type TokenStore, usePlivex, useStyled, useTokenDerived } from '#/styling';
import { FrostGlass } from './FrostGlass';
import { plate, wordmark } from './images';
import { LoginBackdrop } from './LoginBackdrop';
import { LoginSignature, resetLoginSignature } from './LoginSignature';
import { useMotionState } from './motion';
import { SlideToConfirm } from './SlideToConfirm';

/** 1 while the window turns; the phone raises it, this screen lowers it once it has the new size. */
const ROTATING = 'sys:rotating';
/**
 * How long the window must keep its size before the content returns.
 */
const SETTLE_MS = 40;

/**
 * While the value is 1 the content is both transparent and not visible. The opacity has a tween of
 * 160 ms, so it changes softly.
 */
const hideWhileTurning: readonly VynBinding[] = [
  { value: ROTATING, target: 'self', prop: 'visible', from: 1, to: 0 },
  { value: ROTATING, target: 'self', prop: 'opacity', from: 1, to: 0, tweenMs: 160 },
];

/**
 * Takes the window's height alone, so a phone lying on its side is short although it may be wide.
 */
const isShort = ({ height }: TokenStore) => height < 600;
/**
 * Needs both size and orientation: 800 × 1280 stays in one column, 800 × 500 gets two.
 */
const isWide = ({ breakpoint, orientation }: TokenStore) => breakpoint.up('xl') && orientation.landscape;

/** Where somebody signs in, or starts as a guest. */
export function LoginScreen() {
  const styled = useStyled();
  // In the wide arrangement the copy scrolls only if the window is short; otherwise it is expected
  // to fit.
  const short = useTokenDerived(isShort);
  const wide = useTokenDerived(isWide);
  useRotationEnd();
  // Works on unmounting alone. Gate and signature live outside the component, so without this the
  // next visit would find the name already written.
  useEffect(
    () => () => {
      resetGate('login:signature');
      resetLoginSignature();
    },
    [],
  );

  // What only one arrangement shows stays mounted in the other, so that turning the phone restarts no animation.
  return (
    <View style={styled(styles.page)}>
      <LoginBackdrop phone={!wide} hidePortrait={wide && short} />
      <VynBind bind={hideWhileTurning} style={styled(styles.content)}>
        <ScrollView
          style={styled(styles.scroll)}
          scrollEnabled={!wide || short}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styled([styles.scrolled, !wide && styles.column])}
        >
          <View style={styled(wide ? styles.row : styles.stack)}>
            <Show when={!wide} lazy={false} style={styled(styles.stackedBrand)}>
              <Brand />
            </Show>
            <Show when={!wide} lazy={false} style={styled(styles.stackedSheet)}>
              <Sheet />
            </Show>
            <View style={styled(wide ? styles.wideCopy : styles.stackedCopy)}>
              <Show when={wide} lazy={false}>
                <Brand />
              </Show>
              <Copy />
              <View style={styled(styles.footer)}>
                {['Brellowmarsh', 'Privacy', 'Terms'].map((text) => (
                  <Text key={text} style={styled(styles.footerText)}>
                    {text}
                  </Text>
                ))}
              </View>
            </View>
          </View>
        </ScrollView>
        <Show when={wide} lazy={false} style={styled(styles.side)}>
          <Sheet isBeside />
        </Show>
      </VynBind>
    </View>
  );
}

export default LoginScreen;

/** Shows the content again once the window has its new size. */
function useRotationEnd() {
  const { width, height } = usePlivex();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new size starts the wait anew
  useEffect(() => {
    // `setTimeout` passes the further arguments on, so this calls `setVynValue(ROTATING, 0)`. A
    // second size within 40 ms cancels the first timer and the wait starts again. It also runs on
    // mounting, so a value left at 1 does not keep the screen hidden.
    const timer = setTimeout(setVynValue, SETTLE_MS, ROTATING, 0);
    return () => clearTimeout(timer);
  }, [width, height]);
}

/**
 * Two images of the same size lie on each other, each tinted with its own theme colour. Only the
 * upper one carries a label for screen readers.
 */
function Brand() {
  const styled = useStyled();
  const { colors } = usePlivex();
  return (
    <View style={styled(styles.brand)}>
      <View style={styled(styles.mark)}>
        <Image source={plate} tintColor={colors.border} style={styled(styles.markLayer)} />
        <Image source={wordmark} tintColor={colors.text} style={styled(styles.markLayer)} accessibilityLabel="Vyn" />
      </View>
    </View>
  );
}

/**
 * Mounted once for both arrangements, so there is a single `LoginSignature` and turning the phone
 * does not write the name a second time.
 */
function Copy() {
  const styled = useStyled();
  return (
    <View>
      <Text variant="h1" style={styled(styles.headline)}>
        Every idea starts as a rough line.
      </Text>
      <LoginSignature />
      <Text style={styled(styles.lede)}>
        Get it out of your head and onto the sheet. Brushes that follow your hand, rooms where others draw with you,
        nothing between the thought and the page.
      </Text>
      <View style={styled(styles.facts)}>
        <FactRow n="Think" what="sketch the thought while it's still warm" />
        <FactRow n="Shape" what="ink, marker, watercolour, until it looks like it felt" />
        <FactRow n="Share" what="open a room and build it together, live" />
      </View>
    </View>
  );
}

/**
 * The word has a fixed width and the phrase takes the rest, so the phrases of several rows start
 * at the same place and wrap within their own column.
 */
export function FactRow({ n, what }: { n: string; what: string }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.fact)}>
      <Text style={styled(styles.factWord)}>{n}</Text>
      <Text style={styled(styles.factPhrase)}>{what}</Text>
    </View>
  );
}

/** Takes the splash screen away as soon as there is something to see. */
export function LoginVisibleProbe() {
  // `void` keeps the call's result from being returned to React as a cleanup. Each mounted sheet
  // holds a probe, so the release can be asked for more than once.
  useEffect(() => void releaseSplash(), []);
  return null;
}

/** The pane of glass that carries the ways in. */
function Sheet({ isBeside = false }: { isBeside?: boolean }) {
  const styled = useStyled();
  const { signIn, isBusy, error } = useAuth();
  const { guestMode } = useRemoteConfig();
  const motion = useMotionState();
  // The glow waits for the written name, and also needs motion to be allowed.
  const isWritten = useGate('login:signature');
  return (
    <View testID="login-sheet" style={styled([styles.sheet, isBeside && styles.besideSheet])}>
      <VynLiquidGlass
        material="thin"
        appearance="light"
        bezelWidth={8}
        style={styled(styles.glass)}
        pointerEvents="none"
      />
      <FrostGlass radius={8} pane={false} glow glowPlay={motion === 'play' && isWritten} />
      <View style={styled(styles.head)}>
        <Text style={styled(styles.title)}>Welcome 👋</Text>
        <Text style={styled(styles.subtitle)}>Sign in to draw with others. Or just start.</Text>
      </View>
      <Button style={styled(styles.google)} onPress={signIn} disabled={isBusy}>
        {isBusy && <Spinner size={16} />}
        <Text style={styled(styles.googleLabel)}>{isBusy ? 'Signing in…' : 'Continue with Google'}</Text>
      </Button>
      <LoginVisibleProbe />
      <Show when={guestMode}>
        <GuestSlide />
      </Show>
      {error ? (
        <Text role="alert" style={styled(styles.error)}>
          {error}
        </Text>
      ) : null}
      <View style={styled(styles.rule)} />
      <Show when={guestMode}>
        <Text style={styled(styles.guestNote)}>
          Guest work stays on this device. Sign in later and it comes with you.
        </Text>
      </Show>
    </View>
  );
}

/**
 * Tells the two ways of signing in apart, as the session reports a single `isBusy` for both. If
 * the guest's way runs, the slide shows its busy label; if the other one runs, it is just
 * disabled.
 */
function GuestSlide() {
  const { signInAnonymously, isBusy } = useAuth();
  /** What is busy is the guest's way in, not the other one. */
  const guestStarted = useRef(false);
  // Clears the mark once nothing is running, so that a later Google sign-in is not taken for the
  // guest's.
  useEffect(() => {
    if (!isBusy) guestStarted.current = false;
  }, [isBusy]);
  // The mark is set before the sign-in starts. A ref renders nothing by itself; the render that
  // brings `isBusy` then finds it already true.
  const start = useCallback(() => {
    guestStarted.current = true;
    signInAnonymously();
  }, [signInAnonymously]);
  return (
    <SlideToConfirm
      valueKey="login:guest"
      label="Slide to sketch as a guest"
      busyLabel="Opening your sheet…"
      icon={chevronIcon}
      busy={isBusy && guestStarted.current}
      disabled={isBusy && !guestStarted.current}
      onConfirm={start}
    />
  );
}

/**
 * The order decides: a window of 800 × 500 reaches 'xl' but is short, so it gets 36 and not 56. At
 * normal height the steps are 34, 38 from 'md' and 56 from 'xl'.
 */
function headlineSize(tokens: TokenStore) {
  if (isShort(tokens)) return { fontSize: 36, lineHeight: 38 };
  if (tokens.breakpoint.up('xl')) return { fontSize: 56, lineHeight: 58 };
  return tokens.breakpoint.up('md') ? { fontSize: 38, lineHeight: 40 } : { fontSize: 34, lineHeight: 36 };
}

const cover = { position: 'absolute', left: 0, top: 0, right: 0, bottom: 0 } as const;

/**
 * Entries written as functions get the tokens, so they follow theme, insets and window size; the
 * others are constant.
 */
const styles = StyleSheet.create({
  page: ({ colors }) => ({ flex: 1, backgroundColor: colors.background }),
  content: { flex: 1 },
  scroll: { flex: 1 },
  scrolled: { flexGrow: 1 },
  column: { flexDirection: 'column' },

  stack: { width: '100%', maxWidth: 640, alignSelf: 'center' },
  // The safe area at the top is added here and the one at the bottom in `stackedCopy`, the first
  // and last parts of the column.
  stackedBrand: ({ theme, insets }) => ({
    paddingTop: insets.top + 12,
    paddingHorizontal: theme.spacing['4'],
    paddingBottom: 40,
  }),
  stackedSheet: ({ theme }) => ({ paddingHorizontal: theme.spacing['4'], alignItems: 'stretch' }),
  stackedCopy: ({ theme, insets }) => ({
    paddingTop: theme.spacing['8'],
    paddingHorizontal: theme.spacing['4'],
    paddingBottom: insets.bottom + 32,
    gap: theme.spacing['8'],
  }),

  row: { flexDirection: 'row', flexGrow: 1, width: '100%', maxWidth: 1600, alignSelf: 'center' },
  // 53.5 % here and 46.5 % in `side` make up the full width. The sheet's part is positioned
  // absolutely, so this width must neither grow nor shrink, or the copy would run under the sheet.
  wideCopy: (tokens) => {
    const { theme, insets } = tokens;
    const short = isShort(tokens);
    return {
      width: '53.5%',
      flexGrow: 0,
      flexShrink: 0,
      justifyContent: 'space-between',
      paddingTop: insets.top + (short ? 12 : 24),
      paddingBottom: short ? 24 : 56,
      paddingHorizontal: short ? 24 : 64,
      gap: theme.spacing[short ? '6' : '8'],
    };
  },
  // Stands outside the scroll view, so the sheet stays in place while the copy scrolls. In a
  // window of normal height the large padding below lifts it above the middle: with no top inset,
  // 128 moves its centre up by 64.
  side: (tokens) => {
    const short = isShort(tokens);
    return {
      position: 'absolute',
      right: 0,
      top: 0,
      bottom: 0,
      width: '46.5%',
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: tokens.theme.spacing['6'],
      paddingTop: tokens.insets.top + (short ? 12 : 0),
      paddingBottom: short ? 24 : 128,
    };
  },

  brand: { flexDirection: 'row', alignItems: 'center' },
  mark: { width: 65, height: 26 },
  markLayer: { position: 'absolute', left: 0, top: 0, width: 65, height: 26 },

  headline: (tokens) => ({
    ...headlineSize(tokens),
    fontWeight: tokens.theme.fontWeight.bold,
    letterSpacing: -1,
    textAlign: 'left',
    maxWidth: 560,
    color: tokens.colors.text,
  }),
  lede: ({ theme, colors }) => ({
    fontSize: 17,
    lineHeight: 24,
    maxWidth: 440,
    marginTop: theme.spacing.md,
    color: colors['text-muted'],
  }),
  facts: ({ theme }) => ({ marginTop: theme.spacing['8'], gap: theme.spacing.sm, maxWidth: 440 }),
  fact: ({ theme }) => ({ flexDirection: 'row', alignItems: 'baseline', gap: theme.spacing.xl }),
  // The wider column from 'xl' on applies to all rows alike, so their phrases stay in line.
  factWord: ({ theme, colors, breakpoint }) => ({
    width: breakpoint.up('xl') ? 108 : 72,
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.bold,
    fontVariant: ['tabular-nums'],
    color: colors.text,
  }),
  factPhrase: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.body, color: colors['text-muted'] }),
  footer: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing['6'] }),
  footerText: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),

  sheet: ({ theme }) => ({ width: '100%', padding: theme.spacing.xl, gap: theme.spacing.lg }),
  // Limits the content to 380 and adds the padding of both sides, since the width includes it.
  // With a spacing of 18 the sheet is at most 416 wide.
  besideSheet: ({ theme }) => ({ maxWidth: 380 + 2 * theme.spacing.xl }),
  glass: { ...cover, borderRadius: 8 },
  head: ({ theme }) => ({ paddingLeft: theme.spacing.xl, gap: 4 }),
  title: ({ theme, colors }) => ({
    fontSize: 30,
    lineHeight: 34,
    fontWeight: theme.fontWeight.bold,
    letterSpacing: -0.2,
    color: colors.text,
  }),
  subtitle: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, lineHeight: 18, color: colors['text-muted'] }),
  google: ({ theme }) => ({ gap: theme.spacing.md }),
  googleLabel: ({ theme }) => ({ fontSize: 14, fontWeight: theme.fontWeight.semibold }),
  error: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.danger }),
  rule: ({ theme, colors }) => ({
    alignSelf: 'center',
    width: '70%',
    height: theme.borderWidth.thin,
    marginTop: theme.spacing.sm,
    backgroundColor: colors.border,
  }),
  guestNote: ({ theme, colors }) => ({
    textAlign: 'center',
    fontSize: theme.fontSize.label,
    lineHeight: 16,
    color: colors['text-muted'],
  }),
});
