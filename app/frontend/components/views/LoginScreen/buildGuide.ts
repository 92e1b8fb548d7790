/** Two crossed rulers, two circles and a protractor: all lines and labels of the guide, for one window. */
import type { VynBinding } from '#/native-package';

const CORNER_X = 40;
const CORNER_Y = 40;
const SECTOR_START = 148;
const SECTOR_END = 182;
/**
 * For the design side of 800, so a centimetre is 50 units there; buildGuide shrinks or stretches
 * it with the window.
 */
const UNITS_PER_MM = 5;
const R1_MM = 45;
const DIAL_MM = 60;
const R2_MM = 90;
const TILT = -3;
const LABEL_SIZE = 8;
/** The shorter window side for which the lengths above are meant. */
const DESIGN_SIDE = 800;
/** Ticks further outside are left out. */
const OUTSIDE = 20;

export const DIAL_SLOT = 'login:dial';

type Kind = 'minor' | 'mid' | 'major';
/**
 * Measured to either side of the ruler's line, so a major tick is 14 long. Ticks do not scale with
 * the window.
 */
const HALF_TICK: Readonly<Record<Kind, number>> = { minor: 2.5, mid: 4.5, major: 7 };

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const polar = (radius: number, degrees: number) => ({
  x: radius * Math.cos(radians(degrees)),
  y: radius * Math.sin(radians(degrees)),
});
const write = (x: number, y: number) => `${x.toFixed(1)} ${y.toFixed(1)}`;

/** `D`: side of the square layer; `m`: the shorter window side. */
export function buildGuide(D: number, m: number, topInset: number, compact: boolean) {
  // A shorter side of 412 gives 0.515, so a millimetre is 2.575 units and the dial's radius 60 ×
  // 2.575 = 154.5.
  const scale = m / DESIGN_SIDE;
  const mm = UNITS_PER_MM * scale;
  const [r1, r2, pR] = [R1_MM * mm, R2_MM * mm, DIAL_MM * mm];
  const cx = D - (compact ? Math.round(Math.max(24, 40 * scale)) : CORNER_X);
  const cy = topInset + (compact ? 48 : CORNER_Y * scale);
  // Rounded to half units between 6 and 8: a side of 700 gives round(14) / 2 = 7.
  const labelPx = compact ? Math.min(8, Math.max(6, Math.round(16 * scale) / 2)) : LABEL_SIZE;
  // Smaller dials get fewer numbers. A step has to divide 360 and be a multiple of 5, or labels
  // would miss the long ticks of buildDial.
  const labelStep = pR >= 200 ? 5 : pR >= 120 ? 10 : 15;
  const dial = buildDial(pR, labelStep);
  // The remainder is taken twice because % keeps the sign: 182 - 148 stays 34, while a sector from
  // 350 to 10 would give 20 and not -340.
  const sweep = (((SECTOR_END - SECTOR_START) % 360) + 360) % 360;
  const arc = (radius: number) => {
    const [from, to] = [polar(radius, SECTOR_START), polar(radius, SECTOR_START + sweep)];
    const r = radius.toFixed(1);
    return `M${write(from.x, from.y)}A${r} ${r} 0 ${sweep > 180 ? 1 : 0} 1 ${write(to.x, to.y)}`;
  };
  // The rulers already contain cx and cy. The dial, arcs and handles are still about (0, 0).
  return {
    cx,
    cy,
    pR,
    r1,
    r2,
    ...buildRulers({ D, cx, cy, mm, labelPx }),
    ...dial,
    handles: [polar(r1, SECTOR_START), polar(r2, SECTOR_END)] as const,
    arc1: arc(r1),
    arc2: arc(r2),
    readout: [
      `100%  ${(((TILT % 360) + 360) % 360).toFixed(1)}°`,
      `${signed((cx - D / 2) / (10 * mm))}, ${signed(-(cy - D / 2) / (10 * mm))} cm`,
    ] as const,
    labelPx,
    lblW: Math.round(labelPx * 3.25),
    lblH: Math.round(labelPx * 1.5),
    dialD: 2 * (pR + 50),
    // Upright while the dial turns beneath them.
    labelBinds: [...dial.labels.map((_, i) => `dl${i}`), 'dlN'].map(
      (target): VynBinding => ({ value: DIAL_SLOT, target, prop: 'rotate', from: 0, to: -360 }),
    ),
  };
}

