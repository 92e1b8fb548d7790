/** The liquid in a vessel, and what runs out of it: the surface lies across "down", however the vessel is turned. */
import { arc, area, below, crossing, crossings, turn, type XY } from '../drawing/geometry';
import type { Shape } from '../drawing/parts';
import type { Paint } from '../drawing/svg';
import type { Piece } from '../piece';
import type { Deg, LabLiquid, LiquidLayer, Unit } from '../types';
import { darker, liquidTools } from './tools';

type Stop = { at: number; color: string; alpha: number };

/** The colours from the bottom up; each layer blends into the one beneath over a share of the thinner one's half. */
function stopsOf(layers: LiquidLayer[]): Stop[] {
  // The top layer reaches up to 1, the surface. With layers at 0 and 0.5 and a blending of 1,
  // `reach` is 0.25, so the lower colour holds up to 0.25 and the upper one begins at 0.75. A
  // blending of 0 puts both stops at 0.5, which gives a hard edge.
  const thickness = (i: number) => (layers[i + 1]?.position ?? 1) - layers[i].position;
  return layers.flatMap(({ position, color, alpha, blending }, i): Stop[] => {
    const stop = { at: position, color, alpha };
    if (i === 0) return [stop];
    const reach = (blending * Math.min(thickness(i), thickness(i - 1))) / 2;
    const { color: under, alpha: clear } = layers[i - 1];
    return [
      { at: position - reach, color: under, alpha: clear },
      { ...stop, at: position + reach },
    ];
  });
}

/** The surface bent at both walls, by at most half its width. */
function bent(ring: XY[], level: Unit, convex: boolean, radius: Unit): XY[] {
  const [left, right] = crossings(ring, level);
  // Half the width is the limit, so that the two corners meet in the middle at most.
  const bend = Math.min(radius, (right - left) / 2);
  const top = Math.min(...ring.map(([, y]) => y));
  // y grows downwards. At a level of -30 and a bend of 5, a concave surface meets the walls at -35
  // and a convex one at -25, while both lie flat at -30. Where the vessel's top cuts the concave
  // rise short, the flat part sinks instead.
  const wall = convex ? level + bend : Math.max(level - bend, top);
  const flat = convex ? level : wall + bend;
  const body = below(ring, wall);
  return body.flatMap((from, i): XY[] => {
    const to = body[(i + 1) % body.length];
    // Only edges along the cut at `wall` become a curved surface; the other points of the outline
    // pass through unchanged.
    if (from[1] !== wall || to[1] !== wall || Math.abs(to[0] - from[0]) < bend) return [from];
    const side = Math.sign(to[0] - from[0]);
    const [a, b] = [from[0] + side * bend, to[0] - side * bend];
    const corner = (x: Unit, start: Deg, end: Deg) => arc(x, flat + (convex ? bend : -bend), bend, start, end);
    // Concave corners run through the lower half of a circle, convex ones through the upper.
    return convex
      ? [...corner(a, -side * 90, 0), ...corner(b, 0, side * 90)]
      : [...corner(a, 180 + side * 90, 180), ...corner(b, 180, 180 - side * 90)];
  });
}

/**
 * Works on the outline turned by `tilt`, where down is +y, and turns each result back into the
 * vessel's own frame with `back`. The exception is a full vessel, whose rings are filled as they
 * are.
 */
