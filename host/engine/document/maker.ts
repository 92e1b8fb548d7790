/** Makes leaves from what calls, documents and peers give: unreadable members fall back to their defaults. */

import { isBearable } from '#/native-package/bearable';
import { IMAGE_FILTER } from '#/native-package/engineCodes';
import type { BrushState, Cu, Paragraph } from '#/native-package/engineTypes';
import { reduceHtml } from '#/native-package/reduceHtml';
import type { BrushShelf, ImageNode, Leaf, RichTextNode, TextMeasurer, TextNode } from '../model.ts';
import { fraction, isRecord, type Members, number, text } from './members.ts';
import { newLeaf, newStroke } from './nodes.ts';
import { PackedPoints } from './packed.ts';
import { readPoints } from './points.ts';

/** Of the boxes that stand for what the canvas can't bear. */
const BOX_SIZE = 96;
/**
 * The corner of such a box is held between minus and plus this on both axes.
 */
const FARTHEST_BOX = 1e6;
/** What texts of items tell besides an item's own members. */
const TOLD_BESIDE = new Set([
  'lid',
  'id',
  'kind',
  'layerId',
  'owner',
  'order',
  'visible',
  'locked',
  'mirrorY',
  'points',
]);

/**
 * Packed points stay packed, so a stroke gets its box from their head without unpacking them.
 */
const pointsOf = (given: unknown) => (given instanceof PackedPoints ? given : readPoints(given));

/** Where a text stands and how it looks; its size follows. */
export type TextFields = Pick<TextNode, 'html' | 'x' | 'y' | 'rotation' | 'fontSize' | 'color' | 'fontFamily'>;

export type Maker = ReturnType<typeof createMaker>;

