/*
 * Offers a div as the host of a canvas and publishes it through setSurface, with its size in
 * device pixels and the pixel ratio. Box changes, window resizes and ratio changes lead to the
 * same report, which passes on only what is new and then tells onSurfaceReady.
 */
import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import type { NativeEvent } from '#/native-package/views/nativeView';
import type { VynSurfaceReady } from '#/native-package/views/VynSurface';
import { onPixelRatio } from '../pixelRatio';
import type { NativeProps } from './element';
import { currentSurface, setSurface } from './surface';

type Props = NativeProps & { enabled: boolean; onSurfaceReady?: (event: NativeEvent<VynSurfaceReady>) => void };

export function VynSurface({ enabled, onSurfaceReady, ...view }: Props) {
  const host = useRef<HTMLDivElement>(null);
  // The observers are set up once, on mount; through this ref they reach the callback of the
  // latest render.
  const ready = useRef(onSurfaceReady);
  useLayoutEffect(() => {
    ready.current = onSurfaceReady;
  });

  useLayoutEffect(() => {
    const canvasHost = host.current!;
    let reported = '';
    const report = () => {
      const scale = window.devicePixelRatio;
      const width = Math.round(canvasHost.clientWidth * scale);
      const height = Math.round(canvasHost.clientHeight * scale);
      const size = `${width} ${height} ${scale}`;
      // A box without area is not reported, and a size already told is not told twice. A box of
      // 100 by 50 at a ratio of 1.5 gives "150 75 1.5".
      if (width === 0 || height === 0 || size === reported) return;
      reported = size;
      setSurface({ canvasHost, width, height, scale });
      ready.current?.({ nativeEvent: { width, height, scale } });
    };
    const sizes = new ResizeObserver(report);
    sizes.observe(canvasHost);
    window.addEventListener('resize', report);
    // The ratio can change while the box keeps its CSS size, which the ResizeObserver would not
    // notice.
    const removeRatio = onPixelRatio(report);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', report);
      removeRatio();
      // The next surface may have taken over already.
      if (currentSurface()?.canvasHost === canvasHost) setSurface(null);
    };
  }, []);

  return (
    <View {...view}>
      <div ref={host} style={{ ...fill, pointerEvents: enabled ? undefined : 'none' }} />
      {view.children}
    </View>
  );
}

const fill = { position: 'absolute', inset: 0, overflow: 'hidden', touchAction: 'none', userSelect: 'none' } as const;
