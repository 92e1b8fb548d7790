/** Keeps what somebody writes on a piece from running over its walls. */
import { inside, type XY } from '../drawing/geometry';
import type { Lettering, Shape } from '../drawing/parts';
import type { Deg, Unit } from '../types';
import { LINE, widthOf } from './letters';

const MARGIN = 1;

/** The words on at most so many rows of about the same length. */
function rowsOf(words: readonly string[], count: number): string[] {
  for (let longest = words.join(' ').length / count; ; longest++) {
    const rows: string[] = [];
    for (const word of words) {
      const longer = `${rows.at(-1)} ${word}`;
      if (rows.length > 0 && longer.length <= longest) rows[rows.length - 1] = longer;
      else rows.push(word);
    }
    if (rows.length <= count) return rows;
  }
}

/** Whether a line stays out of the rectangle that reaches so far around 0, 0. */
function staysOut([ax, ay]: XY, [bx, by]: XY, halfWidth: Unit, halfHeight: Unit): boolean {
  let [enters, leaves] = [0, 1];
  const axes = [
    [ax, bx - ax, halfWidth],
    [ay, by - ay, halfHeight],
  ];
  for (const [start, way, reach] of axes) {
    if (way === 0 && Math.abs(start) >= reach) return true;
    if (way === 0) continue;
    const ends = [(-reach - start) / way, (reach - start) / way];
    enters = Math.max(enters, Math.min(...ends));
    leaves = Math.min(leaves, Math.max(...ends));
  }
  return enters >= leaves;
}

/**
 * The text as it has room on what it stands on: a little smaller, on several rows, or else along a narrow tube. Where
 * none of these helps, it stays as it is.
 */
export function fitted(lettering: Lettering, shapes: readonly Shape[], states: 'normal' | 'subscript'): Lettering {
  const { text, at, size, chem } = lettering;
  const isGround = ({ look, open, rings: [ring = []] }: Shape) => {
    const [xs, ys] = [ring.map(([x]) => x), ring.map(([, y]) => y)];
    const isWritable = [xs, ys].every((all) => Math.max(...all) - Math.min(...all) > size * 1.5);
    return isWritable && !(look === 'ink' && open) && inside(ring, at);
  };
  const edges = shapes.findLast(isGround)?.rings.map((ring) => ring.map(([x, y]): XY => [x - at[0], y - at[1]]));
  if (!edges) return lettering;
  const hasRoom = (width: Unit, height: Unit) =>
    edges.every((ring) => ring.every((point, i) => staysOut(ring.at(i - 1)!, point, width / 2, height / 2)));

  const words = text.split(' ');
  const several = [2, 3, 4].map((count) => rowsOf(words, count));
  const ways: [texts: string[][], shares: number[], angle: Deg][] = [
    [[[text]], [1, 0.9, 0.8], 0],
    [several, [1, 0.9, 0.8, 0.7], 0],
    [[[text]], [1, 0.9, 0.8, 0.7, 0.6], -90],
    [several, [0.6, 0.5], 0],
  ];
  const found = ways
    .flatMap(([texts, shares, angle]) => shares.flatMap((share) => texts.map((rows) => ({ rows, share, angle }))))
    .find(({ rows, share, angle }) => {
      const unit = (size * share) / 1000;
      const width = Math.max(...rows.map((row) => widthOf(row, chem, states))) * unit + 2 * MARGIN;
      const height = rows.length * LINE * unit;
      return angle ? hasRoom(height, width) : hasRoom(width, height);
    });
  if (!found) return lettering;
  return { ...lettering, text: found.rows.join('\n'), size: size * found.share, angle: found.angle };
}
