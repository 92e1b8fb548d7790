/*
 * Fills its parent with a grey and white checkerboard by repeating one tile of two diagonal
 * squares over a white ground, and lets touches through.
 */
import { memo, useId } from 'react';
import { Defs, Pattern, Rect, Svg } from 'react-native-svg';
import { StyleSheet } from '#/styling';

const SIDE = 8;

/** What lies behind see-through pictures: light in every theme, so that dark ink shows. */
export const Checkerboard = memo(() => {
  // Keeps only word characters, since the id is also used inside url(#...), and stays unique for
  // each instance.
  const id = useId().replace(/\W/g, '');
  return (
    <Svg width="100%" height="100%" pointerEvents="none" style={StyleSheet.absoluteFill}>
      <Defs>
        <Pattern id={id} width={2 * SIDE} height={2 * SIDE} patternUnits="userSpaceOnUse">
          <Rect width={SIDE} height={SIDE} fill="#d6d6d6" />
          <Rect x={SIDE} y={SIDE} width={SIDE} height={SIDE} fill="#d6d6d6" />
        </Pattern>
      </Defs>
      <Rect width="100%" height="100%" fill="#ffffff" />
      <Rect width="100%" height="100%" fill={`url(#${id})`} />
    </Svg>
  );
});
