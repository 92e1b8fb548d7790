import { DOCUMENTS, holdFile, listFiles, normalizeUri, readFile, removeFile, writeFile } from '../../files.ts';
import type { BrushShelf } from '../model.ts';
import type { Brush } from './brush.ts';
import { type Files, type Pack, readArchive, readPack } from './pack.ts';

/** The shelf lists whole records. */
export interface Shelf extends BrushShelf {
  readonly brushes: readonly Brush[];
  get(id: string): Brush | undefined;
}

/** Installed packs lie here unpacked, a folder each, so that image views can show their textures. */
export const INSTALLED_PACKS = `${DOCUMENTS}brushpacks`;
const CONTENTS = 'pack.json';

/** The path that brush records name: without "file://". */
const pathOf = (uri: string) =>
  normalizeUri(uri)
    .replace(/^file:\/\//, '')
    .replace(/\/$/, '');

function filesIn(folder: string): Files {
  const start = `${normalizeUri(folder)}/`;
  return new Map(listFiles(folder).map((uri) => [uri.slice(start.length), readFile(uri)!]));
}

export function createBrushShelf(): Shelf {
  const packs = new Map<string, Pack>();
  const byId = new Map<string, Brush>();
  const listeners = new Set<() => void>();
  let brushes: Brush[] = [];

  function put(pack: Pack) {
    packs.set(pack.id, pack);
    brushes = [...packs.values()].sort((a, b) => a.order - b.order).flatMap((each) => each.brushes);
    byId.clear();
    for (const brush of brushes) byId.set(brush.id, brush);
  }

  /** A pack may renew its own brushes, never take over another's. */
  const isFree = (pack: Pack) => pack.brushes.every(({ id }) => [undefined, pack.id].includes(byId.get(id)?.packId));

  function loadAll(folder: string) {
    for (const uri of listFiles(folder)) {
      if (!uri.endsWith(`/${CONTENTS}`)) continue;
      const home = uri.slice(0, -CONTENTS.length - 1);
      const pack = readPack(filesIn(home), pathOf(home));
      if (pack && isFree(pack)) put(pack);
    }
  }

  const tell = () => {
    for (const listener of [...listeners]) listener();
  };

  return {
    get brushes() {
      return brushes;
    },
    get: (id) => byId.get(id),
    load(folder) {
      loadAll(folder);
      loadAll(INSTALLED_PACKS);
      tell();
    },
    install(bytes) {
      const files = readArchive(bytes);
      const id = files && readPack(files, '')?.id;
      const home = `${INSTALLED_PACKS}/${id}`;
      const pack = files && id ? readPack(files, pathOf(home)) : null;
      if (!files || !pack || !isFree(pack)) return '';
      for (const uri of listFiles(home)) removeFile(uri);
      // The contents come last: a pack that was cut off while it was written counts as not installed.
      const named = [...files].sort(([a], [b]) => Number(a === CONTENTS) - Number(b === CONTENTS));
      for (const [name, content] of named) {
        // Ink is drawn within a call: it can't wait for the disk.
        holdFile(`${home}/${name}`);
        writeFile(`${home}/${name}`, content);
      }
      put(pack);
      tell();
      return pack.id;
    },
    onChange(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
