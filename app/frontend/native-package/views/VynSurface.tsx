import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';

export interface VynSurfaceReady {
  /** Physical pixels. */
  width: number;
  height: number;
  /** Physical pixels per dp, when the platform gives it. */
  scale?: number;
}

export interface VynSurfaceProps extends NativeViewProps {
  /** When the surface first exists, and at each new size. */
  onSurfaceReady?: (surface: VynSurfaceReady) => void;
}

export const VynSurfaceNativeComponent = nativeView<{
  enabled: boolean;
  onSurfaceReady?: (event: NativeEvent<VynSurfaceReady>) => void;
}>('VynSurface');

/** Hosts the drawing surface into which the engine renders. */
export function VynSurface({ onSurfaceReady, ...view }: VynSurfaceProps) {
  return (
    <VynSurfaceNativeComponent {...view} enabled onSurfaceReady={({ nativeEvent }) => onSurfaceReady?.(nativeEvent)} />
  );
}
