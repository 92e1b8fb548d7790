/*
 * Draws a round, nearly opaque backdrop around the middle of the puck, which either swallows
 * touches or lets them through.
 */
import { View } from 'react-native';
import { useStyled } from '#/styling';
import { CENTER } from './geometry';

interface DiscProps {
  /** Units. */
  radius: number;
  scale: number;
  shadow?: string;
  /** Keeps touches between the rings from reaching the canvas. */
  solid?: boolean;
}

/** What a ring lies on. */
export function Disc({ radius, scale, shadow, solid }: DiscProps) {
  const styled = useStyled();
  // With a radius of CENTER the disc starts at 0 and is 2 × CENTER × scale wide. The appended f2
  // is an alpha of 242/255, about 95%, and needs a theme colour of six hex digits.
  return (
    <View
      pointerEvents={solid ? undefined : 'none'}
      style={styled(({ colors, dark }) => ({
        position: 'absolute',
        left: (CENTER - radius) * scale,
        top: (CENTER - radius) * scale,
        width: 2 * radius * scale,
        height: 2 * radius * scale,
        borderRadius: radius * scale,
        backgroundColor: `${dark ? colors.secondary : colors.surface}f2`,
        boxShadow: shadow,
      }))}
    />
  );
}
