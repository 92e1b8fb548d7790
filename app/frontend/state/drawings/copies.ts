/** Copies of stored drawings: asked for, or kept from being replaced. */
import { attempt } from '#/lib/drawingDocument/attempt';
import type { DocumentItem, VynEngine } from '#/native-package';
import { addDrawingMetas, contentKey, type DrawingMeta, findDrawing, newDrawingMeta } from '../drawingStore';
import { pushNotification } from '../inbox/notifications';
import { findUnshown, forgetUnshown, type HasHad } from './storedContent';
import { copyThumbnail } from './thumbnails';

/** Not in the list yet. Throws when it can't be stored: an empty copy would pass for a full one. */
export function storeCopy(
  engine: Partial<Pick<VynEngine, 'kvSet'>>,
  { name, folderId, itemCount }: Partial<DrawingMeta>,
  content: string | null | undefined,
): DrawingMeta {
  const copy = { ...newDrawingMeta(name, folderId), itemCount };
  if (content) engine.kvSet!(contentKey(copy.id), content);
  return copy;
}

/** Without the places of pictures that have not come. */
const readItems = (text: string) =>
  (JSON.parse(text) as DocumentItem[]).filter((item) => item.kind !== 'image' || item.src);

/** Whether everything that was stored stands on the canvas, too, or is a room's. */
function isWhollyShown(engine: VynEngine, content: string, hasHad?: HasHad): boolean {
  const isShown = attempt(() => {
    const shown = new Set(readItems(engine.getAllStrokesPayload!()).map(({ id }) => id));
    return readItems(JSON.parse(content).itemsPayloadJson).every((item) => hasHad?.(item) ?? shown.has(item.id));
  });
  return isShown ?? false;
}

const DAY_AND_TIME = new Intl.DateTimeFormat('en-GB', {
  day: 'numeric',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
});
/** At the end of a name that was given here. */
const EARLIER_TIME = /, \d+ \p{L}+,? \d+:\d+$/u;

/** To be called right before a save: what that would replace, and the canvas lacks, becomes a drawing of its own. */
export function putUnshownAside(engine: VynEngine, id: string) {
  const old = findUnshown(id);
  if (old && !isWhollyShown(engine, old.content, old.hasHad)) {
    const drawing = findDrawing(id);
    const name = `${(drawing?.name ?? 'Untitled').replace(EARLIER_TIME, '')}, ${DAY_AND_TIME.format(drawing?.updatedAt)}`;
    const copy = storeCopy(engine, { ...drawing, name }, old.content);
    addDrawingMetas([copy]);
    copyThumbnail(copy.id, drawing?.thumbnailUri);
    const body = `It is in the library as "${copy.name}".`;
    pushNotification({ kind: 'system', title: 'Your earlier version is kept', body });
  }
  forgetUnshown(id);
}
