import { type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  /** A track of the media client. */
  track: object;
  mirror?: boolean;
}

export const VynVideoTrackNativeComponent = nativeView<Attributes>('VynVideoTrack');

/** Fills its box with a camera's picture, and cuts off what does not fit. */
export function VynVideoTrack(props: NativeViewProps & Attributes) {
  return <VynVideoTrackNativeComponent {...props} />;
}
