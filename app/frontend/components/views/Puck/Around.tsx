/*
 * Sets its children in an absolutely placed square, twice the radius wide, whose middle is the
 * given centre and about which it turns; touches beside the children pass through to what lies
 * below.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from '#/styling';

/** A square about the puck's centre. */
export function Around({ center, radius, turn = 0, style, children }: AroundProps) {
  const square = { left: center.x - radius, top: center.y - radius, width: 2 * radius, height: 2 * radius };
  return (
    <View pointerEvents="box-none" style={[styles.around, square, { transform: [{ rotate: `${turn}deg` }] }, style]}>
      {children}
    </View>
  );
}

interface AroundProps {
  center: { x: number; y: number };
  radius: number;
  /** Degrees. */
  turn?: number;
  style?: { zIndex: number };
  children: ReactNode;
}

const styles = StyleSheet.create({
  around: { position: 'absolute' },
});
