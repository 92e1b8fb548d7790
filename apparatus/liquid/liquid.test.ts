/*
 * Checks the drawn liquid by geometry rather than by pictures, then the tools that edit layers and
 * judge angles. `liquidIn` returns points in the vessel's own frame, so the tests turn them by the
 * tilt again before they compare heights, where a greater y is lower. One vessel serves all the
 * drawing tests, and `liquid` passes each change through `cleanLiquid`, so the limits there apply
 * here too.
 */
import { describe, expect, it } from 'vitest';
import { area, turn, type XY } from '../drawing/geometry';
import { holds, sealed, walls } from '../drawing/parts';
import { liquidIn } from './level';
import { cleanLiquid, liquidDefaults, liquidTools } from './tools';

// 40 wide and 100 high, open on top.
const vessel = holds(walls(['20,-100 20,0 -20,0 -20,-100'], 'glass'));
const liquid = (changed: object = {}) => cleanLiquid({ ...liquidDefaults.data, amountRatio: 0.3, ...changed });

describe('the level', () => {
  it.each([0, 25, -50])('lies across "down" at a tilt of %s, over the same amount', (tilt) => {
    const [body] = liquidIn(vessel, liquid(), tilt, {});
    const down = (point: XY) => turn(point, tilt)[1];
    const heights = body.rings[0].map(down);
    // Points within 0.01 of the highest one form the surface; a level surface needs at least two
    // of them.
    const surface = heights.filter((height) => height < Math.min(...heights) + 0.01);
    // The -1 allows a difference of less than 5 from 1200.
    expect(area(body.rings[0])).toBeCloseTo(0.3 * 4000, -1);
    expect(surface.length).toBeGreaterThan(1);
  });

  it('never stands above the lower lip', () => {
    const [body] = liquidIn(vessel, liquid({ amountRatio: 0.9 }), 60, {});
    const lip = turn([20, -100], 60)[1];
    expect(Math.min(...body.rings[0].map((point) => turn(point, 60)[1]))).toBeCloseTo(lip, 1);
    // At 60 degrees the air above the lip is a triangle 40 wide and 40 · tan 60° high, about 1386
    // in area. About 2614 is left, less than the 3600 asked for, so the lip decides the level.
    expect(area(body.rings[0])).toBeCloseTo(4000 - 800 * Math.tan(Math.PI / 3), -1);
  });

  it('stays in a stoppered vessel that stands on its head', () => {
    expect(area(liquidIn(sealed(vessel), liquid(), 180, {})[0].rings[0])).toBeCloseTo(0.3 * 4000, -1);
    expect(liquidIn(vessel, liquid(), 180, {})).toEqual([]);
  });

  it('bends at the walls only while the vessel stands upright', () => {
    const bent = liquid({ meniscus: { enabled: true, convex: false, radius: 5 } });
    const corners = (tilt: number) => liquidIn(vessel, bent, tilt, { meniscus: true })[0].rings[0].length;
    // Rounded corners add many points, while a plain cut through this vessel leaves about four.
    expect(corners(0)).toBeGreaterThan(10);
    expect(corners(1)).toBeLessThan(6);
  });
});

describe('streams', () => {
  const pouring = { enabled: true, flowLength: 50, flowStrength: 0.5, fade: false };
  const lowest = (tilt: number, changed: object, flags: object) =>
    Math.max(
      ...liquidIn(vessel, liquid(changed), tilt, flags)
        .flatMap(({ rings }) => rings.flat())
        .map((point) => turn(point, tilt)[1]),
    );

  it('fall from the lower lip, on either side', () => {
    for (const tilt of [80, -80]) {
      const lip = turn([Math.sign(tilt) * 20, -100], tilt)[1];
      expect(lowest(tilt, { pouring }, { pours: true })).toBeCloseTo(lip + 50, 1);
    }
  });

  it('need a pose that pours, and a vessel that does', () => {
    expect(lowest(20, { pouring }, { pours: true })).toBeLessThan(15);
    // At 80 degrees the lip lies near 2, so a stream would end near 52. The vessel's lowest corner
    // is near 20, and 45 tells the two apart.
    expect(lowest(80, { pouring }, {})).toBeLessThan(45);
  });
});

describe('layers', () => {
  const two = liquidTools.addLayer(liquidTools.addLayer([]));

  it('come on top, halfway to the surface, and go from the bottom', () => {
    expect(two.map(({ position }) => position)).toEqual([0, 0.5]);
    // The layer that is left moves from 0.5 down to 0, and the list passed in stays as it was.
    const rest = liquidTools.removeBottomLayer(two);
    expect(rest).toEqual([{ ...two[1], position: 0 }]);
    expect(two).toHaveLength(2);
  });

  it('keep their order and their limits', () => {
    const three = liquidTools.addLayer(two);
    // The third layer stands at 0.75, halfway between 0.5 and 1, and stops the second one there.
    expect(liquidTools.adjustNumeric(three, 1, 'position', 0.9)[1].position).toBe(0.75);
    expect(liquidTools.adjustNumeric(three, 0, 'position', 0.4)[0].position).toBe(0);
    expect(liquidTools.adjustNumeric(three, 1, 'alpha', 0)[1].alpha).toBe(0.1);
    expect(liquidTools.adjustString(three, 1, 'color', 'red')).toEqual(three);
  });
});

it('angles outside -180 to 180 mean the same', () => {
  // 300 is the same as -60, and -300 the same as 60.
  for (const tilt of [60, 300, -60, -300]) expect(liquidTools.isWithinPouringAngles(tilt)).toBe(true);
  for (const tilt of [10, 350, -350]) expect(liquidTools.isWithinDrainingAngles(tilt)).toBe(true);
});
