import { type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  /** The animation, as Lottie JSON. */
  source: string;
}

export const VynLottieNativeComponent = nativeView<Attributes>('VynLottie');

/** Plays an animation by itself, over and over. */
export function VynLottie(props: NativeViewProps & Attributes) {
  return <VynLottieNativeComponent {...props} />;
}
