import { bytesToBase64 } from '#/lib/base64';
import { saveFileAs, shareFile } from '#/lib/systemActions';
import { type VynEngine, VynFs } from '#/native-package';
import { findDrawing } from '#/state/drawingStore';
import { buildVynFile } from './build';
import { stampVynSize } from './sizes';

/** A drawing's name as a file name that every system takes. */
export const documentFileName = (name: string) =>
  name
    .replace(/[^A-Za-z0-9_\- ]+/g, '')
    .trim()
    .replace(/ +/g, '_') || 'drawing';

async function buildFor(engine: VynEngine, id: string) {
  const record = findDrawing(id);
  const bytes = record && (await buildVynFile(engine, record));
  if (!bytes) return null;
  stampVynSize(id, bytes.length);
  return { fileName: `${documentFileName(record.name)}.vyn`, bytes };
}

const write = (uri: string, bytes: Uint8Array) =>
  VynFs.writeAsStringAsync(uri, bytesToBase64(bytes), { encoding: 'base64' });

/** Writes the drawing's file among the exports, over an earlier one of that name. */
export async function exportVynFile(engine: VynEngine, id: string): Promise<{ uri: string; size: number } | null> {
  const file = await buildFor(engine, id);
  if (!file) return null;
  const folder = `${await VynFs.documentDirectoryAsync()}vyn_exports/`;
  // Writing tells whether there is a place to write to.
  await VynFs.makeDirectoryAsync(folder).catch(() => {});
  const uri = folder + file.fileName;
  await write(uri, file.bytes);
  return { uri, size: file.bytes.length };
}

/** True once the share sheet was asked for. */
export async function shareVynFile(engine: VynEngine, id: string): Promise<boolean> {
  const name = findDrawing(id)?.name;
  const file = await exportVynFile(engine, id);
  return file !== null && shareFile(file.uri, 'application/octet-stream', `${name}.vyn`);
}

/** Lets the user save a copy somewhere; false when they think better of it. Fails when there is none to save. */
export async function saveVynFileAs(engine: VynEngine, id: string): Promise<boolean> {
  const file = await buildFor(engine, id);
  if (!file) throw new Error('The drawing has no content to save');
  const uri = (await VynFs.cacheDirectoryAsync()) + file.fileName;
  await write(uri, file.bytes);
  const place = await saveFileAs(uri, file.fileName);
  if (place === '') throw new Error('The file could not be saved there');
  return place !== null;
}
