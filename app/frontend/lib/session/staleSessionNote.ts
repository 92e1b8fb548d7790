import { VynFs } from '#/native-package';

/**
 * A note in the documents folder: secure storage refused a change, so what it holds is not the session that this device
 * should have. The next start then begins without one.
 */
const file = async () => `${await VynFs.documentDirectoryAsync()}vyn_stale_session`;

let noted = false;

export async function hasStaleSessionNote(): Promise<boolean> {
  try {
    noted = (await VynFs.getInfoAsync(await file())).exists;
  } catch {
    // No files, no note.
  }
  return noted;
}

export async function setStaleSessionNote(stale: boolean): Promise<void> {
  if (stale === noted) return;
  try {
    if (stale) await VynFs.writeAsStringAsync(await file(), 'stale');
    else await VynFs.deleteAsync(await file());
    noted = stale;
  } catch {
    // Both stores refuse: this run still does the right thing, and nothing more can be done for the next.
  }
}
