/** The drawing as an SVG document: outlines and texts stay sharp at every size, the rest is embedded as pictures. */
import { grow } from '../document/geometry.ts';
import { xmlText } from '../document/xmlText.ts';
import { isLab } from '../edits/images.ts';
import { formulaMarkup } from '../formulas/markup.ts';
import type { Content, ImageNode, Inker, LayerNode, Leaf, RichTextNode, StrokeNode, TextNode } from '../model.ts';
import { applyFrame, createPicture, type Frame, pixelsToBox } from '../render/frame.ts';
import { type PaintLeaf, strength } from '../render/paintItem.ts';
import { BLEND_MODES } from '../render/tilePicture.ts';
import { layoutOf } from '../text/layout.ts';
import { nextTurn } from './paint.ts';
import { recordPaths } from './svgInk.ts';

interface SvgJob {
  content: Content;
  frame: Frame;
  width: number;
  height: number;
  inker: Inker;
  paintLeaf: PaintLeaf;
  /**
   * Left out, it lets every leaf through.
   */
  accepts?(leaf: Leaf): boolean;
  /** Pictures that cover the whole region, under and over the drawing; "" = none. */
  under: string;
  over: string;
  /**
   * Gets the share of leaves done, after every PER_TURN of them. Nothing here catches what it
   * throws, so a throw ends the export.
   */
  onPause(done: number): void;
}

/** Pixels per unit of embedded pictures, as a multiple of the export's own. */
const FINENESS = 2;
/**
 * Pixels along the longer side of an embedded picture; this limit wins over FINENESS.
 */
const LARGEST = 3000;
const PER_TURN = 100;

const round = (value: number) => Math.round(value * 1000) / 1000;

export const coverWith = (width: number, height: number, picture: string) =>
  `<image width="${width}" height="${height}" href="${picture}"/>`;

