/** The bending of a pane of glass as an image filter: for renderers that displace pixels by a map. */

export interface Lens {
  width: number;
  height: number;
  padding: number;
  radius: number;
  bezel: number;
  profile: readonly number[];
}

const NEUTRAL = 128;

/** An RGBA image whose red and green tell how far each pixel is moved along x and y; 128 = not at all. */
export function rasterizeLens({ width, height, padding, radius, bezel, profile }: Lens) {
  const w = Math.max(1, Math.round(width));
  const h = Math.max(1, Math.round(height));
  const pad = Math.max(0, Math.ceil(padding));
  const fullWidth = w + 2 * pad;
  const fullHeight = h + 2 * pad;
  const data = new Uint8ClampedArray(fullWidth * fullHeight * 4);
  for (let i = 0; i < data.length; i += 4) {
    data[i] = NEUTRAL;
    data[i + 1] = NEUTRAL;
    data[i + 3] = 255;
  }
  const write = (x: number, y: number, dx: number, dy: number) => {
    const i = ((y + pad) * fullWidth + x + pad) * 4;
    data[i] = NEUTRAL + dx;
    data[i + 1] = NEUTRAL + dy;
  };

  const r = Math.min(radius, w / 2, h / 2);
  const b = Math.min(bezel, w / 2, h / 2);
  const limit = Math.max(r, b) + 1;
  const halfWidth = Math.ceil(w / 2);
  const halfHeight = Math.ceil(h / 2);
  const last = profile.length - 1;
  let pixelsComputed = 0;

  // The top left quarter is computed, the others mirror it.
  for (let y = 0; y < halfHeight; y++) {
    const py = y + 0.5;
    const columns = py <= b ? halfWidth : Math.min(halfWidth, Math.ceil(py <= limit ? limit : b + 1));
    for (let x = 0; x < columns; x++) {
      const px = x + 0.5;
      const ax = r - px;
      const ay = r - py;
      let depth: number;
      let dirX = 0;
      let dirY = 0;
      if (ax > 0 && ay > 0) {
        const fromCorner = Math.hypot(ax, ay);
        depth = r - fromCorner;
        dirX = ax / fromCorner;
        dirY = ay / fromCorner;
      } else if (ax > ay) {
        depth = px;
        dirX = 1;
      } else {
        depth = py;
        dirY = 1;
      }
      if (depth <= 0 || depth >= b) continue;
      pixelsComputed++;
      const place = (depth / b) * last;
      const i = Math.min(last - 1, Math.floor(place));
      const before = profile[i] ?? 0;
      const strength = before + ((profile[i + 1] ?? before) - before) * (place - i);
      const mirrorX = w - 1 - x;
      const mirrorY = h - 1 - y;
      const dx = x === mirrorX ? 0 : Math.round(dirX * strength * 127);
      const dy = y === mirrorY ? 0 : Math.round(dirY * strength * 127);
      write(x, y, dx, dy);
      write(mirrorX, y, -dx, dy);
      write(x, mirrorY, dx, -dy);
      write(mirrorX, mirrorY, -dx, -dy);
    }
  }
  return { data, width: fullWidth, height: fullHeight, padX: pad, padY: pad, pixelsComputed };
}

/** How far each colour channel is displaced. */
export function channelScales(strength: number, aberration: number, ior: number) {
  const base = ior > 1 ? 2 * strength : 0;
  return { base, r: base * (1 - 0.1 * aberration), g: base, b: base * (1 + 0.14 * aberration) };
}

/** Room that a blur of this radius needs around the pane. */
export function filterPadding(blur: number): number {
  return Math.ceil((2.5 * blur + 2) / 8) * 8;
}

/** Widths of the light rim and of the sheen inside it. */
export function ringWidths(radius: number, width: number, height: number) {
  const inner = Math.min(radius, width / 2, height / 2);
  return { rim: 1, sheen: inner > 0 ? Math.max(2, 0.45 * inner) : 0 };
}

/** Whether the colours are spread: only when the spread can be seen. */
export function usesDispersion(
  strength: number,
  aberration: number,
  thickness: number,
  quality: string,
  mode: 'auto' | 'exact' = 'auto',
): boolean {
  if (aberration <= 0.01 || quality === 'low') return false;
  return mode === 'exact' || 0.24 * aberration * strength >= 0.2 * thickness;
}
