import type { ElementInfo, RemoteVideoTrack, Track } from 'livekit-client';

/**
 * The media client stops others' cameras that nobody sees. In a browser it looks itself; on a phone it has to be told.
 * The result tells that the picture is gone.
 */
export function tellShown(track: Track): (() => void) | undefined {
  const video = track as RemoteVideoTrack;
  if (!video.isAdaptiveStream || video.attachedElements.length > 0) return undefined;
  const { width = 0, height = 0 } = video.mediaStreamTrack.getSettings();
  const shown: ElementInfo = {
    element: {},
    visible: true,
    visibilityChangedAt: undefined,
    pictureInPicture: false,
    // There is one size only.
    width: () => width || 320,
    height: () => height || 320,
    observe() {},
    stopObserving() {},
  };
  video.observeElementInfo(shown);
  return () => video.stopObservingElementInfo(shown);
}
