/*
 * Lays a dimmed sheet with a spinner and a text over its parent. It fades in on mount and has no
 * state of its own, so the owner shows it by rendering it and ends it by removing it.
 */
import { Spinner } from '#/components/ui/Spinner';
import { Text } from '#/components/ui/Text';
import { useBackButton } from '#/components/ui/useBackButton';
import { VynAnimatedView } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';

/** Covers the library while something is being done, so that nobody starts it twice. */
export function BusyScrim({ text }: { text: string }) {
  const styled = useStyled();
  // Registers an empty handler, so the back button starts nothing here while work goes on.
  useBackButton(true, () => {});
  return (
    <VynAnimatedView role="status" progress={1} animConfig={fading} style={styled(styles.scrim)}>
      <Spinner size={32} color="#ffffff" />
      <Text numberOfLines={2} style={styled(styles.text)}>
        {text}
      </Text>
    </VynAnimatedView>
  );
}

/** What is done at once only flickers past. */
const fading = { durationMs: 240, easing: 'easeIn', props: [{ p: 'opacity', from: 0, to: 1 }] } as const;

const styles = StyleSheet.create({
  scrim: ({ colors }) => ({
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 14,
    padding: 24,
    backgroundColor: colors.scrim,
  }),
  // White in every theme, like the spinner, because it stands on the scrim and not on the page.
  text: ({ theme }) => ({
    fontSize: theme.fontSize.title,
    fontWeight: theme.fontWeight.semibold,
    textAlign: 'center',
    color: '#ffffff',
  }),
});
