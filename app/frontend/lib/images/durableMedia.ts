/** Pictures that the app keeps: its own copies, in a folder that outlives the picker's files. */
import { safeFileName, VynFs } from '#/native-package';

const WEBP_QUALITY = 80;
const LONGEST_SIDE = 4096;

async function mediaFolder() {
  const folder = `${await VynFs.documentDirectoryAsync()}media/`;
  if (!(await VynFs.getInfoAsync(folder)).exists) await VynFs.makeDirectoryAsync(folder, { intermediates: true });
  return folder;
}

function extensionOf(fileName = '') {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return /^[a-z0-9]{1,5}$/.test(extension) ? extension : 'jpg';
}

/** Moving pictures would lose their movement. */
async function transcode(uri: string, id: string, extension: string): Promise<string | null> {
  if (extension === 'gif') return null;
  try {
    const kept = `${await mediaFolder()}${id}.webp`;
    const options = { format: 'webp', quality: WEBP_QUALITY, maxDim: LONGEST_SIDE };
    return (await VynFs.transcodeImageAsync(uri, kept, options)) ? kept : null;
  } catch {
    return null; // A plain copy will do.
  }
}

/** Where a picked picture is from now on: where it was, when it can't be copied. */
export async function toDurableMediaUri(uri: string, id: string, fileName?: string): Promise<string> {
  const extension = extensionOf(fileName);
  const transcoded = await transcode(uri, id, extension);
  if (transcoded) return transcoded;
  try {
    const folder = await mediaFolder();
    if (uri.startsWith(folder)) return uri;
    const kept = `${folder}${id}.${extension}`;
    await VynFs.copyAsync(uri, kept);
    return kept;
  } catch {
    return uri;
  }
}

/** Leaves every file alone that isn't a copy made here. */
export async function deleteDurableMediaUri(uri: string): Promise<void> {
  try {
    const folder = `${await VynFs.documentDirectoryAsync()}media/`;
    // Addresses come from peers too: none may lead out of the folder.
    const name = uri.startsWith(folder) ? uri.slice(folder.length) : '';
    if (name && safeFileName(name) === name) await VynFs.deleteAsync(uri, { idempotent: true });
  } catch {
    // A file too many harms nobody.
  }
}
