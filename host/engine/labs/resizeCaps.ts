/** How far the handles may pull apparatus: its sliders, which take the new size over, have ends. */
import { RESIZE_MODE } from '#/native-package/engineCodes';
import type { Cu, Item, LabResizeCaps } from '#/native-package/engineTypes';
import { parse } from '../handle/convert.ts';
import type { ResizeCaps } from '../model.ts';

const MODES: ReadonlySet<unknown> = new Set(Object.values(RESIZE_MODE));

const isRange = (low: unknown, high: unknown) =>
  [low, high].every((end) => Number.isFinite(end) && (end as number) >= 0);

/** In canvas units; null = stretched as you like. */
function readCaps(text: string, dpr: number): ResizeCaps | null {
  const caps = parse(text) as LabResizeCaps | null;
  if (!caps || caps.mode === RESIZE_MODE.Free || !MODES.has(caps.mode)) return null;
  const { mode, minW, maxW, minH, maxH } = caps;
  if (!isRange(minW, maxW) || !isRange(minH, maxH)) return null;
  const range = (low: number, high: number): [Cu, Cu] => [low / dpr, (high || Infinity) / dpr];
  return { mode, width: range(minW, maxW), height: range(minH, maxH) };
}

export function createResizeCaps() {
  const known = new Map<Item, ResizeCaps>();
  return {
    of: (id: Item) => known.get(id),
    set(id: Item, text: string, dpr: number) {
      const caps = readCaps(text, dpr);
      if (caps) known.set(id, caps);
      else known.delete(id);
    },
  };
}