export function createMaker(shelf: BrushShelf, measurer: TextMeasurer) {
  // Unknown members are kept, but the checked ones are spread over them, and the `brushId`
  // argument wins over a given one. A width of 0 becomes 0.01 and a missing one 8; the color [2,
  // 0.5] becomes [1, 0.5, 0].
  function state(brushId: string, given: unknown): BrushState {
    // A nested "lid" would be taken for the item's own.
    const { lid: _, ...members } = isRecord(given) ? given : {};
    const color = Array.isArray(members.color) ? members.color : [];
    return {
      ...members,
      brushId,
      width: Math.max(0.01, number(members.width, 8)),
      opacity: fraction(members.opacity, 1),
      smoothness: fraction(members.smoothness, 0),
      color: [fraction(color[0], 0), fraction(color[1], 0), fraction(color[2], 0)],
    };
  }

  // A brush that the shelf doesn't know counts as no eraser.
  const isEraser = (brushId: string) => shelf.get(brushId)?.isEraser ?? false;

  /** How a stroke looks, whatever its points. */
  const look = (brushId: string, given: unknown) => ({
    brushId,
    state: state(brushId, given),
    isEraser: isEraser(brushId),
  });

  const stroke = (brushId: string, given: unknown, points: Float64Array | PackedPoints) =>
    newStroke({ ...look(brushId, given), points });

  // The html is reduced before it is measured, so the size belongs to the text that is kept.
  function writing(fields: TextFields): TextNode {
    const html = reduceHtml(fields.html);
    return newLeaf<TextNode>({ kind: 'text', ...fields, html, ...measurer.measure({ ...fields, html }) });
  }

  // An undefined html stays undefined rather than becoming empty, and the measurer gets the same
  // content that the node holds.
  function richText(paragraph: Paragraph, html: string | undefined, x: Cu, y: Cu, rotation: number): RichTextNode {
    const content = { paragraph, html: html === undefined ? undefined : reduceHtml(html) };
    return newLeaf<RichTextNode>({ kind: 'richtext', ...content, x, y, rotation, ...measurer.measure(content) });
  }

  // The default filter stands before the given members, which may replace it; the sizes stand
  // after them, so that a negative one ends as 0.
  function image(fields: Pick<ImageNode, 'src' | 'x' | 'y' | 'width' | 'height' | 'rotation'> & Partial<ImageNode>) {
    const { width, height, ...members } = fields;
    return newLeaf<ImageNode>({
      kind: 'image',
      filter: IMAGE_FILTER.None,
      ...members,
      width: Math.max(0, width),
      height: Math.max(0, height),
    });
  }

  /** What this device has kept is never lost: an item that would end the canvas is an empty box there. */
  function seal(item: Members): ImageNode {
    const { points } = item;
    // These end up as JSON without the outer braces: {"x":5,"src":"a"} is kept as "x":5,"src":"a".
    // Kind and points are held beside them. The item's own x and y stay in this text as they were
    // given, so limiting the box's place loses nothing.
    const own = Object.entries(item).filter(([name]) => !TOLD_BESIDE.has(name));
    // This stroke just carries the points and their box, so it gets no brush; the brush members of
    // the item stay in the text above.
    const stroke = points === undefined ? null : newStroke({ ...look('', {}), points: pointsOf(points) });
    // An x of 5e9 puts the box at 1e6; a value that is no finite number puts it at 0.
    const place = (value: unknown) => Math.max(-FARTHEST_BOX, Math.min(FARTHEST_BOX, number(value, 0)));
    return image({
      src: '',
      x: place(item.x ?? stroke?.box.minX),
      y: place(item.y ?? stroke?.box.minY),
      width: BOX_SIZE,
      height: BOX_SIZE,
      rotation: 0,
      placeholder: true,
      sealed: {
        kind: text(item.kind ?? 'stroke'),
        members: JSON.stringify(Object.fromEntries(own)).slice(1, -1),
        points: stroke,
      },
    });
  }

  /** A leaf of a document, or null for what is none. */
  function read(item: Members): Leaf | null {
    const { points, ...members } = item;
    // Packed points are judged by their box and count, which can be read without unpacking them
    // all. Other points are judged as given, apart from the remaining members.
    const isLight = points instanceof PackedPoints ? isBearable([points.box, points.count]) : isBearable(points);
    // This comes before the kind is looked at, so an unbearable item is sealed even where its kind
    // would otherwise give null.
    if (!isLight || !isBearable(members)) return seal(item);
    const x = number(item.x, 0);
    const y = number(item.y, 0);
    const rotation = number(item.rotation, 0);
    // An item without a kind is read as a stroke.
    switch (item.kind ?? 'stroke') {
      case 'stroke':
        return stroke(text(item.brushId), item.brushState, pointsOf(points));
      case 'text':
        return writing({
          html: text(item.html),
          x,
          y,
          rotation,
          fontSize: Math.max(0.01, number(item.fontSize, 24)),
          color: [fraction(item.r, 0), fraction(item.g, 0), fraction(item.b, 0), fraction(item.a, 1)],
          fontFamily: text(item.fontFamily),
        });
      // An unreadable paragraph becomes one without runs, so the item itself is kept.
      case 'richtext':
        return richText(
          readParagraph(item.paragraph) ?? { runs: [] },
          typeof item.html === 'string' ? item.html : undefined,
          x,
          y,
          rotation,
        );
      case 'image':
        // A picture without a source is no leaf. Sealed boxes also have an empty one, but they are
        // made by `image` directly and don't pass here.
        if (!text(item.src)) return null;
        return image({
          src: text(item.src),
          x,
          y,
          rotation,
          width: number(item.width, 0),
          height: number(item.height, 0),
          opacity: fraction(item.opacity, 1),
          filter: number(item.filter, 0),
        });
      default:
        return null;
    }
  }

  // `writing` goes out as `text`, a name that inside this module belongs to the function that
  // reads strings.
  return { stroke, look, isEraser, text: writing, richText, image, read };
}

/**
 * Null means that there is no list of runs at all. Entries that are no records are dropped and
 * other members pass through: runs of [{"kind":"a","size":-2}, 7] give one run, with its size and
 * text undefined.
 */
export function readParagraph(given: unknown): Paragraph | null {
  if (!isRecord(given) || !Array.isArray(given.runs)) return null;
  const runs = given.runs.filter(isRecord).map((run) => ({
    ...run,
    kind: text(run.kind),
    text: typeof run.text === 'string' ? run.text : undefined,
    size: typeof run.size === 'number' && run.size > 0 && Number.isFinite(run.size) ? run.size : undefined,
  }));
  return { ...given, runs };
}
