import type { TrackPublishDefaults, VideoCodec } from 'livekit-client';
import type { ClassVideoPolicy } from '#/lib/config';

type Supports = (codec: 'av1' | 'vp9') => boolean;

/** How the camera is sent: with the policy's codec, or the next best that this device can encode. */
export function videoPublishDefaults(policy: ClassVideoPolicy, supports: Supports): Partial<TrackPublishDefaults> {
  let codec = policy.codec;
  if (codec === 'av1' && !supports('av1')) codec = 'vp9';
  if (codec === 'vp9' && !supports('vp9')) codec = 'vp8';
  const encoding = { maxBitrate: Math.max(20, policy.maxKbps) * 1000, maxFramerate: Math.max(1, policy.fps) };
  const isUnderstoodByAll = codec === 'vp8' || codec === 'h264';
  return {
    videoCodec: codec as VideoCodec,
    videoEncoding: encoding,
    simulcast: false,
    backupCodec: !isUnderstoodByAll && { codec: policy.backupCodec as 'vp8' | 'h264', encoding },
    degradationPreference: 'balanced',
  };
}

/** Always upright, whichever way the policy names its sides. */
export const captureBox = ({ width, height }: ClassVideoPolicy) => ({
  width: Math.min(width, height),
  height: Math.max(width, height),
});