export async function writeSvg(job: SvgJob): Promise<string> {
  const { content, frame, width, height, inker, paintLeaf } = job;
  const masks: string[] = [];
  // One pixel is enough: it is never painted on, only asked how it writes a colour.
  const palette = createPicture(1, 1);

  // Works in the drawing's units, since the group around all layers carries the frame. At a frame
  // scale of 1, a box 2000 wide gets min(2, 3000 / 2000) = 1.5 pixels per unit, so 3000 pixels.
  function asPicture(leaf: Leaf): string {
    const box = grow(leaf.bounds, 1);
    const [wide, high] = [box.maxX - box.minX, box.maxY - box.minY];
    const scale = Math.min(frame.scale * FINENESS, LARGEST / Math.max(wide, high));
    const picture = createPicture(Math.ceil(wide * scale), Math.ceil(high * scale));
    const isEraser = leaf.kind === 'stroke' && leaf.isEraser;
    // An eraser needs something to take away from, so the picture starts out full.
    if (isEraser) picture.fillRect(0, 0, picture.canvas.width, picture.canvas.height);
    applyFrame(picture, { x: -box.minX * scale, y: -box.minY * scale, scale, rotation: 0 });
    paintLeaf(picture, leaf, scale);
    if (isEraser) {
      // What it took away is what the mask has to hold.
      picture.resetTransform();
      // Source-out keeps the new fill where the picture has become empty: a spot with 0.25 left
      // gets 0.75. The transform is reset first because the rectangle is in pixels.
      picture.globalCompositeOperation = 'source-out';
      picture.fillRect(0, 0, picture.canvas.width, picture.canvas.height);
    }
    // Pixel counts were rounded up, so the picture's proportions can differ slightly from the
    // box's; it is stretched to fit exactly.
    const place = `x="${round(box.minX)}" y="${round(box.minY)}" width="${round(wide)}" height="${round(high)}"`;
    return `<image ${place} preserveAspectRatio="none" href="${picture.canvas.toDataURL('image/png')}"/>`;
  }

  /** Opens a group in which an item's box has its upper left corner at the origin. */
  function inBox({ x, y, width: w, height: h, rotation, mirrorY }: TextNode | RichTextNode | ImageNode, inner: string) {
    // Read from right to left: the item's centre moves to the origin, is flipped, turned, and then
    // put in place. With x 100, y 50, width 40 and height 20, that is a move by -20 -10 first and
    // by 120 60 last. SVG wants degrees where the model has radians.
    const turn = round((rotation * 180) / Math.PI);
    const place = `translate(${round(x + w / 2)} ${round(y + h / 2)}) rotate(${turn})${mirrorY ? ' scale(1 -1)' : ''}`;
    return `<g transform="${place} translate(${round(-w / 2)} ${round(-h / 2)})">${inner}</g>`;
  }

  function stroke(leaf: StrokeNode): string {
    const { brushId, points, state } = leaf;
    const black: [number, number, number] = [0, 0, 0];
    // An eraser is drawn as an ordinary black stroke, because its paths end up in a mask, where
    // black hides. The fallback gets the original leaf, so asPicture still sees an eraser.
    const ink = leaf.isEraser ? { brushId, points, state: { ...state, color: black } } : leaf;
    return recordPaths((context) => inker.paint(context, ink, frame.scale)) ?? asPicture(leaf);
  }

  /** A text's colour as every program knows it, and what makes it faint. */
  function inkOf(css: string): [color: string, faint: string] {
    palette.fillStyle = css;
    // "#1a1a2e" or "rgba(26, 26, 46, 0.5)"
    const color = String(palette.fillStyle);
    // The first group is greedy and stops at the last comma: "26, 26, 46" and "0.5". An opaque
    // colour doesn't match and is passed on as it is.
    const [, bytes, opacity] = /^rgba\((.*), (.*)\)$/.exec(color) ?? [];
    return bytes ? [`rgb(${bytes})`, ` opacity="${opacity}"`] : [color, ''];
  }

  function text(leaf: TextNode | RichTextNode): string {
    // Pieces are placed relative to the item's own corner, which is why the lines go through inBox
    // together.
    const lines = layoutOf(leaf).pieces.map((piece) => {
      const [color, faint] = inkOf(piece.color);
      if (piece.formula) {
        return `<g${faint}>${formulaMarkup(piece.formula, piece.x, piece.y, piece.size, color)}</g>`;
      }
      const look = `font-family="${xmlText(piece.family ? `${piece.family}, ` : '')}IBM Plex Sans, system-ui, sans-serif"`;
      const more = `${piece.bold ? ' font-weight="700"' : ''}${piece.italic ? ' font-style="italic"' : ''}${piece.underline ? ' text-decoration="underline"' : ''}`;
      // Where the font is missing, another one is fitted into the same place.
      const fit = `textLength="${round(piece.width)}" lengthAdjust="spacingAndGlyphs"`;
      const place = `x="${round(piece.x)}" y="${round(piece.y)}" font-size="${round(piece.size)}" ${fit}`;
      // Without xml:space, blanks at the ends of a piece and runs of blanks would collapse, and
      // textLength would stretch the remaining letters over the gap.
      return `<text ${place} ${look}${more} fill="${color}"${faint} xml:space="preserve">${xmlText(piece.text)}</text>`;
    });
    return inBox(leaf, lines.join(''));
  }

  function image(leaf: ImageNode): string {
    if (!leaf.svg || leaf.filter) return asPicture(leaf);
    const size = `width="${round(leaf.width)}" height="${round(leaf.height)}"`;
    // As lines, which a drawing program can edit.
    if (isLab(leaf.src)) {
      // Only the opening tag is changed, so sizes of shapes within stay. Its height must directly
      // follow its width, or the tag keeps its own size.
      return inBox(
        leaf,
        leaf.svg.replace(/^<svg[^>]*>/, (tag) => tag.replace(/ width="[^"]*" height="[^"]*"/, ` ${size}`)),
      );
    }
    // btoa takes only characters up to 255, so the text becomes UTF-8 first, one character per
    // byte: "é" turns into two. Going byte by byte avoids a single call with too many arguments.
    const source = new TextEncoder().encode(leaf.svg).reduce((all, byte) => all + String.fromCharCode(byte), '');
    return inBox(leaf, `<image ${size} preserveAspectRatio="none" href="data:image/svg+xml;base64,${btoa(source)}"/>`);
  }

  function drawn(leaf: Leaf): string {
    try {
      return leaf.kind === 'stroke' ? stroke(leaf) : leaf.kind === 'image' ? image(leaf) : text(leaf);
    } catch {
      // As the canvas shows it.
      return asPicture(leaf);
    }
  }

  function draw(leaf: Leaf): string {
    // The first tag tells the two kinds apart: asPicture returns a bare image element, while
    // images from inBox start with a group and still need their opacity.
    const markup = drawn(leaf);
    const opacity = strength(leaf);
    // Pictures have it in them already.
    return opacity < 1 && !markup.startsWith('<image') ? `<g opacity="${round(opacity)}">${markup}</g>` : markup;
  }

  const region = pixelsToBox(frame, { x: 0, y: 0, width, height });
  // Masks are used inside the group that carries the frame, so their area is in the drawing's
  // units. The white rectangle lets everything through; without it, all that the erasers don't
  // touch would vanish as well.
  const everywhere = `x="${region.minX}" y="${region.minY}" width="${region.maxX - region.minX}" height="${region.maxY - region.minY}"`;

  /** An eraser hides what its layer has drawn so far; several in a row share one mask. */
  function hide(shown: string, erased: string): string {
    // The number is taken before the push, so ids count up from 0 and stay unique across layers.
    const id = `erased${masks.length}`;
    masks.push(
      `<mask id="${id}" maskUnits="userSpaceOnUse" ${everywhere}><rect ${everywhere} fill="#fff"/>${erased}</mask>`,
    );
    return `<g mask="url(#${id})">${shown}</g>`;
  }

  // The order matters: an eraser hides only what comes before it in its own layer.
  const leaves = content.search(region, true).filter((leaf) => strength(leaf) > 0 && (job.accepts?.(leaf) ?? true));
  let done = 0;

  // With strokes A and B, erasers E and F, then stroke C, the arrival of C wraps A and B in one
  // mask holding E and F; C is added outside it and stays whole. A later eraser would wrap that
  // group and C together.
  async function drawLayer(layer: LayerNode): Promise<string> {
    let shown = '';
    let erased = '';
    for (const leaf of leaves) {
      if (leaf.layer !== layer) continue;
      const isEraser = leaf.kind === 'stroke' && leaf.isEraser;
      if (erased && !isEraser) {
        shown = hide(shown, erased);
        erased = '';
      }
      if (isEraser) erased += draw(leaf);
      else shown += draw(leaf);
      if (++done % PER_TURN === 0) {
        await nextTurn();
        job.onPause(done / leaves.length);
      }
    }
    return erased ? hide(shown, erased) : shown;
  }

  const layers: string[] = [];
  for (const layer of content.layers) {
    if (!layer.visible || layer.opacity <= 0) continue;
    // Opacity and blending sit on the group, so the layer acts as one picture and its overlapping
    // strokes don't show through each other. Mode 0 needs no style.
    const blend = layer.blendMode > 0 ? ` style="mix-blend-mode:${BLEND_MODES[layer.blendMode]}"` : '';
    layers.push(`<g opacity="${round(layer.opacity)}"${blend}>${await drawLayer(layer)}</g>`);
  }
  // Left unrounded, because an error here grows with the distance from the origin. With a quarter
  // turn and scale 2, the point (10, 0) lands 20 pixels below the frame's origin.
  const cos = Math.cos(frame.rotation) * frame.scale;
  const sin = Math.sin(frame.rotation) * frame.scale;
  const place = `matrix(${cos} ${sin} ${-sin} ${cos} ${frame.x} ${frame.y})`;
  // The masks are complete only now that all layers are drawn. The pictures under and over stand
  // outside the transformed group, so they are in export pixels.
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">` +
    `<defs>${masks.join('')}</defs>${job.under}<g transform="${place}">${layers.join('')}</g>${job.over}</svg>`
  );
}
