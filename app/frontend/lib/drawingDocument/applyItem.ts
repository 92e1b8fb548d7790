/** Puts one item on the canvas by the calls that rooms use: the way for engines that take no whole documents. */
import type { Paragraph, VynEngine } from '#/native-package';
import { isBrushAvailable } from '#/native-package';
import { ensureMathFontsFor } from '../brushCatalog';
import { setRichTextSource } from '../richText/sources';
import { attempt } from './attempt';
import { fetchMissingBrushPacks } from './missingBrushes';
import { fillIfRemote } from './remoteImages';

type Engine = Partial<VynEngine>;

/** An item of any kind. Documents of every age and origin come here, so each member may be missing. */
export interface StoredItem {
  id?: string;
  kind?: string;
  layerId?: number;
  owner?: string;
  visible?: boolean;
  locked?: boolean;
  opacity?: number;
  x?: number;
  y?: number;
  rotation?: number;
  brushId?: string;
  brushState?: object;
  points?: object[];
  html?: string;
  fontSize?: number;
  r?: number;
  g?: number;
  b?: number;
  a?: number;
  fontFamily?: string;
  paragraph?: Paragraph;
  src?: string;
  width?: number;
  height?: number;
  filter?: number;
  children?: string[];
}

/**
 * Colours are packed as alpha, red, green, blue from the top byte down, so this is opaque black.
 */
const BLACK = 0xff000000;
/**
 * Cuts one byte out of a packed colour and scales it to 0 to 1: 0xff336699 with a shift of 8 gives
 * 0x66, which is 102, and so 0.4.
 */
const byteOf = (color: number, shift: number) => ((color >>> shift) & 0xff) / 255;

/**
 * A missing rotation and a rotation of 0 both need no call.
 */
function turn(engine: Engine, id: number, rotation: number | undefined) {
  if (id > 0 && rotation) engine.setItemRotation?.(id, rotation);
}

/**
 * Joins all runs into one plain text, with a line break for each 'br'. Size, family and colour
 * come from the first run that is not a break, so differences between runs are lost. The caller
 * must have checked that `peerTextApply` exists.
 */
function applyParagraphAsText(engine: Engine, { id = '', paragraph, x = 0, y = 0 }: StoredItem): number {
  const runs = paragraph?.runs ?? [];
  const text = runs.map((run) => (run.kind === 'br' ? '\n' : (run.text ?? ''))).join('');
  const { size = 24, family = '', color = BLACK } = runs.find(({ kind }) => kind !== 'br') ?? {};
  const [r, g, b, a] = [16, 8, 0, 24].map((shift) => byteOf(color, shift)) as [number, number, number, number];
  return engine.peerTextApply!(id, text, x, y, size, r, g, b, a, family);
}

function applyRichText(engine: Engine, item: StoredItem): number {
  const { id: wire = '', paragraph = {}, html, x = 0, y = 0, rotation } = item;
  let id = 0;
  if (engine.peerRichTextApply) {
    const text = JSON.stringify(paragraph);
    // Without fonts the old look stays, and a toast has told.
    ensureMathFontsFor(engine, text)?.catch(() => {});
    id = engine.peerRichTextApply(wire, text, x, y);
    turn(engine, id, rotation);
    // Needs the id from the call above, so it is skipped when the engine refused the paragraph.
    if (id > 0 && html) engine.updateText?.(id, html);
  } else if (engine.peerTextApply) {
    id = applyParagraphAsText(engine, item);
  }
  if (html) setRichTextSource(id, html);
  return id;
}

function applyText(engine: Engine, item: StoredItem): number {
  // These defaults make a text without stored style opaque black at size 24.
  const { id: wire = '', html, x = 0, y = 0, fontSize = 24, r = 0, g = 0, b = 0, a = 1, fontFamily = '' } = item;
  const id = engine.peerTextApply?.(wire, html ?? '', x, y, fontSize, r, g, b, a, fontFamily) ?? 0;
  turn(engine, id, item.rotation);
  if (html) setRichTextSource(id, html);
  return id;
}

function applyImage(engine: Engine, item: StoredItem): number {
  const { src, x = 0, y = 0, width = 0, height = 0, rotation = 0, opacity = 1, filter } = item;
  // Without a source there is nothing to show; the 0 makes the caller count the item as missing.
  if (!src) return 0;
  const id = engine.peerImageApply?.(src, x, y, width, height, rotation, opacity) ?? 0;
  if (!(id > 0)) return 0;
  // Only undefined is left out, so filter 0 still reaches the engine.
  if (filter !== undefined) engine.setItemImageFilter?.(id, filter);
  fillIfRemote(engine, id, { id: String(item.id ?? ''), src, x, y, width, height, rotation, opacity, filter });
  return id;
}

function applyStroke(engine: Engine, { brushId = '', brushState = {}, points = [] }: StoredItem): number {
  if (!engine.applyCollabStroke) return 0;
  const id = engine.applyCollabStroke(brushId, JSON.stringify(brushState), JSON.stringify(points));
  // The stroke is already on the canvas by now; the pack of its missing brush is asked for
  // afterwards.
  if (brushId && !isBrushAvailable(brushId)) fetchMissingBrushPacks(engine, [brushId]);
  return id;
}

/**
 * Groups have no entry, as they are formed from finished items and not applied by themselves.
 */
const APPLY: Record<string, (engine: Engine, item: StoredItem) => number> = {
  stroke: applyStroke,
  text: applyText,
  richtext: applyRichText,
  image: applyImage,
};

/** What every kind of item may carry. */
function applyCommon(engine: Engine, id: number, item: StoredItem) {
  // Each property has its own `attempt`, so one that the engine rejects does not cost the item the
  // others.
  if (item.id) attempt(() => engine.setItemCollabId?.(id, item.id!));
  if (item.owner) attempt(() => engine.setItemOwner?.(id, item.owner!));
  // Images received their opacity when they were applied.
  if (item.kind !== 'image' && item.opacity !== undefined) attempt(() => engine.setItemOpacity?.(id, item.opacity!));
  // Only an explicit false hides the item; a missing value leaves it visible.
  if (item.visible === false) attempt(() => engine.setItemVisible?.(id, 0));
  if (item.locked) attempt(() => engine.setItemLocked?.(id, 1));
}

/** The new item's id, or 0. */
export function applyOneItem(engine: Engine, item: StoredItem): number {
  const { kind = 'stroke' } = item;
  // Looks at own keys only, so a kind such as 'toString' does not find an inherited function. An
  // item without a kind counts as a stroke.
  if (!Object.hasOwn(APPLY, kind)) return 0;
  const id = attempt(() => APPLY[kind]!(engine, item)) ?? 0;
  if (!(id > 0)) return 0;
  applyCommon(engine, id, item);
  return id;
}
