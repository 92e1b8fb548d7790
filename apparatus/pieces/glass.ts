/** Forms that many vessels share: one bore for all that plugs together, tubes 7 thick. */
import { arc, path, type Step } from '../drawing/geometry';
import { box, disc, joint, lines, type Parts, placed, turned } from '../drawing/parts';
import { length } from '../piece';
import type { Deg, Unit } from '../types';

export const BORE = 24;
/** Tubes, side arms, ports, stems. */
export const PORT = 7;
export const bore = { bore: length('Neck', BORE, 14, 40) };

/**
 * The right half of a round flask from its mouth to the axis; `base` is half the width that it stands on, `shoulder` the
 * radius with which the neck runs into the body.
 */
export function roundFlask(r: Unit, height: Unit, neck: Unit, base = 0, shoulder = 7): Step[] {
  const centre = -Math.sqrt(r * r - base * base);
  const lean = Math.asin((neck + shoulder) / (r + shoulder));
  const from = (lean * 180) / Math.PI;
  const start = centre - (r + shoulder) * Math.cos(lean);
  const to = 180 - (Math.asin(base / r) * 180) / Math.PI;
  return path(
    `${neck + 2},${-height} ${neck},${4 - height}`,
    arc(neck + shoulder, start, shoulder, 270, 180 + from),
    arc(0, centre, r, from, to).slice(1),
    base ? '0,0' : [],
  );
}

/** A glass stopper in a mouth at 0, 0. */
export const stopper = (neck: Unit): Parts =>
  turned(`0,-15 ${neck + 2},-15,4 ${neck + 2},-7,3 ${neck},-4 ${neck},0 ${neck - 1.5},14 0,14`, 'glass');

/** The tap of a tube that runs through 0, 0 at `angle`: its key lies along the tube when open. */
export const tap = (x: Unit, y: Unit, open: boolean, angle: Deg = 0, size = 1): Parts =>
  placed(
    [
      disc(0, 0, 7.5, 'glass'),
      placed([box(-3, -15, 3, 15, 'plastic', 3), disc(0, 0, 2, 'dark', 2, 'thin')], [0, 0], open ? 0 : 90),
    ],
    [x, y],
    angle,
    size,
  );

/** The tapered plug of a ground joint, its shoulder at 0, 0 and its tip below; the hatching says "ground". */
export const cone = (x: Unit, y: Unit, angle: Deg = 0, k = 1): Parts =>
  placed([lines(['-9,6 9,2', '-9,12 9,8', '-9,18 9,14']), joint(0, 0, 180, BORE)], [x, y], angle, k);
