import { type NativeViewProps, nativeView } from './nativeView';

/** A camera's picture in the media client. */
interface VideoTrack {
  mediaStreamTrack: { id: string };
}

interface Attributes {
  track: VideoTrack;
  mirror?: boolean;
}

export const VynVideoTrackNativeComponent = nativeView<Attributes & { trackId: string; cover: boolean }>(
  'VynVideoTrack',
);

/** Fills its box with a camera's picture, and cuts off what does not fit. */
export function VynVideoTrack(props: NativeViewProps & Attributes) {
  // No object of the script reaches a phone's view, which finds the track by its id. A browser can't.
  return <VynVideoTrackNativeComponent {...props} trackId={props.track.mediaStreamTrack.id} cover />;
}
