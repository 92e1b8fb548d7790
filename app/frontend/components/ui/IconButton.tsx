import { StyleSheet, useStyled } from '#/styling';
import { Button, type ButtonProps } from './Button';
import { SEG_BTN, SEG_BTN_RADIUS } from './chromeMetrics';
import { Icon, type IconData } from './Icon';

export interface IconButtonProps extends Omit<ButtonProps, 'variant' | 'size' | 'children' | 'asChild'> {
  icon: IconData;
  /** What a screen reader says: the icon has no words. */
  accessibilityLabel: string;
  active?: boolean;
  size?: keyof typeof sizes;
  tone?: 'default' | 'danger';
}

/** A square button around one icon, as in the blocks of chrome. */
export function IconButton({ icon, active, size = 'default', tone, style, ...button }: IconButtonProps) {
  const styled = useStyled();
  const { side, glyph } = sizes[size];
  return (
    <Button
      // A browser's readers say the one, a phone's the other.
      aria-pressed={active}
      accessibilityState={{ selected: active }}
      {...button}
      variant="ghost"
      size="fit"
      style={styled([styles.box, { width: side, height: side }, active && styles.active, style])}
    >
      <Icon
        as={icon}
        size={glyph}
        color={({ colors }) => (active ? colors['active-foreground'] : tone === 'danger' ? colors.danger : colors.text)}
      />
    </Button>
  );
}

const sizes = {
  default: { side: SEG_BTN, glyph: 18 },
  sm: { side: 28, glyph: 15 },
};

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', borderRadius: SEG_BTN_RADIUS },
  active: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
});
