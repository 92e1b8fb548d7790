/** Reads what ships with the engine into the file store, where it is read-only: the engine opens it without waiting. */
import { BUNDLE, writeFile } from './files';

const HOME = './engine/assets/';
const addresses = import.meta.glob<string>('./engine/assets/**/*', { query: '?url', import: 'default', eager: true });

export async function loadShippedFiles() {
  await Promise.all(
    Object.entries(addresses).map(async ([path, address]) => {
      const reply = await fetch(address);
      if (!reply.ok) throw new Error(`${address}: ${reply.status}`);
      writeFile(BUNDLE + path.slice(HOME.length), new Uint8Array(await reply.arrayBuffer()));
    }),
  );
}
