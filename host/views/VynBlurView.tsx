/*
 * Blurs the view together with its children, overriding any `filter` in the given style.
 */
import { View, type ViewStyle } from 'react-native';
import type { NativeProps } from './element';

export function VynBlurView({ blurRadius = 12, style, ...view }: NativeProps & { blurRadius?: number }) {
  return <View {...view} style={[style, { filter: `blur(${blurRadius}px)` } as ViewStyle]} />;
}
