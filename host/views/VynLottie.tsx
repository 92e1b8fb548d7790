/*
 * Loads the light Lottie player on demand, builds an animation from the JSON text in source inside
 * its own div, and lets an intersection observer play or pause it. A new source tears the old
 * animation down and starts over.
 */
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import type { NativeProps } from './element';

/** Plays an animation once its player is there, and while it can be seen; the player comes with the first. */
export function VynLottie({ source, children, ...view }: NativeProps & { source: string }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let stop = () => {};
    let isWanted = true;
    void import('lottie-web/build/player/lottie_light').then(({ default: player }) => {
      const container = box.current;
      // The import can land after unmount or after a newer source. Nothing may be started then,
      // because the cleanup that would end it has already run.
      if (!isWanted || !container) return;
      const animation = player.loadAnimation({ container, animationData: JSON.parse(source), autoplay: false });
      const sight = new IntersectionObserver((changes) => {
        // Several changes may come in one batch; the last one is the present state.
        if (changes.at(-1)!.isIntersecting) animation.play();
        else animation.pause();
      });
      sight.observe(container);
      stop = () => {
        sight.disconnect();
        animation.destroy();
      };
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
