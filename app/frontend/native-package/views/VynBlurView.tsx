/*
 * Wraps the native blur view, whose radius is required, and fills in 12 when the caller gives
 * none.
 */
import { type NativeViewProps, nativeView } from './nativeView';

export const VynBlurViewNativeComponent = nativeView<{ blurRadius: number }>('VynBlurView');

/** Draws its children blurred. */
export function VynBlurView({ blurRadius = 12, ...view }: NativeViewProps & { blurRadius?: number }) {
  return <VynBlurViewNativeComponent {...view} blurRadius={blurRadius} />;
}
