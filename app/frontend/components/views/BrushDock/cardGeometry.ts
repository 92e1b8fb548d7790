/** The shape of a brush card: a circle with a flat bottom, and the name on an arc above it. Lengths in dp. */
export const BRUSH_CARD_DIMS = {
  preview: 64,
  sidePad: 8,
  /** Between cards. */
  gap: 4,
  listPadV: 6,
  listPadB: 2,
  fName: 8,
  nameSpacing: 1.4,
  nameGap: 5,
  belowGap: 2,
  flatCorner: 4,
};

type CardDims = Pick<typeof BRUSH_CARD_DIMS, 'preview' | 'fName' | 'nameGap' | 'belowGap'> & { sidePad?: number };

/** The part of the circle's diameter that the flat bottom cuts away. */
export const FLAT_FRAC = 0.28;

export function cardGeometry({ preview, sidePad = 0, fName, nameGap, belowGap }: CardDims) {
  const S = preview + 2 * sidePad;
  const R = preview / 2 - 1;
  const nameBand = fName + nameGap;
  const cy = nameBand + R;
  const flatY = cy + R * (1 - 2 * FLAT_FRAC);
  return { S, R, cx: S / 2, nameBand, cy, flatY, cardH: flatY + belowGap, nameR: R + nameGap };
}

export type CardGeometry = ReturnType<typeof cardGeometry>;

/** On a circle; the angle in radians, clockwise from the right. */
const pointAt = (cx: number, cy: number, r: number, angle: number) =>
  `${cx + r * Math.cos(angle)} ${cy + r * Math.sin(angle)}`;

export function flatBottomCircle(cx: number, cy: number, r: number, flatFrac: number, corner: number): string {
  const h = r * (1 - 2 * flatFrac);
  const w = Math.sqrt(Math.max(0, r * r - h * h));
  const y = cy + h;
  const turn = corner / r;
  const left = pointAt(cx, cy, r, Math.atan2(h, -w) + turn);
  const right = pointAt(cx, cy, r, Math.atan2(h, w) - turn);
  return [
    `M${left}`,
    `A${r} ${r} 0 1 1 ${right}`,
    `Q${cx + w} ${y} ${cx + w - corner} ${y}`,
    `L${cx - w + corner} ${y}`,
    `Q${cx - w} ${y} ${left}Z`,
  ].join('');
}

/** Over the top of the circle, from left to right. */
export function nameArc(cx: number, cy: number, r: number): string {
  const [from, to] = [195, 345].map((angle) => pointAt(cx, cy, r, (angle * Math.PI) / 180));
  return `M${from}A${r} ${r} 0 0 1 ${to}`;
}
