/*
 * Offers the app's file calls on top of the store in ../files. Reading fails with the code
 * vynfs_read, and a change outside the app's folders with vynfs_write. Texts, copies and converted
 * pictures all pass through one inner write, which settles only after the save step.
 */
import type { VynFs } from '#/native-package/moduleTypes';
import { fromBase64, toBase64 } from '../base64';
import {
  CACHE,
  DOCUMENTS,
  isFolder,
  isOwnFile,
  loadFile,
  makeFolder,
  removeFile,
  removeFolder,
  sharedUri,
  writeFile,
} from '../files';
import { transcode } from './transcode';

type Code = 'vynfs_read' | 'vynfs_write';

const failure = (code: Code, message: string) => Object.assign(new Error(message), { code });

async function readable(uri: string): Promise<Uint8Array> {
  const bytes = await loadFile(uri);
  // An empty file still gives an array, which is truthy, so it counts as readable.
  if (!bytes) throw failure('vynfs_read', `Can't read ${uri}`);
  return bytes;
}

/** Names come from documents, peers and the server too: one of them may point anywhere. */
function own(uri: string): string {
  if (!isOwnFile(uri)) throw failure('vynfs_write', `Outside the app's folders: ${uri}`);
  return uri;
}

/** `saved` settles once all written files are durable; a removal waits for `beforeRemoval`. */
export function createFsModule(
  saved: () => Promise<void>,
  beforeRemoval: (uri: string) => Promise<void> = async () => {},
): VynFs {
  const write = async (uri: string, bytes: Uint8Array) => {
    if (isFolder(own(uri))) throw failure('vynfs_write', `A folder: ${uri}`);
    writeFile(uri, bytes);
    // What is written in the same moment becomes durable together.
    await null;
    return saved();
  };
  return {
    dirs: async () => ({ document: DOCUMENTS, cache: CACHE }),
    async read(uri, base64) {
      const bytes = await readable(uri);
      // Without ignoreBOM the decoder would drop a leading byte order mark, and a text read and
      // written back would have changed.
      return base64 ? toBase64(bytes) : new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);
    },
    write: async (uri, content, base64) => write(uri, base64 ? fromBase64(content) : new TextEncoder().encode(content)),
    copy: async (from, to) => write(to, await readable(from)),
    async remove(uri) {
      // The ownership check runs before the callback, so a foreign address never reaches it.
      await beforeRemoval(own(uri));
      // The address may name a file or a folder, so both removals are tried.
      removeFile(uri);
      removeFolder(uri);
      await saved();
    },
    async info(uri) {
      const bytes = await loadFile(uri);
      const isDirectory = !bytes && isFolder(uri);
      return { exists: isDirectory || bytes !== null, isDirectory, size: bytes?.length ?? 0 };
    },
    async mkdir(uri) {
      // A folder that exists is accepted as it is; only a new one has to lie in the app's folders.
      if (!isFolder(uri)) makeFolder(own(uri));
    },
    async contentUri(uri) {
      await readable(uri);
      return sharedUri(uri);
    },
    async transcodeImage(source, dest, format, quality, maxDim) {
      // Checked ahead of the conversion, so that no work is spent on a refused target. Without a
      // picture the target stays untouched.
      own(dest);
      const picture = await transcode(source, format, quality, maxDim);
      if (!picture) return null;
      await write(dest, picture);
      return true;
    },
  };
}