export function liquidIn(
  shape: Shape,
  liquid: LabLiquid,
  tilt: Deg,
  { pours = false, drains = false, meniscus = false }: NonNullable<Piece['liquid']>,
): Paint[] {
  const upright = shape.rings[0];
  const ring = upright.map((point) => turn(point, tilt));
  const back = (points: XY[]) => points.map((point) => turn(point, -tilt));
  const heights = (points: XY[]) => points.map(([, y]) => y);
  const [top, bottom] = [Math.min(...heights(upright)), Math.max(...heights(upright))];
  const amount = liquid.amountRatio;
  if (amount <= 0) return [];
  if (shape.holds?.full) {
    const { color, alpha } = liquid.layers[0] ?? liquid;
    return [{ rings: shape.rings, fill: { color, alpha } }];
  }

  // The ratio is a share of the upright vessel's height, not of its area. The area it covers
  // upright is what must stay the same when the vessel leans.
  const wanted = area(below(upright, bottom - amount * (bottom - top)));
  let [high, low] = [Math.min(...heights(ring)), Math.max(...heights(ring))];
  // Halves the range until it holds the level with that area. More than `wanted` below `middle`
  // means that the surface must sink, so `high` moves down to it. After 24 rounds the range is
  // about a 17-millionth of its first height.
  for (let i = 0; i < 24; i++) {
    const middle = (high + low) / 2;
    if (area(below(ring, middle)) > wanted) high = middle;
    else low = middle;
  }
  // The first and last points of the outline count as the two lips, so the order of points in a
  // shape matters here.
  const ends = [ring[0], ring[ring.length - 1]];
  const lower = ends[0][1] > ends[1][1] ? 0 : 1;
  const hasMouth = !shape.holds?.sealed && Boolean(shape.open || shape.edges);
  // Liquid above the lower lip is cut off, so the picture then shows less than `wanted`. A sealed
  // vessel keeps it all.
  const level = hasMouth ? Math.max(high, ends[lower][1]) : high;

  const { color, alpha, layers } = liquid;
  const paints: Paint[] = [];
  const depth = Math.max(...heights(ring)) - level;
  const base = depth + level;
  const stops = stopsOf(layers);
  // The bend is drawn only at a tilt of exactly 0.
  const curved = meniscus && tilt === 0 && liquid.meniscus.enabled;
  const body = curved ? bent(ring, level, liquid.meniscus.convex, liquid.meniscus.radius) : below(ring, level);
  if (area(body) > 0.5) {
    // Stop positions count from the deepest point, 0, to the surface, 1, along "down" and not
    // along the vessel's axis.
    const [from, to] = back([
      [0, base],
      [0, level],
    ]);
    paints.push({ rings: [back(body)], fill: stops.length > 1 ? { from, to, stops } : (stops[0] ?? { color, alpha }) });
    const cuts = curved ? [] : crossings(ring, level + 0.01);
    const surfaces: XY[][] = [];
    // Crossings are taken in pairs, each pair bounding one stretch of surface, so an outline cut
    // four times gets two lines.
    for (let i = 0; i + 1 < cuts.length; i += 2) {
      surfaces.push(
        back([
          [cuts[i], level],
          [cuts[i + 1], level],
        ]),
      );
    }
    const surface = darker(stops[stops.length - 1]?.color ?? color);
    if (surfaces.length) paints.push({ rings: surfaces, open: true, stroke: surface, width: 'thin' });
  }

  // Takes points and heights in the turned frame. `start` and `end` only steer the fading, which
  // runs from the full tint to clear.
  const stream = (points: XY[], start: Unit, end: Unit, tint: { color: string; alpha: number }, fade: boolean) => {
    const [from, to] = back([
      [0, start],
      [0, end],
    ]);
    const faded = [
      { at: 0, ...tint },
      { at: 1, ...tint, alpha: 0 },
    ];
    paints.push({ rings: [back(points)], fill: fade ? { from, to, stops: faded } : tint });
  };

  const { pouring, draining } = liquid;
  if (pours && hasMouth && pouring.enabled && liquidTools.isWithinPouringAngles(tilt)) {
    // A strength of 0.4 gives a width of 6 for thin liquid and 9 at a viscosity of 1.
    const width = (2 + 10 * pouring.flowStrength) * (1 + 0.5 * (liquid.viscosity ?? 0));
    const [x, y] = ends[lower];
    // Points away from the other lip, so that the stream falls outside; lips straight above each
    // other count as 1.
    const side = Math.sign(x - ends[1 - lower][0]) || 1;
    const end = y + pouring.flowLength;
    // What wets the wall between the surface and the lip.
    const wall = lower === 0 ? ring : [...ring].reverse();
    // Walks from the lip to the first point under the surface. A surface within 0.5 of the lip
    // gives -1, and no wet wall is drawn.
    const reached = wall.findIndex(([, at]) => at >= level + 0.01 && level > y + 0.5);
    const wet = reached > 0 ? [...wall.slice(0, reached), crossing(wall[reached - 1], wall[reached], level)] : [];
    if (wet.length > 1)
      paints.push({ rings: [back(wet)], open: true, stroke: color, alpha, width: Math.min(width, 4) });
    const outer = arc(x, y + width * 0.4, side * width, 0, 90, width * 0.9);
    stream([[x, y], ...outer, [x + side * width, end], [x, end]], y, end, { color, alpha }, pouring.fade);
  }
  const outlet = shape.holds?.outlet;
  if (drains && outlet && draining.enabled && liquidTools.isWithinDrainingAngles(tilt) && amount >= 0.05) {
    const [x, y] = turn(outlet, tilt);
    const end = y + draining.flowLength;
    // Half the width at the lower end: the stream starts 3.2 wide and ends 0.8 wide when it thins.
    const half = draining.thinning ? 0.4 : 1.6;
    const tint = layers[0] ?? { color, alpha };
    stream(
      [
        [x - 1.6, y],
        [x + 1.6, y],
        [x + half, end],
        [x - half, end],
      ],
      y,
      end,
      { color: tint.color, alpha: tint.alpha },
      draining.fade,
    );
  }
  return paints;
}
