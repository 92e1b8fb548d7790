/*
 * Puts the types listed in `pieces` through the public functions of the module and checks the
 * pictures as markup text and numbers. `draw` renders one piece, `faultOf` reads its markup, and
 * `originOf` turns a placement back into the position of the piece's own origin. Tests that loop
 * over the types take in a new piece as soon as it is listed. The stroke theme is state that all
 * drawings share, so the test that changes it has to set it back.
 */
import { describe, expect, it } from 'vitest';
import {
  type Appearance,
  apparatusProperties,
  commonSpecsForKind,
  defaultItem,
  driverAppearance,
  fullAppearance,
  type LabLiquid,
  type Placement,
  type Pt,
  pluggableFit,
  renderApparatus,
  setStrokeTheme,
} from '.';
import { turn } from './drawing/geometry';
import { pieces } from './pieces';

const types = pieces.map(({ type }) => type);
/**
 * Throws where the renderer gives null, so callers can use the result unchecked. A liquid left out
 * becomes the type's default one, but an explicit null stays null and draws the piece dry.
 */
const draw = (
  type: string,
  appearance: Appearance = {},
  { rotation = 0, flipped = false, liquid = defaultItem(type).liquid ?? (null as LabLiquid | null) } = {},
) => {
  const render = renderApparatus(type, { appearance, liquid, rotation, flipped, engineLiquid: true, mesh3d: true });
  if (!render) throw new Error(`${type} isn't drawn`);
  return render;
};

const ELEMENTS = new Set(['svg', 'g', 'path', 'text', 'linearGradient', 'stop']);

