/** The precision guide: rulers, protractor and circles that lie over the canvas. */
import type { Core } from '../model.ts';

/**
 * Radius of the protractor and distance of the turning handle from the centre. It is multiplied by
 * the density but not by the zoom, so both keep their size on the screen.
 */
export const DIAL = 150;
const FULL = 2 * Math.PI;
const RAD = Math.PI / 180;
const INNER = '#8b5cf6';
const OUTER = '#10b981';
const BETWEEN = '#ef4444';
/** Ticks are never closer than this on the screen. */
const CLOSEST = 3;

/** Where the guide stands, in surface pixels. */
export function guidePlace(core: Core) {
  const { originX, originY, rotation, viewScale } = core.overlays.guide;
  const { view } = core;
  // The origin is kept in pixels: 140 at a density of 2 is 70 for the view.
  const center = view.toSurface(originX / view.dpr, originY / view.dpr);
  // The scale leaves out the zoom of the view, which paintGuide multiplies in.
  return { ...center, rotation: rotation + view.rotation, scale: view.dpr * viewScale };
}

/**
 * Moves the context to the centre of the guide and turns it, so that every part is drawn around
 * (0, 0) along the guide's own axes. The context is given back as it came.
 */
export function paintGuide(context: CanvasRenderingContext2D, core: Core, dark: boolean) {
  const { guide } = core.overlays;
  const { view } = core;
  const { x, y, rotation, scale } = guidePlace(core);
  const ink = guide.autoColor && dark ? '#f4f4f5' : '#27272a';
  const pixel = view.dpr;
  // With zoom 2, density 2 and viewScale 1 this is 4, so a radius of 50 becomes 200 pixels.
  const zoom = view.zoom * scale;
  const r1 = guide.radius1 * zoom;
  const r2 = guide.radius2 * zoom;
  const start = guide.sectorStart * RAD;
  const end = guide.sectorEnd * RAD;
  // Angle 0 points right along the guide, and angles grow clockwise, as y runs downwards.
  const on = (radius: number, angle: number) => [radius * Math.cos(angle), radius * Math.sin(angle)] as const;

  // `draw` only adds to the path. The opacity stays set afterwards, and labels written next take
  // it over.
  function line(color: string, width: number, opacity: number, draw: () => void, dash: number[] = []) {
    context.beginPath();
    draw();
    context.strokeStyle = color;
    context.lineWidth = width * pixel;
    context.globalAlpha = opacity;
    context.setLineDash(dash.map((part) => part * pixel));
    context.stroke();
  }

  // Undoes the turn of the guide, so that numbers stay level. On the upright ruler, turned once
  // more, they read from bottom to top.
  function label(text: string, lx: number, ly: number) {
    context.save();
    context.translate(lx, ly);
    context.rotate(-rotation);
    context.fillText(text, 0, 0);
    context.restore();
  }

  /** Millimetres along one axis; centimetres carry their number. */
  function ruler(reach: number) {
    // One millimetre in pixels, which must be above zero or the loop never ends. At 0.4 pixels and
    // density 1 it becomes 4 with unit 10, and the tenth tick is then labelled 10.
    let step = (core.unitsPerCm / 10) * view.zoom * pixel;
    let unit = 1;
    while (step < CLOSEST * pixel) {
      step *= 10;
      unit *= 10;
    }
    // Bounds the work: beyond 2000 ticks to a side the ruler just ends.
    const ticks = Math.min(2000, Math.ceil(reach / step));
    line(ink, 0.8, 0.8, () => {
      for (let i = -ticks; i <= ticks; i++) {
        const half = (i % 10 === 0 ? 7 : i % 5 === 0 ? 4.5 : 2.5) * pixel;
        context.moveTo(i * step, -half);
        context.lineTo(i * step, half);
      }
    });
    // Begins at 10, so no number stands on the centre, where the rulers cross.
    for (let i = 10; i <= ticks; i += 10) {
      label(String((i * unit) / 10), i * step, -14 * pixel);
      label(String((-i * unit) / 10), -i * step, -14 * pixel);
    }
  }

  context.save();
  context.translate(x, y);
  context.rotate(rotation);
  context.fillStyle = ink;
  context.font = `${9 * pixel}px system-ui, sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  // The diagonal of the window plus the way from its middle to the guide: lines this long cross
  // the whole window at any rotation.
  const reach = Math.hypot(view.width, view.height) + Math.hypot(x - view.width / 2, y - view.height / 2);
  if (guide.showCrosshair || guide.showRuler) {
    line(ink, 0.6, 0.6, () => {
      context.moveTo(-reach, 0);
      context.lineTo(reach, 0);
      context.moveTo(0, -reach);
      context.lineTo(0, reach);
    });
  }
  if (guide.showRuler) {
    ruler(reach);
    // A quarter turn back, so positive numbers go up. It must be undone, or the parts below would
    // be turned too.
    context.rotate(-Math.PI / 2);
    ruler(reach);
    context.rotate(Math.PI / 2);
  }
  if (guide.showProtractor) {
    const dial = DIAL * pixel;
    line(ink, 1, 0.7, () => {
      context.arc(0, 0, dial, 0, FULL);
      for (let degree = 0; degree < 360; degree++) {
        context.moveTo(...on(dial, degree * RAD));
        context.lineTo(...on(dial - (degree % 10 === 0 ? 10 : degree % 5 === 0 ? 7 : 4) * pixel, degree * RAD));
      }
    });
    for (let degree = 0; degree < 360; degree += 15) {
      // Less 90, so that 0 stands at the top.
      const [lx, ly] = on(dial + 12 * pixel, (degree - 90) * RAD);
      // Four of them would lie on the rulers: they stand where these have no numbers.
      const aside = degree % 90 === 0 ? 15 * pixel : 0;
      // 0 and 180 move right, 90 and 270 down, for the rulers write to the left and above.
      label(String(degree), degree % 180 === 0 ? lx + aside : lx, degree % 180 === 0 ? ly : ly + aside);
    }
  }
  const circle = (color: string, radius: number) => {
    // All round a circle far larger than the window, dashes are millions.
    const dashes = radius < 10 * Math.hypot(view.width, view.height) ? [10, 8] : [];
    line(color, 1.4, 0.6, () => context.arc(0, 0, radius, 0, FULL), dashes);
  };
  if (guide.showCircle1) circle(INNER, r1);
  if (guide.showCircle2) circle(OUTER, r2);
  if (guide.showEllipse) line(ink, 1.2, 0.7, () => context.ellipse(0, 0, r2, r1, 0, 0, FULL));
  // Same half sides as the ellipse, which it therefore just encloses.
  if (guide.showRect) line(ink, 1.2, 0.7, () => context.rect(-r2, -r1, 2 * r2, 2 * r1));
  if (guide.showArc) {
    line(INNER, 1.6, 0.9, () => context.arc(0, 0, r1, start, end));
    line(OUTER, 1.6, 0.9, () => context.arc(0, 0, r2, start, end));
  }
  if (guide.showChord) {
    line(BETWEEN, 1.5, 0.8, () => {
      context.moveTo(...on(r1, start));
      context.lineTo(...on(r2, end));
    });
  }
  if (guide.showRadii) {
    line(ink, 1.2, 0.8, () => {
      context.moveTo(...on(r1, start));
      context.lineTo(0, 0);
      context.lineTo(...on(r2, end));
    });
  }
  context.setLineDash([]);
  context.globalAlpha = 0.9;
  context.fillStyle = '#6495ed';
  context.beginPath();
  context.arc(0, 0, 6 * pixel, 0, FULL);
  context.fill();
  // The handle that turns the guide.
  context.beginPath();
  // On the guide's own x axis, so it goes round as the guide turns.
  context.arc(DIAL * pixel, 0, 6 * pixel, 0, FULL);
  context.fill();
  context.restore();
}
