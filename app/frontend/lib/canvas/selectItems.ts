import type { VynEngine } from '#/native-package';

/** These items and no others. An engine that takes them one by one tells of the whole selection each time. */
export function selectItems(engine: VynEngine, ids: readonly number[]) {
  if (engine.selectItems) return engine.selectItems(ids);
  engine.selectionClear();
  for (const id of ids) engine.selectionAddItem(id);
}
