/*
 * Draws the value bubble of a slider in two layers, a coloured shape and the text on it. Both are
 * placed from the top left corner of a parent that the track positions and sizes.
 */
import { View } from 'react-native';
import { StyleSheet } from '#/styling';
import { Text } from '../Text';

const WIDTH = 22;
const HEIGHT = 16;

/** The bubble of a straight track, from its top to the thumb's. */
export const BUBBLE = { width: WIDTH, height: 23 } as const;

/** Body and tail. */
export function BubbleShape({ color }: { color: string }) {
  // The tail is a box without size whose top border shows as a triangle between two transparent
  // ones. It spans 8 to 14, so its tip is at 11, the middle of the 22.
  return (
    <>
      <View style={[styles.body, { backgroundColor: color }]} />
      <View style={[styles.tail, { borderTopColor: color }]} />
    </>
  );
}

interface BubbleTextProps {
  testID?: string;
  value: string;
  w?: number;
  h?: number;
  fontSize?: number;
  color: string;
}

/** The value, centred in the body. */
export function BubbleText({ testID, value, w = WIDTH, h = HEIGHT, fontSize = 8, color }: BubbleTextProps) {
  // A line as high as the body centres the text vertically.
  return (
    <Text testID={testID} numberOfLines={1} style={[styles.text, { width: w, lineHeight: h, fontSize, color }]}>
      {value}
    </Text>
  );
}

const styles = StyleSheet.create({
  body: { position: 'absolute', left: 0, top: 0, width: WIDTH, height: HEIGHT, borderRadius: 5 },
  tail: {
    position: 'absolute',
    left: 8,
    top: HEIGHT,
    width: 0,
    height: 0,
    borderLeftWidth: 3,
    borderRightWidth: 3,
    borderTopWidth: 4,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
  },
  text: { fontWeight: '700', textAlign: 'center', includeFontPadding: false },
});
