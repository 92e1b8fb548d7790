/** The page that is measured: the engine on a surface that fills the window, or a bare canvas in its place. */
import type { DocumentItem, VynEngine } from '#/native-package/engineTypes';
import { openDisk } from '../host/durable';
import { createEngine } from '../host/engine/createEngine';
import { loadShippedFiles } from '../host/shippedFiles';
import { setSurface } from '../host/views/surface';

const POINTS = 60;
/** As full as a page of handwriting. */
const PER_SCREEN = 900;

const surface = document.getElementById('surface')!;
const [width, height] = [window.innerWidth, window.innerHeight];
let engine: VynEngine;

/** A plain canvas: the pen draws lines, the wheel shifts one picture. */
function startBare() {
  const newCanvas = () => Object.assign(document.createElement('canvas'), { width, height });
  const canvas = surface.appendChild(newCanvas());
  const context = canvas.getContext('2d')!;
  context.lineWidth = 4;
  context.lineCap = 'round';
  let last: PointerEvent | null = null;
  canvas.onpointerdown = (event) => {
    last = event;
  };
  canvas.onpointerup = () => {
    last = null;
  };
  canvas.onpointermove = (event) => {
    if (!last) return;
    for (const next of event.getCoalescedEvents()) {
      context.beginPath();
      context.moveTo(last.clientX, last.clientY);
      context.lineTo(next.clientX, next.clientY);
      context.stroke();
      last = next;
    }
  };

  const picture = newCanvas();
  const inside = picture.getContext('2d')!;
  inside.fillStyle = '#eee';
  inside.fillRect(0, 0, width, height);
  let [x, y, due] = [0, 0, false];
  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      x -= event.deltaX;
      y -= event.deltaY;
      if (due) return;
      due = true;
      requestAnimationFrame(() => {
        due = false;
        context.clearRect(0, 0, width, height);
        context.drawImage(picture, x, y);
      });
    },
    { passive: false },
  );
}

async function startEngine() {
  await loadShippedFiles();
  const scale = window.devicePixelRatio;
  setSurface({ canvasHost: surface, width, height, scale });
  engine = createEngine();
  Object.assign(window, { engine });
  if (!engine.initGLES(width * scale, height * scale)) throw new Error('No canvas');
  engine.setDevicePixelRatio(scale);
  engine.loadBrushPacks(engine.getBundledBrushPacksPath());
  engine.selectBrush(penId());
  engine.setDrawAndHoldEnabled?.(false);
}

const penId = (): string =>
  JSON.parse(engine.getBrushesJson()).find((brush: { name: string }) => brush.name === 'Pen').id;

/** Rows of scribbles over as many screens as they need. */
function scribbles(count: number): string {
  const brushId = penId();
  const screens = Math.ceil(count / PER_SCREEN);
  const across = Math.ceil(Math.sqrt(screens));
  const columns = 36 * across;
  const items: Partial<DocumentItem>[] = [];
  for (let i = 0; i < count; i++) {
    const left = ((i % columns) * width) / 36;
    const top = 15 + (Math.floor(i / columns) * height) / 25;
    const points = Array.from({ length: POINTS }, (_, k) => {
      const t = k / (POINTS - 1);
      return {
        x: left + 30 * (t + 0.25 * Math.sin(19 * t + i)),
        y: top + 12 * Math.sin(23 * t + 2 * i),
        p: 0.4 + 0.3 * Math.sin(3 * t),
      };
    });
    const color: [number, number, number] = [(i % 7) / 10, 0.2, 0.5];
    const brushState = { brushId, width: 2 + (i % 3), opacity: 1, smoothness: 0.25, color };
    items.push({ lid: i + 1, id: `s${i}`, kind: 'stroke', brushId, brushState, points });
  }
  return JSON.stringify(items);
}

/** Whether ink shows anywhere in the middle of the canvas. */
function showsInk(): boolean {
  const sample = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
  sample.drawImage(surface.querySelector('canvas')!, 0, 0, 300, 150);
  return sample.getImageData(0, 0, 300, 150).data.some((value, i) => i % 4 === 0 && value < 200);
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

const KEY = 'drawing:bench';

let start = 0;
let sharp: Promise<number>;

/** Opens a stored drawing as the app does; gives the milliseconds to the first picture. */
async function openDrawing(): Promise<number> {
  sharp = new Promise((resolve) => {
    engine.setOnEvent((name) => name === 'bootRefreshDone' && resolve(performance.now() - start));
  });
  start = performance.now();
  await engine.fetchDocument?.(KEY);
  engine.setProgressiveFill?.(true);
  engine.loadDocumentMeta?.(KEY);
  engine.applyDocumentItemsFromKv?.(KEY, '{}');
  engine.setProgressiveFill?.(false);
  engine.requestBootRefresh?.();
  do await nextFrame();
  while (!showsInk());
  return performance.now() - start;
}

/** The milliseconds from the same beginning until all is sharp. */
const untilSharp = () => sharp;

async function storeDrawing(count: number) {
  engine.applyDocumentItems?.(scribbles(count), '{}');
  engine.saveDocumentToKv?.(KEY);
  await new Promise((resolve) => setTimeout(resolve));
  // Reading waits for the writes before it.
  await openDisk('engine').names();
}

/** The milliseconds that saving takes after one more stroke; the smallest of a few. */
async function saveCost(): Promise<number> {
  const [item] = JSON.parse(scribbles(1));
  const costs: number[] = [];
  for (let i = 0; i < 9; i++) {
    engine.applyCollabStroke?.(item.brushId, JSON.stringify(item.brushState), JSON.stringify(item.points));
    await nextFrame();
    const before = performance.now();
    engine.saveDocumentToKv?.(KEY);
    costs.push(performance.now() - before);
  }
  return Math.min(...costs);
}

Object.assign(window, { startBare, startEngine, openDrawing, untilSharp, storeDrawing, saveCost });
document.title = 'Ready';
