/*
 * Supplies the frame and the coloured icon button from which the pills for selecting are built.
 * Both take their colours and sizes from shared styles and leave state and actions to their
 * callers.
 */
import type { ReactNode } from 'react';
import { Block, type BlockProps } from '#/components/ui/Block';
import { Button } from '#/components/ui/Button';
import { SEG_BTN, SEG_BTN_RADIUS } from '#/components/ui/chromeMetrics';
import { Icon, type IconData } from '#/components/ui/Icon';
import { type ColorName, StyleSheet, useStyled } from '#/styling';

/** The frame of a pill with many buttons, closer together than elsewhere. */
export function Pill({ vertical, style, children }: Pick<BlockProps, 'vertical' | 'style'> & { children: ReactNode }) {
  const styled = useStyled();
  // The caller's style comes last and so wins over the pill's own.
  return (
    <Block seg vertical={vertical} style={styled([styles.pill, style])}>
      {children}
    </Block>
  );
}

interface TintedButtonProps {
  icon: IconData;
  label: string;
  color: ColorName;
  background?: ColorName;
  disabled?: boolean;
  testID?: string;
  onPress: () => void;
}

/** A button of a pill whose icon has a colour of its own. */
export function TintedButton({ icon, label, color, background, ...button }: TintedButtonProps) {
  const styled = useStyled();
  // `background` names a theme colour and is looked up when styles are resolved, so it follows the
  // theme; without it the entry is skipped. A disabled button is dimmed as a whole, because its
  // icon keeps the caller's colour.
  return (
    <Button
      {...button}
      variant="ghost"
      size="fit"
      accessibilityLabel={label}
      style={styled([
        styles.button,
        background && (({ colors }) => ({ backgroundColor: colors[background] })),
        button.disabled && styles.disabled,
      ])}
    >
      <Icon as={icon} size={18} color={({ colors }) => colors[color]} />
    </Button>
  );
}

const styles = StyleSheet.create({
  pill: { gap: 1, overflow: 'hidden' },
  button: { width: SEG_BTN, height: SEG_BTN, borderRadius: SEG_BTN_RADIUS },
  disabled: { opacity: 0.4 },
});
