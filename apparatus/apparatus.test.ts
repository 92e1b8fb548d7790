import { describe, expect, it } from 'vitest';
import {
  type Appearance,
  apparatusProperties,
  defaultItem,
  driverAppearance,
  fullAppearance,
  type LabLiquid,
  renderApparatus,
} from '.';
import { pieces } from './pieces';

const types = pieces.map(({ type }) => type);
const draw = (
  type: string,
  appearance: Appearance = {},
  { rotation = 0, flipped = false, liquid = defaultItem(type).liquid ?? (null as LabLiquid | null) } = {},
) => {
  const render = renderApparatus(type, { appearance, liquid, rotation, flipped, engineLiquid: true, mesh3d: true });
  if (!render) throw new Error(`${type} isn't drawn`);
  return render;
};

/** What a picture may hold: these elements, their tags in pairs, plain numbers, and no word that could run or load. */
function expectWellFormed(svg: string) {
  const open: string[] = [];
  for (const [tag, end, name, attributes, empty] of svg.matchAll(/<(\/?)(\w+)((?:\s+[\w:-]+="[^"<>]*")*)\s*(\/?)>/g)) {
    expect(['svg', 'g', 'path', 'text', 'linearGradient', 'stop'], tag).toContain(name);
    expect(attributes).not.toMatch(/\s(on\w+|style|class|href)=/);
    if (end) expect(open.pop()).toBe(name);
    else if (!empty) open.push(name);
  }
  expect(open).toEqual([]);
  expect(svg.replace(/<[^<>]*>/g, '')).not.toMatch(/[<>]/);
  expect(svg.replace(/#[0-9a-z]+/g, '')).not.toMatch(/NaN|Infinity|undefined|\de-?\d|-0[^.\d]/);
}

describe('every piece', () => {
  it.each(types)('%s stands up to every value of every control, turned and flipped', (type) => {
    const { appearance } = defaultItem(type);
    const properties = apparatusProperties(type)!;
    const sets = properties.appearanceSpecs.flatMap((spec): Appearance[] => {
      if (spec.spec === 'slider') {
        return [spec.min, (spec.min + spec.max) / 2, spec.max].map((value) => ({ ...appearance, [spec.key]: value }));
      }
      if ('options' in spec) return spec.options.map(({ value }) => ({ ...appearance, [spec.key]: value }));
      if (spec.spec === 'checkbox') return [{ ...appearance, [spec.key]: !appearance[spec.key] }];
      return [];
    });
    const poses = [{}, { rotation: 75 }, { rotation: 200, flipped: true }];
    sets.forEach((set, i) => {
      for (const pose of i % 3 ? [poses[i % 3]] : poses) {
        const render = draw(type, set, pose);
        expectWellFormed(render.svg);
        expect(render.svg.length).toBeLessThan(80_000);
        const numbers = [render.x0, render.y0, render.w, render.h, ...render.hull.flatMap(({ x, y }) => [x, y])];
        expect(numbers.every(Number.isFinite)).toBe(true);
        expect(Math.min(render.w, render.h)).toBeGreaterThan(0);
      }
    });
    expect(draw(type, { ...appearance }).svg).toBe(draw(type, appearance).svg);
  });

  it.each(types)('%s can be resized, and its handles rest where they are', (type) => {
    const { appearance } = defaultItem(type);
    const { appearanceSpecs } = apparatusProperties(type)!;
    const { drivers } = draw(type, appearance);
    const sizes = appearanceSpecs.filter(
      (spec) => spec.spec === 'slider' && /^(size|width|height|length|diameter)$/.test(spec.key),
    );
    for (const spec of sizes) {
      if (spec.spec !== 'slider') continue;
      const [small, large] = [spec.min, spec.max].map((value) => draw(type, { ...appearance, [spec.key]: value }));
      const change = Math.max((large.w - small.w) / small.w, (large.h - small.h) / small.h);
      expect(change, spec.key).toBeGreaterThan(0.05);
    }
    expect(sizes.length + drivers.filter(({ keep }) => !keep).length).toBeGreaterThan(0);
    for (const { index, at } of drivers) expect(driverAppearance(type, index, appearance, at!)).toBeNull();
  });
});

describe('what comes from peers and files', () => {
  const hostile: Record<string, unknown> = {
    text: '</text><script>alert(1)</script>&"\u0000\ud800 ชื่อ',
    color: 'url(http://x/)"onload="alert(1)',
    size: Number.NaN,
    length: Infinity,
    width: '1e9',
    constructor: 3,
  };

  it('never reaches the markup as it is', () => {
    for (const type of types) {
      const render = draw(type, hostile as Appearance, { rotation: Number.NaN });
      expectWellFormed(render.svg);
      expect(render.svg).not.toMatch(/<script|onload|http:\/\/x/);
      expect(Object.keys(fullAppearance(type, hostile as Appearance))).toEqual(
        Object.keys(defaultItem(type).appearance),
      );
    }
  });

  it('may name types that are none', () => {
    for (const type of ['constructor', '__proto__', '']) {
      expect(
        renderApparatus(type, {
          appearance: {},
          liquid: null,
          rotation: 0,
          flipped: false,
          engineLiquid: true,
          mesh3d: true,
        }),
      ).toBeNull();
      expect(apparatusProperties(type)).toBeNull();
      expect(defaultItem(type)).toEqual({ appearance: {} });
    }
  });
});
