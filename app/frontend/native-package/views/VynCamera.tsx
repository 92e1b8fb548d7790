/*
 * Puts a React face on the native camera view: it fills in defaults, renames the capture counter
 * and unwraps native events, so callers receive bare payloads.
 */
import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  facing?: number;
  flash?: number;
  active?: boolean;
  streaming?: boolean;
  streamIntervalMs?: number;
  streamSize?: number;
  streamQuality?: number;
}

export interface VynCameraProps extends NativeViewProps, Attributes {
  /** Each new number takes a picture. */
  captureSignal?: number;
  onCapture?: (payload: unknown) => void;
  onFrame?: (payload: unknown) => void;
}

export const VynCameraNativeComponent = nativeView<
  Attributes & {
    /**
     * Carries `captureSignal`; a caller asks for a picture by changing the number, not by calling
     * a method.
     */
    captureNonce: number;
    onCapture?: (event: NativeEvent<unknown>) => void;
    onFrame?: (event: NativeEvent<unknown>) => void;
  }
>('VynCamera');

export function VynCamera({
  facing = 0,
  flash = 0,
  active = true,
  captureSignal = 0,
  streaming = false,
  streamIntervalMs = 140,
  streamSize = 320,
  streamQuality = 60,
  onCapture,
  onFrame,
  ...view
}: VynCameraProps) {
  // The caller's view props come first, so the camera's own props win over them. Events without a
  // callback are dropped.
  return (
    <VynCameraNativeComponent
      {...view}
      {...{ facing, flash, active, streaming, streamIntervalMs, streamSize, streamQuality }}
      captureNonce={captureSignal}
      onCapture={({ nativeEvent }) => onCapture?.(nativeEvent)}
      onFrame={({ nativeEvent }) => onFrame?.(nativeEvent)}
    />
  );
}
