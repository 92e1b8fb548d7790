import type { Permission, PermissionStatus } from 'react-native';

/** The phone's permissions that the browser asks for too; it has no others, so these are held. */
const askedFor: Record<string, { name: string; media: MediaStreamConstraints }> = {
  'android.permission.RECORD_AUDIO': { name: 'microphone', media: { audio: true } },
  'android.permission.CAMERA': { name: 'camera', media: { video: true } },
};

async function stateOf(name: string): Promise<PermissionState> {
  try {
    return (await navigator.permissions.query({ name: name as PermissionName })).state;
  } catch {
    return 'prompt'; // a browser that does not tell
  }
}

export const PermissionsAndroid = {
  PERMISSIONS: {
    RECORD_AUDIO: 'android.permission.RECORD_AUDIO',
    CAMERA: 'android.permission.CAMERA',
    POST_NOTIFICATIONS: 'android.permission.POST_NOTIFICATIONS',
  },
  RESULTS: { GRANTED: 'granted', DENIED: 'denied', NEVER_ASK_AGAIN: 'never_ask_again' },

  async check(permission: Permission): Promise<boolean> {
    const asked = askedFor[permission];
    return !asked || (await stateOf(asked.name)) === 'granted';
  },

  async request(permission: Permission): Promise<PermissionStatus> {
    const asked = askedFor[permission];
    if (!asked) return 'granted';
    try {
      const stream = await navigator.mediaDevices.getUserMedia(asked.media);
      for (const track of stream.getTracks()) track.stop();
      return 'granted';
    } catch (error) {
      // A device that is missing or in use refuses nobody: whoever wants it hears what it lacks.
      const { name } = error as DOMException;
      if (name === 'NotFoundError' || name === 'NotReadableError') return 'granted';
      return (await stateOf(asked.name)) === 'denied' ? 'never_ask_again' : 'denied';
    }
  },

  async requestMultiple(permissions: Permission[]) {
    const answers: Partial<Record<Permission, PermissionStatus>> = {};
    for (const permission of permissions) answers[permission] = await PermissionsAndroid.request(permission);
    return answers;
  },
};
