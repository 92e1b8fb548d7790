/*
 * Passes its props straight to the native view; a missing `durationMs` gets no default here.
 */
import { type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  durationMs?: number;
}

export const VynLayoutTransitionNativeComponent = nativeView<Attributes>('VynLayoutTransition');

/** Animates the layout changes of its children. */
export function VynLayoutTransition(props: NativeViewProps & Attributes) {
  return <VynLayoutTransitionNativeComponent {...props} />;
}
