import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import type { NativeProps } from './element';

/** Plays an animation once its player is there; the player comes with the first. */
export function VynLottie({ source, children, ...view }: NativeProps & { source: string }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let stop = () => {};
    let isWanted = true;
    void import('lottie-web/build/player/lottie_light').then(({ default: player }) => {
      if (!isWanted || !box.current) return;
      const animation = player.loadAnimation({ container: box.current, animationData: JSON.parse(source) });
      stop = () => animation.destroy();
    });
    return () => {
      isWanted = false;
      stop();
    };
  }, [source]);
  return (
    <View {...view}>
      <div ref={box} style={{ width: '100%', height: '100%' }} />
    </View>
  );
}
