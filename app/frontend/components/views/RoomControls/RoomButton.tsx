/*
 * Draws a compact bordered button on top of the shared Button, which keeps the press handling in
 * its bare ghost form. The variant picks three colour names and the size picks three numbers;
 * these feed both the box style and a text context that gives the label its font and colour.
 */
import { Button, type ButtonProps } from '#/components/ui/Button';
import { Text, TextClassContext } from '#/components/ui/Text';
import { type ColorName, StyleSheet, useStyled } from '#/styling';

/** Height, inset at each side and label size. */
export const DIM = {
  default: { h: 36, padX: 14, font: 13 },
  sm: { h: 28, padX: 10, font: 12 },
  tall: { h: 44, padX: 18, font: 14 },
};

/**
 * These are colour names rather than values, looked up in the current colours when the style is
 * worked out.
 */
const LOOKS: Record<'outline' | 'quiet' | 'primary', { border: ColorName; background: ColorName; label: ColorName }> = {
  outline: { border: 'edge', background: 'surface', label: 'text' },
  quiet: { border: 'border', background: 'surface', label: 'text' },
  primary: { border: 'primary', background: 'primary', label: 'primary-foreground' },
};

export interface RoomButtonProps extends Omit<ButtonProps, 'variant' | 'size' | 'asChild'> {
  variant?: keyof typeof LOOKS;
  size?: keyof typeof DIM;
}

/** The compact button of a room's cards. */
export function RoomButton({ variant = 'outline', size = 'default', style, children, ...press }: RoomButtonProps) {
  const styled = useStyled();
  const { border, background, label } = LOOKS[variant];
  const { h, padX, font } = DIM[size];
  // The caller's style stands last so that it wins over the box. Only a child that is one string
  // gets a Text of its own: a label mixed from text and a number would arrive as an array, so
  // callers pass a single template string.
  return (
    <Button
      {...press}
      variant="ghost"
      size="fit"
      style={styled([
        styles.box,
        { height: h, paddingHorizontal: padX },
        ({ colors }) => ({ borderColor: colors[border], backgroundColor: colors[background] }),
        style,
      ])}
    >
      <TextClassContext
        value={({ theme, colors }) => ({
          fontSize: font,
          fontWeight: theme.fontWeight.semibold,
          color: colors[label],
        })}
      >
        {typeof children === 'string' ? <Text>{children}</Text> : children}
      </TextClassContext>
    </Button>
  );
}

const styles = StyleSheet.create({
  box: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    borderRadius: theme.borderRadius.xs,
    borderWidth: theme.borderWidth.thin,
  }),
});
