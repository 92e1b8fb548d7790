/**
 * Reads what ships with the engine into the file store, where it is read-only: the engine opens it without waiting.
 */
import { BUNDLE, writeFile } from './files';

/** Shipped packs lie under the name that the folder of installed ones has too. */
const nameOf = (path: string) => path.slice('./engine/assets/'.length).replace(/^brushes\//, 'brushpacks/');
const addresses = import.meta.glob<string>('./engine/assets/**/*', { query: '?url', import: 'default', eager: true });

export async function loadShippedFiles() {
  await Promise.all(
    Object.entries(addresses).map(async ([path, address]) => {
      const reply = await fetch(address);
      if (!reply.ok) throw new Error(`${address}: ${reply.status}`);
      writeFile(BUNDLE + nameOf(path), new Uint8Array(await reply.arrayBuffer()));
    }),
  );
}
