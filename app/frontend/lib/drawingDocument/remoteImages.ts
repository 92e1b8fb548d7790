/** Pictures that lie on a server: items name them, but the engine loads nothing from there by itself. */
import type { VynEngine } from '#/native-package';
import { attempt } from './attempt';
import { parseElementsWith } from './elements';

/** An image item as documents hold it. */
export interface ImageRecord {
  id: string;
  src: string;
  x: number;
  y: number;
  width: number;
  height: number;
  rotation: number;
  opacity: number;
  filter?: number;
}

type Fill = (engine: VynEngine, itemId: number, record: ImageRecord) => Promise<unknown>;

const REMOTE = /^(collab:\/\/files\/|https?:\/\/)/i;
const NAMES_REMOTE = /"src":\s*"(collab:\/\/files\/|https?:\/\/)/i;

let fill: Fill | null = null;

/** Rooms know how to download them, and register that here. */
export function fillRemoteImagesWith(next: Fill) {
  fill = next;
}

/** In the background; without a connection the item stays an empty box. */
export function fillIfRemote(engine: Partial<VynEngine>, itemId: number, record: ImageRecord) {
  if (fill && itemId > 0 && REMOTE.test(record.src)) fill(engine as VynEngine, itemId, record).catch(() => {});
}

/** The same for all items of a list that was just put on the canvas. */
export function fillRemoteImagesOf(
  engine: Partial<VynEngine>,
  read: () => string | undefined,
  ids: ReadonlyMap<string, number>,
) {
  const items = fill && attempt(read);
  if (!items) return;
  for (const record of parseElementsWith<ImageRecord>(items, NAMES_REMOTE)) {
    fillIfRemote(engine, ids.get(record.id) ?? 0, record);
  }
}
