/**
 * Takes down what a brush draws as SVG paths. It stands in for a canvas context, but knows outlines only: a brush that
 * asks for more (stamps, grain) throws, and whoever called makes a picture of the stroke instead.
 */
const tidy = (value: number) => {
  if (!Number.isFinite(value)) throw new Error('Not a place');
  return String(Math.round(value * 100) / 100);
};

class PathRecorder {
  fillStyle: unknown = '#000';
  strokeStyle: unknown = '#000';
  lineWidth = 1;
  lineCap = 'butt';
  lineJoin = 'miter';
  globalAlpha = 1;
  globalCompositeOperation = 'source-over';
  readonly elements: string[] = [];
  private path: string[] = [];

  private add(command: string, ...values: number[]) {
    this.path.push(command + values.map(tidy).join(' '));
  }
  beginPath() {
    this.path = [];
  }
  moveTo(x: number, y: number) {
    this.add('M', x, y);
  }
  lineTo(x: number, y: number) {
    this.add(this.path.length > 0 ? 'L' : 'M', x, y);
  }
  bezierCurveTo(...places: [number, number, number, number, number, number]) {
    this.add('C', ...places);
  }
  quadraticCurveTo(...places: [number, number, number, number]) {
    this.add('Q', ...places);
  }
  closePath() {
    this.add('Z');
  }
  arc(x: number, y: number, radius: number, start: number, end: number) {
    this.ellipse(x, y, radius, radius, 0, start, end);
  }
  ellipse(x: number, y: number, rx: number, ry: number, rotation: number, start: number, end: number) {
    const on = (angle: number): [number, number] => {
      const [dx, dy] = [rx * Math.cos(angle), ry * Math.sin(angle)];
      const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)];
      return [x + dx * cos - dy * sin, y + dx * sin + dy * cos];
    };
    this.lineTo(...on(start));
    // One arc can't come back to where it began.
    for (const angle of [(start + end) / 2, end]) this.add('A', rx, ry, (rotation * 180) / Math.PI, 0, 1, ...on(angle));
  }
  private paint(look: string) {
    const opacity = this.globalAlpha < 1 ? ` opacity="${tidy(this.globalAlpha)}"` : '';
    this.elements.push(`<path d="${this.path.join('')}" ${look}${opacity}/>`);
  }
  private colorOf(style: unknown): string {
    if (typeof style !== 'string' || !/^[\w#(),.\s%/]+$/.test(style)) throw new Error('Not a plain colour');
    return style;
  }
  fill() {
    this.paint(`fill="${this.colorOf(this.fillStyle)}"`);
  }
  stroke() {
    const { lineCap, lineJoin } = this;
    const line = `stroke-width="${tidy(this.lineWidth)}" stroke-linecap="${lineCap}" stroke-linejoin="${lineJoin}"`;
    this.paint(`fill="none" stroke="${this.colorOf(this.strokeStyle)}" ${line}`);
  }
}

/** The paths that `draw` makes, or null when outlines can't say it. */
export function recordPaths(draw: (context: CanvasRenderingContext2D) => void): string | null {
  const recorder = new PathRecorder();
  const strict = new Proxy(recorder, {
    get(target, name) {
      if (!(name in target)) throw new Error(`Outlines have no ${String(name)}`);
      return Reflect.get(target, name, target);
    },
  });
  try {
    draw(strict as unknown as CanvasRenderingContext2D);
    return recorder.elements.join('');
  } catch {
    // The caller makes a picture instead.
    return null;
  }
}
