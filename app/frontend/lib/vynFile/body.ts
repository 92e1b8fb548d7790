/** What stands in a document file, and the strict reading of files that come from elsewhere. */
import type { LayerRecord } from '#/lib/layers/layerModel';
import { bearableName } from '#/native-package/bearable';
import { reduceHtml } from '#/native-package/reduceHtml';
import type { StoredItem } from '../drawingDocument/applyItem';
import type { DrawingDocument, Viewport } from '../drawingDocument/document';
import type { OverlayState, WorkspaceState } from '../workspaceSnapshot';

/** From image sources, or from keys of stored blobs, to base64. */
export interface VynAssets {
  images: Record<string, string>;
  kv: Record<string, string>;
}

/** Members in the order in which files hold them. */
export interface VynBody {
  format: 'vyn';
  version: 1;
  meta: { name: string; tags: string[]; createdAt: number; updatedAt: number; itemCount?: number };
  document: DrawingDocument;
  assets: VynAssets;
  thumbnail?: string;
}

export interface ReceivedDrawing {
  name: string;
  tags: string[];
  /**
   * What the file states, if that is a finite number, else the length of the items; the two may
   * differ.
   */
  itemCount: number;
  /** All but the items. */
  document: Omit<DrawingDocument, 'itemsPayloadJson'>;
  items: StoredItem[];
  images: [source: string, base64: string][];
  blobs: [key: string, base64: string][];
  thumbnail: string;
}

type Members = Record<string, unknown>;

const isRecord = (value: unknown): value is Members =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const isText = (value: unknown): value is string => typeof value === 'string';
const recordOf = (value: unknown): Members => (isRecord(value) ? value : {});
const numberOr = (value: unknown, otherwise: number) =>
  typeof value === 'number' && Number.isFinite(value) ? value : otherwise;
/**
 * Nothing is converted, so "5" and null fail. No values at all pass, which is why a colour's
 * length needs its own check.
 */
const areNumbers = (...values: unknown[]) => values.every((value) => Number.isFinite(value));

/**
 * Undefined stands for both malformed JSON and a value that is no text, so callers need only check
 * the shape of the result.
 */
function parse(text: unknown): unknown {
  try {
    return isText(text) ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * All or nothing: one bad number or a zoom of 0 or less gives null. A missing rotation counts as
 * 0, but a null one spoils the viewport.
 */
function readViewport(given: unknown): Viewport | null {
  const { panX, panY, zoom, rotation = 0 } = recordOf(given);
  return areNumbers(panX, panY, zoom, rotation) && (zoom as number) > 0
    ? ({ panX, panY, zoom, rotation } as Viewport)
    : null;
}

/**
 * Gives a list of one or none, so that flatMap drops a layer without a numeric id. Flags need a
 * real boolean: a layer is visible unless the file says false, and locked only if it says true.
 * Children are not taken over from the file.
 */
function readLayer(given: unknown): LayerRecord[] {
  if (!isRecord(given) || !areNumbers(given.id)) return [];
  return [
    {
      id: given.id as number,
      name: isText(given.name) ? bearableName(given.name) : 'Layer',
      visible: given.visible !== false,
      locked: given.locked === true,
      opacity: numberOr(given.opacity, 1),
      blend_mode: numberOr(given.blend_mode, 0),
      parent_id: numberOr(given.parent_id, 0),
      is_group: given.is_group === true,
      has_erasers: given.has_erasers === true,
      active: given.active === true,
      children: [],
    },
  ];
}

const WIDEST_BRUSH = 1000;
const MOST_TAGS = 1000;

/**
 * A brush is taken whole or not at all: a width of 1000 passes, 1001 loses the brush, and so does
 * a colour of three numbers. The given object itself is passed on, with whatever further members
 * it has.
 */
function readBrush(given: unknown): DrawingDocument['brush'] {
  const { id, width, opacity, smoothness, color } = recordOf(given);
  const isWhole = isText(id) && areNumbers(width, opacity, smoothness) && Array.isArray(color) && areNumbers(...color);
  return isWhole && color.length === 4 && (width as number) <= WIDEST_BRUSH
    ? (given as DrawingDocument['brush'])
    : undefined;
}

/**
 * The version is set here, not read. Brush, overlays and selection are left out entirely when
 * unusable, while viewport, layers and workspace are always present, if need be as null or empty.
 * Of workspace and overlays only the outer shape is checked; their members stay as the file has
 * them.
 */
function readDocument(given: Members): ReceivedDrawing['document'] {
  const { layers, selectedWireIds, overlays } = given;
  const brush = readBrush(given.brush);
  return {
    version: 2,
    viewport: readViewport(given.viewport),
    layers: Array.isArray(layers) ? layers.flatMap(readLayer) : [],
    activeLayerId: numberOr(given.activeLayerId, 0),
    workspace: recordOf(given.workspace) as WorkspaceState,
    ...(brush && { brush }),
    ...(isRecord(overlays) && { overlays: overlays as OverlayState }),
    ...(Array.isArray(selectedWireIds) && { selectedWireIds: selectedWireIds.filter(isText) }),
  };
}

/**
 * Markup is reduced before anything can show it, and html that is no text is removed. The other
 * members pass unchanged, the picture source too, which Arrival.sourceFor decides on.
 */
function readItem(given: Members): StoredItem {
  const { html, ...item } = given;
  return isText(html) ? { ...given, html: reduceHtml(html) } : item;
}

/**
 * An empty text counts as a picture that did not come along, so its source gets no local
 * replacement.
 */
const textEntries = (given: unknown) =>
  Object.entries(recordOf(given)).filter((entry): entry is [string, string] => isText(entry[1]) && entry[1] !== '');

/** Null for what is no whole drawing. Whatever else is unreadable takes its default. */
export function readReceivedDrawing(text: string): ReceivedDrawing | null {
  const body = parse(text);
  if (!isRecord(body) || body.format !== 'vyn' || !isRecord(body.meta) || !isRecord(body.document)) return null;
  const { name, tags = [], itemCount } = body.meta;
  // The items are JSON text inside the JSON, hence a second parse; broken text gives undefined and
  // is refused below as no array.
  const items = parse(body.document.itemsPayloadJson);
  // Here one bad entry refuses the whole drawing, unlike a bad layer, which is merely dropped.
  // Missing tags became an empty list above, but null is refused.
  if (!Array.isArray(tags) || !tags.every(isText) || !Array.isArray(items) || !items.every(isRecord)) return null;
  return {
    name: (isText(name) && bearableName(name)) || 'Imported drawing',
    tags: tags.slice(0, MOST_TAGS).map(bearableName),
    itemCount: numberOr(itemCount, items.length),
    document: readDocument(body.document),
    items: items.map(readItem),
    images: textEntries(recordOf(body.assets).images),
    blobs: textEntries(recordOf(body.assets).kv),
    thumbnail: isText(body.thumbnail) ? body.thumbnail : '',
  };
}