export type Guide = ReturnType<typeof buildGuide>;

function signed(value: number) {
  // Without this, a small negative value would be written as "-0.0".
  if (Math.abs(value) < 0.05) return '+0.0';
  return `${value < 0 ? '-' : '+'}${Math.abs(value).toFixed(1)}`;
}

interface RulerPlace {
  D: number;
  cx: number;
  cy: number;
  mm: number;
  labelPx: number;
}

function buildRulers({ D, cx, cy, mm, labelPx }: RulerPlace) {
  const [cos, sin] = [Math.cos(radians(TILT)), Math.sin(radians(TILT))];
  // The normal is the side on which the numbers stand. The second ruler runs down the screen,
  // where y grows, so its sign is turned to make numbers below the centre negative.
  const rulers = [
    { along: [cos, sin], normal: [sin, -cos], sign: 1 },
    { along: [-sin, cos], normal: [-cos, -sin], sign: -1 },
  ];
  // The diagonal of the layer and a little more, so that a line from a centre inside the layer
  // passes its edge at any tilt. For D = 1280 this is 1842, or 369 ticks of 5 units each way.
  const reach = Math.SQRT2 * D + 32;
  const count = Math.ceil(reach / mm);
  const tick: Record<Kind, string> = { minor: '', mid: '', major: '' };
  const cm: { x: number; y: number; t: string }[] = [];
  const isFar = (value: number) => value < -OUTSIDE || value > D + OUTSIDE;

  for (const { along, normal, sign } of rulers) {
    for (let j = -count; j <= count; j++) {
      const [x, y] = [cx + j * mm * along[0], cy + j * mm * along[1]];
      // The crossing itself gets neither tick nor number. Only the tick's middle is tested, so its
      // ends may lie up to 7 units beyond the limit.
      if (j === 0 || isFar(x) || isFar(y)) continue;
      // Tens are asked for first, as they are multiples of five too.
      const kind = j % 10 === 0 ? 'major' : j % 5 === 0 ? 'mid' : 'minor';
      const [dx, dy] = normal.map((value) => value * HALF_TICK[kind]);
      // Ticks of one kind are gathered in one path, so a ruler's hundreds of lines need just
      // three.
      tick[kind] += `M${write(x - dx, y - dy)}L${write(x + dx, y + dy)}`;
      if (kind !== 'major') continue;
      const away = 9 + labelPx * 0.5;
      cm.push({ x: x + normal[0] * away, y: y + normal[1] * away, t: String((sign * j) / 10) });
    }
  }
  const line = rulers.map(({ along: [dx, dy] }) => ({
    x0: cx - reach * dx,
    y0: cy - reach * dy,
    x1: cx + reach * dx,
    y1: cy + reach * dy,
  }));
  return { tick, cm, line };
}

/** About the dial's middle, 0° at the top. */
function buildDial(radius: number, labelStep: number) {
  const deg = { minor: '', major: '' };
  const labels: { x: number; y: number; t: string; cardinal: boolean }[] = [];
  for (let d = 0; d < 360; d++) {
    const kind = d % 5 === 0 ? 'major' : 'minor';
    // polar has 0° on the right, so 90 is taken off to bring it to the top. Ticks point inwards
    // from the rim, and the labels stand 12 outside it.
    const [outer, inner] = [polar(radius, d - 90), polar(radius - (kind === 'major' ? 10 : 5), d - 90)];
    deg[kind] += `M${write(outer.x, outer.y)}L${write(inner.x, inner.y)}`;
    if (d % labelStep === 0) labels.push({ ...polar(radius + 12, d - 90), t: String(d), cardinal: d % 90 === 0 });
  }
  return { deg, labels, north: { x: 0, y: -(radius + 40) } };
}
