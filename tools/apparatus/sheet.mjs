/**
 * Draws contact sheets, for looking at the pieces: node tools/apparatus/sheet.mjs <folder> [filter] [options]
 * The filter holds parts of names of sections, or of types, with "|" between them. Options: --paper=navy, --columns=5,
 * --cell=240, --true (one scale for all), --turn=60, --flip, --ends (each slider at its ends), --set=JSON (appearance),
 * --liquid=JSON.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { image, photograph, pieces, renderer, sections } from './pieces.mjs';

const [folder, filter = '', ...rest] = process.argv.slice(2);
if (!folder) throw new Error('Which folder shall the sheets go to?');
/**
 * "--paper=navy" becomes ['paper', 'navy'] and "--flip" becomes ['flip', '']. A bare switch
 * therefore holds an empty string, which counts as false, so switches are asked for with `in`. An
 * argument of another form ends the run here.
 */
const options = Object.fromEntries(rest.map((one) => /^--([a-z]+)=?(.*)$/s.exec(one).slice(1)));
const papers = { white: '#ffffff', navy: '#14213d', paper: '#f3ead7', black: '#000000' };
const paper = papers[options.paper] ?? papers.white;
const ink = ['navy', 'black'].includes(options.paper) ? '#dddddd' : '#555555';
const cell = Number(options.cell || 240);
const columns = Number(options.columns || 5);
const common = 'true' in options;

/** The piece as placed, or one picture for each end of each slider and for each choice. */
function* variants(type) {
  // A type without liquid keeps null, and --liquid then changes nothing for it.
  const { appearance, liquid = null } = renderer.defaultItem(type);
  const set = { ...appearance, ...JSON.parse(options.set || '{}') };
  const wet = liquid && { ...liquid, ...JSON.parse(options.liquid || '{}') };
  yield [type, set, wet];
  if (!('ends' in options)) return;
  for (const { spec, key, min, max, options: choices } of renderer.apparatusProperties(type).appearanceSpecs) {
    // A slider gives both its ends, a checkbox the opposite of its present state, and a list of
    // choices each value except the present one, which the first picture already shows.
    const values =
      spec === 'slider'
        ? [min, max]
        : spec === 'checkbox'
          ? [!set[key]]
          : (choices ?? []).map(({ value }) => value).filter((value) => value !== set[key]);
    // One property changes at a time; the others stay as in the first picture.
    for (const value of values) yield [`${key} ${value}`, { ...set, [key]: value }, wet];
  }
}

const words = filter.toLowerCase().split('|');
const meant = (text) => words.some((word) => text.toLowerCase().includes(word));
/**
 * An empty filter gives the single word '', which every text includes, so all sections are taken.
 * If any section matches, types are not searched at all.
 */
const named = sections.filter(({ label, id }) => meant(`${label} ${id}`)).flatMap(({ pieces }) => pieces);
const chosen = named.length ? named : pieces.filter(({ type }) => meant(type));

const cells = chosen.flatMap(({ type }) =>
  [...variants(type)].map(([name, appearance, liquid]) => {
    const rotation = Number(options.turn || 0);
    const flipped = 'flip' in options;
    const { svg, w, h } = renderer.renderApparatus(type, { appearance, liquid, rotation, flipped });
    const inner = cell - 24;
    // Small pieces grow at most fourfold. In a cell of 240, `inner` is 216, so a piece of 20 × 10
    // gets min(10.8, 21.6, 4) = 4 and is shown at 80 × 40.
    const fit = common ? 1 : Math.min(inner / w, inner / h, 4);
    // CSS applies the functions from right to left: the picture is mirrored first and turned
    // afterwards.
    const turn = `transform:rotate(${rotation}deg)${flipped ? ' scaleX(-1)' : ''};`;
    return `<div>${image(svg, `width:${w * fit}px;height:${h * fit}px;${turn}`)}<p>${name}</p></div>`;
  }),
);

mkdirSync(folder, { recursive: true });
/**
 * As many rows as fit into 1300 pixels, but at least one: cells of 240 give 5 rows, with 5 columns
 * 25 pictures per sheet.
 */
const perPage = columns * Math.max(1, Math.floor(1300 / cell));
// If nothing matches the filter, the loop never runs and no file is written.
for (let page = 0; page * perPage < cells.length; page++) {
  const some = cells.slice(page * perPage, (page + 1) * perPage);
  const html = `<style>
    body { margin: 0; background: ${paper}; display: grid; grid-template-columns: repeat(${columns}, ${cell}px) }
    div { height: ${common ? 'auto' : `${cell}px`}; position: relative; display: grid; place-items: center;
      outline: 1px solid #8884; padding-bottom: 14px; box-sizing: border-box }
    p { position: absolute; bottom: 1px; margin: 0; font: 11px sans-serif; color: ${ink} }</style>${some.join('')}`;
  const file = join(folder, `${filter.replace(/\W+/g, '-') || 'all'}-${page}.png`);
  await photograph(html, file, { width: columns * cell, height: Math.ceil(some.length / columns) * cell });
  console.log(file);
}
