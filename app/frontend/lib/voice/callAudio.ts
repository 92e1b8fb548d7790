/** The phone's sound while people talk in a room. Without it the call goes on. */

import type { RemoteTrack, Room } from 'livekit-client';
import { NativeModules } from 'react-native';
import type { VynCallAudio } from '#/native-package';

export const voiceSupported = true;

const SESSION = {
  android: {
    preferredOutputList: ['speaker'],
    audioTypeOptions: {
      manageAudioFocus: true,
      audioMode: 'inCommunication',
      audioFocusMode: 'gainTransient',
      audioStreamType: 'voiceCall',
      audioAttributesUsageType: 'voiceCommunication',
      audioAttributesContentType: 'speech',
    },
  },
  ios: { defaultOutput: 'speaker' },
};

export const callAudio = (): VynCallAudio | undefined => NativeModules.audio;

export async function startVoiceAudio() {
  try {
    await callAudio()?.configure(SESSION);
    await callAudio()?.start();
  } catch (error) {
    console.warn('[voice] audio session start failed', error);
  }
}

export async function stopVoiceAudio() {
  try {
    await callAudio()?.stop();
  } catch {
    // One that never started can't stop.
  }
}

export const attachRemoteAudio = (track: RemoteTrack) => callAudio()?.play?.(track);
export const detachRemoteAudio = (track: RemoteTrack) => callAudio()?.silence?.(track);

/** The room may not be heard before the next press; true when that is so. */
export function armAudioUnblock(room: Room): boolean {
  const { resumeAtPress } = callAudio() ?? {};
  if (!resumeAtPress || room.canPlaybackAudio) return false;
  resumeAtPress(room);
  return true;
}
