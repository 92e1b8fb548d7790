/*
 * Draws rating stars, one by one or as a read-only row of five, from a colour and a scale that the
 * rating controls share.
 */
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { View } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { StyleSheet } from '#/styling';

export const AMBER = '#e6a700';
export const STARS = [1, 2, 3, 4, 5];

export function Star({ filled, size }: { filled: boolean; size: number }) {
  return filled ? (
    <Icon as={starIcon} size={size} color={AMBER} fill={AMBER} />
  ) : (
    <Icon as={starIcon} size={size} color={({ colors }) => colors['muted-foreground']} />
  );
}

/**
 * Whole stars only: 4.4 fills four and 4.5 fills five. The accessibility label keeps the value
 * unrounded, and the role makes the row read as one image.
 */
export function Stars({ value, size }: { value: number; size: number }) {
  return (
    <View aria-label={`${value} of 5 stars`} role="img" style={styles.row}>
      {STARS.map((star) => (
        <Star key={star} filled={star <= Math.round(value)} size={size} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 1 } });
