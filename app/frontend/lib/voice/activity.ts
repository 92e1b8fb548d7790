/** Tells the room, whose spotlight follows it, whether this camera's user speaks or moves. */

const QUIET_MS = 1500;

export interface Activity {
  camera: boolean;
  speaking: boolean;
  moving: boolean;
}

export function createActivity(onActivity: (activity: Activity) => void) {
  let last: Activity = { camera: false, speaking: false, moving: false };
  let quiet: ReturnType<typeof setTimeout> | null = null;
  const endPause = () => {
    if (quiet) clearTimeout(quiet);
    quiet = null;
  };

  /** Without a camera nobody speaks or moves. */
  const report = (patch: Partial<Activity>) => {
    const { camera, speaking, moving } = { ...last, ...patch };
    const next = { camera, speaking: camera && speaking, moving: camera && moving };
    if (next.camera === last.camera && next.speaking === last.speaking && next.moving === last.moving) return;
    last = next;
    onActivity(next);
  };

  return {
    report,
    /** For a room that may have missed it. */
    repeat() {
      if (last.camera) onActivity(last);
    },
    /** A pause for breath is none. */
    noteSpeaking(isSpeaking: boolean) {
      if (isSpeaking) {
        endPause();
        report({ speaking: true });
      } else if (last.speaking) {
        quiet ??= setTimeout(() => {
          quiet = null;
          report({ speaking: false });
        }, QUIET_MS);
      }
    },
    clear() {
      endPause();
      last = { camera: false, speaking: false, moving: false };
    },
  };
}
