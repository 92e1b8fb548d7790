import { useEffect } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import type { VideoTrackRef } from '#/lib/voice/mediaClient';
import { tellShown } from '#/lib/voice/shownVideo';
import { VynVideoTrack } from '#/native-package';

interface ClassVideoTileProps {
  trackRef: VideoTrackRef | null;
  style?: StyleProp<ViewStyle>;
  mirror?: boolean;
}

/** One camera's picture; an empty box of the same size until there is one. */
export function ClassVideoTile({ trackRef, style, mirror }: ClassVideoTileProps) {
  const track = trackRef?.publication.track;
  useEffect(() => track && tellShown(track), [track]);
  return track ? <VynVideoTrack track={track} mirror={mirror} style={style} /> : <View style={style} />;
}
