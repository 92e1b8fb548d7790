/**
 * Stamps for strokes that set thousands over their own ink: ready made in some sizes and directions, and laid on whole
 * pixels, which takes a tenth of the time.
 */
import type { Cu, Rad } from '#/native-package/engineTypes';
import type { Stamp } from './textures.ts';

const SIZES_PER_OCTAVE = 5;
const DIRECTIONS = 24;
/** Where every direction is as good as the next. */
const FREE_DIRECTIONS = 8;
/** Pixels of all of them together. */
const MOST = 6_000_000;

/** Those of the last such stroke: it is painted again for each part of the canvas. */
let kept = new Map<string, OffscreenCanvas | null>();
let keptFor: readonly Stamp[] = [];
let pixels = 0;

function make(stamp: Stamp, size: number, turn: Rad): OffscreenCanvas | null {
  const side = Math.ceil(size * (Math.abs(Math.cos(turn)) + Math.abs(Math.sin(turn)))) + 2;
  if (pixels + side * side > MOST) return null;
  pixels += side * side;
  const canvas = new OffscreenCanvas(side, side);
  const context = canvas.getContext('2d')!;
  context.translate(side / 2, side / 2);
  context.rotate(turn);
  context.drawImage(stamp.at(size), -size / 2, -size / 2, size, size);
  return canvas;
}

/** The answer sets a stamp, or gives false when there is no room for one more of its kind. */
export function readyStamps(context: CanvasRenderingContext2D, stamps: readonly Stamp[], turnsFreely: boolean) {
  if (stamps.length !== keptFor.length || stamps.some((stamp, i) => stamp !== keptFor[i])) {
    kept = new Map();
    keptFor = stamps;
    pixels = 0;
  }
  const base = context.getTransform();
  const { a, b, c, d, e, f } = base;
  const scale = Math.hypot(a, b);
  const slant = Math.atan2(b, a);
  const directions = turnsFreely ? FREE_DIRECTIONS : DIRECTIONS;
  return (stamp: Stamp, x: Cu, y: Cu, r: Cu, turn: Rad): boolean => {
    const size = Math.round(Math.log2(2 * r * scale) * SIZES_PER_OCTAVE);
    const way = Math.round(((turn + slant) / (2 * Math.PI)) * directions);
    const name = `${stamps.indexOf(stamp)} ${size} ${((way % directions) + directions) % directions}/${directions}`;
    let picture = kept.get(name);
    if (picture === undefined) {
      picture = make(stamp, 2 ** (size / SIZES_PER_OCTAVE), (way / directions) * 2 * Math.PI);
      kept.set(name, picture);
    }
    if (!picture) return false;
    context.resetTransform();
    const middle = picture.width / 2;
    context.drawImage(picture, Math.round(a * x + c * y + e - middle), Math.round(b * x + d * y + f - middle));
    context.setTransform(base);
    return true;
  };
}