/** What a picture may hold: these elements, their tags in pairs, plain numbers, and no word that could run or load. */
function faultOf(svg: string): string | undefined {
  const open: string[] = [];
  // Gathers whatever stands between the matched tags. A malformed tag isn't matched, so its angle
  // brackets end up here and count as broken.
  let rest = '';
  let done = 0;
  for (const match of svg.matchAll(/<(\/?)(\w+)((?:\s+[\w:-]+="[^"<>]*")*)\s*(\/?)>/g)) {
    const [tag, end, name, attributes, empty] = match;
    rest += svg.slice(done, match.index);
    done = match.index + tag.length;
    if (!ELEMENTS.has(name) || /\s(on\w+|style|class|href)=/.test(attributes)) return tag;
    // The latest tag opened must be the first one closed. With nothing open, `pop` gives
    // undefined, which equals no name, so a stray end tag fails as well.
    if (end && open.pop() !== name) return `unpaired ${tag}`;
    if (!end && !empty) open.push(name);
  }
  if (open.length || /[<>]/.test(rest + svg.slice(done))) return 'broken tags';
  // Hex colours go first, because one such as #12e4aa holds "2e4" and would pass for a number with
  // an exponent.
  const numbers = svg.replace(/#[0-9a-z]+/g, '');
  // A negative zero is refused only when it stands alone: "-0 " is a fault, "-0.5" isn't.
  return /NaN|Infinity|undefined|\de-?\d|-0[^.\d]/.exec(numbers)?.[0];
}

describe('every piece', () => {
  it.each(types)('%s stands up to every value of every control, turned and flipped', (type) => {
    const { appearance } = defaultItem(type);
    const properties = apparatusProperties(type)!;
    // Each set changes one control and leaves the others at their defaults. A slider from 0 to 10
    // gives 0, 3.7 and 10.
    const sets = properties.appearanceSpecs.flatMap((spec): Appearance[] => {
      // A typed number may lie between the steps, also where things are counted.
      if (spec.spec === 'slider') {
        return [spec.min, spec.min + (spec.max - spec.min) * 0.37, spec.max].map((value) => ({
          ...appearance,
          [spec.key]: value,
        }));
      }
      if ('options' in spec) return spec.options.map(({ value }) => ({ ...appearance, [spec.key]: value }));
      if (spec.spec === 'checkbox') return [{ ...appearance, [spec.key]: !appearance[spec.key] }];
      return [];
    });
    // Ends together: what holds for one slider may fail when another stands at its end, too.
    for (let mix = 0; mix < 8; mix++) {
      const set = { ...appearance };
      properties.appearanceSpecs.forEach((spec, i) => {
        // The low four bits of the number pick the ends, and specs four places apart share a bit.
        // Mix 1 gives 5, binary 0101, so sliders at places 0, 2 and 4 stand at their maximum and
        // those at 1 and 3 at their minimum. Places count all specs, not just sliders.
        if (spec.spec === 'slider') set[spec.key] = (mix * 5 + (mix >> 1)) & (1 << (i % 4)) ? spec.max : spec.min;
      });
      sets.push(set);
    }
    const poses = [{}, { rotation: 75 }, { rotation: 200, flipped: true }];
    sets.forEach((set, i) => {
      // Drawing everything in three poses would triple the work, so only sets 0, 3, 6 and so on
      // get all of them. The others take one turned pose each: set 1 stands at 75 degrees, set 2
      // at 200 and flipped.
      for (const pose of i % 3 ? [poses[i % 3]] : poses) {
        const render = draw(type, set, pose);
        const numbers = [render.x0, render.y0, render.w, render.h, ...render.hull.flatMap(({ x, y }) => [x, y])];
        const fault = faultOf(render.svg) ?? (render.svg.length > 80_000 ? 'too long' : undefined);
        // The finite check is needed beside the size check, since NaN <= 0 is false and a box of
        // NaN would pass.
        if (fault || !numbers.every(Number.isFinite) || render.w <= 0 || render.h <= 0) {
          expect.fail(`${fault ?? 'no box'} with ${JSON.stringify(set)}`);
        }
      }
    });
    // A copy with equal values must give the same markup, also after all the drawings above: a
    // picture depends on the values, not on the object or on earlier calls.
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
      // The filter doesn't narrow the type of `spec`, so this repeats the test for the compiler.
      // It skips nothing.
      if (spec.spec !== 'slider') continue;
      const [small, large] = [spec.min, spec.max].map((value) => draw(type, { ...appearance, [spec.key]: value }));
      // The side that grows more decides, as a slider may stretch only one. From 100 to 106 in
      // width is enough, from 100 to 104 in both isn't.
      const change = Math.max((large.w - small.w) / small.w, (large.h - small.h) / small.h);
      expect(change, spec.key).toBeGreaterThan(0.05);
    }
    // A piece without a size slider needs at least one handle that isn't marked `keep`.
    expect(sizes.length + drivers.filter(({ keep }) => !keep).length).toBeGreaterThan(0);
    // Dropping a handle exactly where it was drawn must report no change, or merely touching it
    // would alter the piece.
    for (const { index, at } of drivers) expect(driverAppearance(type, index, appearance, at!)).toBeNull();
  });

  it.each(types)('%s can be dragged by its middle: no handle lies there', (type) => {
    const { x0, y0, w, h, drivers } = draw(type);
    // Measures a square around the centre of the box: a handle 21 across and 5 down is in the way,
    // one 30 across isn't.
    const onMiddle = drivers.filter(
      ({ at, visible }) => visible && Math.max(Math.abs(at!.x - x0 - w / 2), Math.abs(at!.y - y0 - h / 2)) < 22,
    );
    expect(onMiddle).toEqual([]);
  });
});

it('whatever holds a liquid shows it as soon as it is placed and filled', () => {
  for (const type of types) {
    const { liquid } = defaultItem(type);
    if (!liquid) continue;
    // The two drawings differ in the fill alone, so equal markup means that the liquid isn't
    // shown.
    const [dry, wet] = [0, 0.6].map((amountRatio) => draw(type, {}, { liquid: { ...liquid, amountRatio } }).svg);
    expect(wet, type).not.toBe(dry);
  }
});

it('controls read well in a panel: labels differ, percents are shares, options keep their dots', () => {
  for (const type of types) {
    const specs = apparatusProperties(type)!.appearanceSpecs;
    const labels = specs.map((spec) => ('label' in spec ? spec.label : ''));
    expect(new Set(labels).size, `${type}: ${labels}`).toBe(labels.length);
    for (const spec of specs) {
      // A percent slider stores shares, where 1 is 100 %. A maximum of 100 would mean that
      // percents were stored, and fails.
      if (spec.spec === 'slider' && spec.unit === '%') expect(spec.max, `${type}: ${spec.label}`).toBeLessThan(10);
      if (!('options' in spec)) continue;
      // A dotted name without a blank is shown by its last part.
      for (const { label } of spec.options) expect(label, type).toMatch(/^[^.]*$|\s/);
    }
  }
});

describe('what comes from peers and files', () => {
  // The keys are ones that controls use, with values of the wrong kind: markup, a lone surrogate,
  // numbers that aren't finite, a number as text. `constructor` is a key that plain objects
  // inherit.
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
      expect(faultOf(render.svg), type).toBeUndefined();
      expect(render.svg).not.toMatch(/<script|onload|http:\/\/x/);
      // Compared as lists, so unknown keys must be dropped, none may be missing, and the order
      // stays that of the defaults.
      expect(Object.keys(fullAppearance(type, hostile as Appearance))).toEqual(
        Object.keys(defaultItem(type).appearance),
      );
    }
  });

  it('may name types that are none', () => {
    // `constructor` and `__proto__` can be read from any plain object, so a lookup that doesn't
    // ask for own keys would find something here.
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

/** Where a placed piece's own origin comes to lie, seen from the piece that it was added to. */
function originOf({ type, x, y, appearance, rotation = 0 }: Placement): Pt {
  // A placement's x and y are the centre of its box, while the box is given in the piece's
  // unturned frame. With its centre at (0, 50) and a turn of 90 degrees the offset is (-50, 0), so
  // the origin lies 50 to the right of x.
  const { x0, y0, w, h } = draw(type, appearance, { rotation, liquid: null });
  const [dx, dy] = turn([x0 + w / 2, y0 + h / 2], rotation);
  return { x: x - dx, y: y - dy };
}

describe('companions', () => {
  // Runs the action as if its piece stood at (0, 0), so the placement comes back relative to that
  // piece. A label that was renamed throws instead of passing unnoticed.
  const add = (type: string, label: string, changed: Appearance = {}, rotation = 0) => {
    const action = apparatusProperties(type)!.actions.find((one) => one.label === label);
    if (action?.type !== 'add') throw new Error(`${type} has no "${label}"`);
    const appearance = { ...defaultItem(type).appearance, ...changed };
    return action.action(appearance, { x: 0, y: 0 }, rotation, { anchors: [] })!;
  };

  it('come to lie where they belong, and fit', () => {
    const bung = add('conical flask', 'Add bung', { bore: 30, size: 2 });
    // Size 2 doubles the height of the mouth: the turned flask below, at its default size, has it
    // 145 from the origin.
    expect(originOf(bung).y).toBeCloseTo(-290);
    expect(bung.appearance).toMatchObject({ diameter: 30 });
    const wire = add('power supply', 'Add wire', { size: 2 });
    // `x1` is measured from the wire's own origin, so the sum is where that end lies on the power
    // supply.
    expect(originOf(wire).x + Number(wire.appearance!.x1), 'in the terminal').toBeCloseTo(60);
  });

  it.each([
    ['distillation head', 'Add condenser'],
    ['distillation head', 'Add thermometer'],
    ['vigreux', 'Add distillation head'],
    ['receiver adaptor', 'Add flask'],
    ['dean-stark trap', 'Add condenser'],
    ['soxhlet extractor', 'Add condenser'],
    ['lamp', 'Add wire'],
    ['lamp', 'Add wire on the left'],
    ['resistor', 'Add wire'],
  ])('meet the joint they are meant for: %s, %s', (type, label) => {
    const placement = add(type, label, {}, 30);
    const origin = originOf(placement);
    const joints = (render: ReturnType<typeof draw>) =>
      render.snapping.filter(({ kind }) => /connectable|neck/.test(kind));
    // Both pieces are drawn unturned and their joints turned here, each by its own angle. The
    // placed one is then moved to its origin, which brings all the points into one frame.
    const own = joints(draw(type)).map(({ at }) => turn([at.x, at.y], 30));
    const gaps = joints(draw(placement.type, placement.appearance)).flatMap(({ at }) => {
      const [x, y] = turn([at.x, at.y], placement.rotation ?? 0);
      return own.map(([ownX, ownY]) => Math.hypot(origin.x + x - ownX, origin.y + y - ownY));
    });
    // One pair of joints that meets is enough; the others may lie anywhere.
    expect(Math.min(...gaps)).toBeLessThan(0.5);
  });

  it('turn with their piece', () => {
    const origin = originOf(add('conical flask', 'Add bung', {}, 90));
    // Upright, the bung sits at (0, -145); a quarter turn clockwise takes that to (145, 0).
    expect(origin.x).toBeCloseTo(145);
    expect(origin.y).toBeCloseTo(0);
  });

  it('are pieces that are drawn', () => {
    for (const type of types) {
      for (const action of apparatusProperties(type)!.actions) {
        if (action.type === 'appearance') continue;
        const placement = action.action(defaultItem(type).appearance, { x: 0, y: 0 }, 30, { anchors: [] })!;
        expect(types, `${type}: ${action.label}`).toContain(placement.type);
        const { x, y } = originOf(placement);
        expect(Math.hypot(x, y)).toBeLessThan(600);
      }
    }
  });
});

describe('handles and fits', () => {
  it('give only the values that change, on the steps of their sliders', () => {
    const { appearance } = defaultItem('line');
    expect(driverAppearance('line', 1, appearance, { x: 80.2, y: 0 })).toEqual({ x2: 80 });
    // Dragged far beyond the top, the reading stops at the end of its scale.
    expect(driverAppearance('thermometer', 0, defaultItem('thermometer').appearance, { x: 0, y: -1e9 })).toEqual({
      temperature: 110,
    });
    expect(driverAppearance('line', 99, appearance, { x: 0, y: 0 })).toBeNull();
    expect(driverAppearance('line', 1, appearance, { x: Number.NaN, y: 0 })).toBeNull();
  });

  it('keep a straight wire straight, a cornered one square, and a hose in its curve', () => {
    const moved = (type: string, changed: Appearance, at: Pt) => {
      const appearance = { ...defaultItem(type).appearance, ...changed };
      return { ...appearance, ...driverAppearance(type, 1, appearance, at) };
    };
    // The inner points stay in line with the end: y rises 40 over the 80 between them, then 20
    // over the last 40.
    expect(moved('wire', {}, { x: 80, y: 80 })).toMatchObject({ x2: 80, y2: 80, xA: -40, yA: 20, xB: 40, yB: 60 });
    const square = { x2: 60, y2: 50, xA: -20, yA: 0, xB: -20, yB: 50 };
    // The end goes from (60, 50) to (90, 80) and `yB` follows it to 80, so the last stretch stays
    // level and the upright one stays at -20.
    expect(moved('wire', square, { x: 90, y: 80 })).toMatchObject({ xA: -20, yA: 0, xB: -20, yB: 80 });
    expect(moved('rubber tube', {}, { x: 180, y: 0 })).toMatchObject({ xA: 0, yA: 26, xB: 90, yB: -26 });
  });

  it('make a stopper as wide as the mouth it lands in', () => {
    // The result holds just the values to change, and null means that the piece stays as it is.
    expect(pluggableFit('bung', defaultItem('bung').appearance, 30)).toEqual({ diameter: 30 });
    expect(pluggableFit('bung', defaultItem('bung').appearance, 24)).toBeNull();
    expect(pluggableFit('beaker', defaultItem('beaker').appearance, 30)).toBeNull();
  });
});

it('a family shares what all its types have, within the limits of each', () => {
  const keys = commonSpecsForKind('tube').map((spec) => 'key' in spec && spec.key);
  expect(keys).toContain('text');
  expect(keys).not.toContain('closed');
  expect(commonSpecsForKind('nothing')).toEqual([]);
});

it('a burner whose air hole is closed burns yellow, whatever flame was chosen', () => {
  const yellow = draw('bunsen', { flame: 'yellow' }).svg;
  // The blue flame with no air must match the yellow one to the letter, though `flame` still says
  // blue.
  expect(draw('bunsen', { flame: 'blue', air: 0 }).svg).toBe(yellow);
  expect(draw('bunsen', { flame: 'blue', air: 0.1 }).svg).not.toBe(yellow);
});

it('letters stay readable in a mirrored drawing, and lines follow the chosen thickness', () => {
  const appearance = { ...defaultItem('text label').appearance, text: 'F' };
  // The flip has to show in the markup itself; if the label ignored it, both texts would be equal.
  expect(draw('text label', appearance, { flipped: true }).svg).not.toBe(draw('text label', appearance).svg);
  const medium = draw('beaker').svg;
  setStrokeTheme('l');
  const strong = draw('beaker').svg;
  // Set back before the checks, so that a failing one doesn't leave thick lines to later tests.
  setStrokeTheme('m');
  expect(strong).toContain('stroke-width="2.6"');
  expect(draw('beaker').svg).toBe(medium);
});
