/*
 * Draws a ring with one strong side and turns it without end; size and colour come from the props
 * or else the icon defaults.
 */
import { VynAnimatedView } from '#/native-package';
import { useStyled } from '#/styling';
import { useIconDefaults } from './Icon';

const turning = {
  loop: true,
  durationMs: 700,
  easing: 'linear',
  props: [{ p: 'rotate', from: 0, to: 360 }],
} as const;

/** Shows that something is under way. */
export function Spinner({ size, color }: { size?: number; color?: string }) {
  const styled = useStyled();
  const defaults = useIconDefaults();
  const side = size ?? defaults.size;
  // Two hex digits of alpha are appended for the faint ring, so this must be a six-digit hex
  // colour.
  const arc = color ?? defaults.color ?? styled.prop(({ colors }) => colors['accent-foreground']);
  return (
    <VynAnimatedView
      animConfig={turning}
      style={{
        width: side,
        height: side,
        borderRadius: side / 2,
        borderWidth: Math.max(1.5, side * 0.11),
        borderColor: `${arc}30`,
        borderTopColor: arc,
      }}
    />
  );
}
