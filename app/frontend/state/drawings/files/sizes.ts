/** The library shows how large the files of drawings are; they are worked out ahead, so that no list waits for them. */
import type { VynEngine } from '#/native-package';
import { drawingStore, findDrawing, patchDrawings } from '#/state/drawingStore';
import { buildVynFile } from './build';

/** For each drawing, the `updatedAt` at which its file was last built, or could not be. */
const built = new Map<string, number>();
const unbuildable = new Map<string, number>();
let isBackfilling = false;

export const stampVynSize = (id: string, vynSize: number) => patchDrawings([id], { vynSize });

/** Works out a few sizes that are still missing. */
export async function backfillVynSizes(engine: VynEngine, limit = 4) {
  if (isBackfilling) return;
  isBackfilling = true;
  try {
    const missing = drawingStore
      .get('list')
      .filter(({ id, deletedAt, vynSize, updatedAt }) => !deletedAt && !vynSize && unbuildable.get(id) !== updatedAt);
    for (const record of missing.slice(0, limit)) {
      // One that cannot be built would else take a place at every call.
      unbuildable.set(record.id, record.updatedAt);
      const file = await buildVynFile(engine, record).catch(() => null);
      if (!file) continue;
      unbuildable.delete(record.id);
      stampVynSize(record.id, file.length);
    }
  } finally {
    isBackfilling = false;
  }
}

/** In the background, when somebody seems about to look. */
export function prewarmVynFile(engine: VynEngine, id: string) {
  const record = findDrawing(id);
  if (!record || built.get(id) === record.updatedAt) return;
  buildVynFile(engine, record)
    .then((file) => {
      if (!file) return;
      built.set(id, record.updatedAt);
      stampVynSize(id, file.length);
    })
    // Whoever asks for the file itself will hear of it.
    .catch(() => {});
}
