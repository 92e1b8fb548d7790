// biome-ignore lint/correctness/useReactNativePlatformComponents: the app is for Android
import { Linking, PermissionsAndroid } from 'react-native';

/** "blocked": the phone will not ask again. */
export type MicPermission = 'granted' | 'denied' | 'blocked' | 'unsupported';

/** Asks only where the right is not held yet. Every failure counts as a refusal. */
export async function requestMicPermission(): Promise<MicPermission> {
  try {
    const { RECORD_AUDIO } = PermissionsAndroid.PERMISSIONS;
    if (await PermissionsAndroid.check(RECORD_AUDIO)) return 'granted';
    const answer = await PermissionsAndroid.request(RECORD_AUDIO, {
      title: 'Microphone',
      message: 'Vyn uses your microphone so you can talk in the room.',
      buttonPositive: 'Allow',
      buttonNegative: 'Not now',
    });
    const { GRANTED, NEVER_ASK_AGAIN } = PermissionsAndroid.RESULTS;
    if (answer === GRANTED) return 'granted';
    return answer === NEVER_ASK_AGAIN ? 'blocked' : 'denied';
  } catch {
    return 'denied';
  }
}

export function openMicSettings() {
  // A phone without that page has nothing to show.
  void Linking.openSettings().catch(() => {});
}
