/*
 * Shows a video track by attaching it to a muted video element that fills the view. A new track,
 * or unmounting, detaches the old one from the same element first.
 */
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import type { NativeProps } from './element';

interface VideoProps extends NativeProps {
  track: { attach(player: HTMLMediaElement): void; detach(player: HTMLMediaElement): void };
  mirror?: boolean;
}

export function VynVideoTrack({ track, mirror, children, ...view }: VideoProps) {
  const player = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const element = player.current!;
    track.attach(element);
    return () => track.detach(element);
  }, [track]);
  // The mirroring is a CSS flip of the element; the track itself is not changed.
  return (
    <View {...view}>
      <video ref={player} muted playsInline style={{ ...cover, transform: mirror ? 'scaleX(-1)' : undefined }} />
    </View>
  );
}

const cover = { position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'cover' } as const;
