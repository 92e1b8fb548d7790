/** Writes the catalogue of the labs and its sheet of thumbnails. Run it after a change: node tools/apparatus/build.mjs */
import { mkdirSync, writeFileSync } from 'node:fs';
import { catalog, defaultRender, thumbs } from './catalog.mjs';
import { house, image, photograph, renderer } from './pieces.mjs';

/** Sharper than the cells' nominal size: phones show them larger. */
const SCALE = 1.5;
/** One weight for all lines of the sheet, whatever the size of the piece. */
const LINE = 1.3;
const USUAL = 1.6;

/** Long thin pieces are shortened, else nothing of them would be left in a cell. */
function shown(type) {
  const whole = defaultRender(type);
  const length = renderer.apparatusProperties(type).appearanceSpecs.find(({ key }) => key === 'length');
  const long = Math.max(whole.w / whole.h, whole.h / whole.w) > 6;
  return long && length ? defaultRender(type, { length: Math.max(length.min, length.max * 0.3) }) : whole;
}

const cells = catalog.items.map(({ type, sprite }) => {
  const { svg, w, h } = shown(type);
  const fit = Math.min(thumbs.inner / w, thumbs.inner / h, 1.6);
  const even = svg.replace(/stroke-width="([\d.]+)"/g, (_, width) => {
    return `stroke-width="${Math.min(4, (width * LINE) / (USUAL * fit)).toFixed(2)}"`;
  });
  const [x, y] = [0, 1].map((axis) => sprite[axis] * thumbs.cell + (thumbs.cell - [w, h][axis] * fit) / 2);
  return image(even, `position:absolute;left:${x}px;top:${y}px;width:${w * fit}px;height:${h * fit}px`);
});
const rows = Math.ceil(cells.length / thumbs.columns);

mkdirSync(house('app/frontend/assets/labs'), { recursive: true });
const [width, height] = [thumbs.columns * thumbs.cell, rows * thumbs.cell];
await photograph(cells.join(''), house(`app/frontend/assets/labs/${thumbs.file}`), {
  width,
  height,
  scale: SCALE,
  clear: true,
});

mkdirSync(house('app/frontend/lib/labs/generated'), { recursive: true });
const text = JSON.stringify(catalog).replaceAll('{"slug"', '\n{"slug"').replaceAll('{"id"', '\n{"id"');
writeFileSync(house('app/frontend/lib/labs/generated/catalog.json'), `${text}\n`);
console.log(`${cells.length} pieces, ${rows} rows`);
