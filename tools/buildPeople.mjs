/** Draws the pictures of the server's invented people. Run it after a change: node tools/buildPeople.mjs */
import { mkdirSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright';
import { findChromium } from './chromium.mjs';

/**
 * Side of the picture in pixels and in SVG units alike. The paths below have fixed coordinates
 * drawn for 192, so another value would crop them or leave them off centre.
 */
const SIDE = 192;

/**
 * Each key becomes a file name. `front` is only path data and takes the `hair` colour; `behind`
 * and `more` are whole elements that carry their own colours.
 */
const people = {
  tola: {
    wall: '#f2c38f',
    skin: '#8d5a3b',
    hair: '#241a17',
    shirt: '#2f5d62',
    smile: '#f3e3d3',
    // Short hair and a beard.
    behind: '',
    front: 'M52 74C50 36 74 24 98 24s46 12 44 50c-6-14-12-20-20-22-18 4-34 4-50 0-8 2-14 8-20 22z',
    more: '<path d="M58 92c2 34 20 48 39 48s37-14 39-48c-6 14-12 20-20 20-12-5-26-5-38 0-8 0-14-6-20-20z" fill="#241a17"/>',
  },
  bisi: {
    wall: '#a7d0c0',
    skin: '#6f4329',
    hair: '#1d1512',
    shirt: '#e07a5f',
    // A high round puff and a hair band.
    behind: '<circle cx="97" cy="38" r="38" fill="#1d1512"/>',
    front: 'M54 82C50 50 72 40 97 40s47 10 43 42c-8-16-22-24-43-24s-35 8-43 24z',
    more: '<path d="M59 62c20-16 56-16 76 0" stroke="#f4d35e" stroke-width="7" fill="none" stroke-linecap="round"/>',
  },
  partner: {
    wall: '#b8b5e0',
    skin: '#c98f6b',
    hair: '#4a2c20',
    shirt: '#3d405b',
    // Hair to the shoulders, and glasses.
    behind: '<path d="M44 84C40 34 66 20 97 20s57 14 53 64l6 62H38z" fill="#4a2c20"/>',
    front: 'M54 84C54 52 74 38 108 40c18 4 32 18 32 44-18-6-34-16-44-30-10 14-24 24-42 30z',
    more: '<g fill="none" stroke="#22223b" stroke-width="3.5"><circle cx="80" cy="88" r="13"/><circle cx="114" cy="88" r="13"/><path d="M93 86q4-3 8 0"/></g>',
  },
};

/**
 * Later shapes cover earlier ones: `behind` lies under shirt and face, `more` over the hair, and
 * eyes and mouth come last, so they show on top of glasses or a beard. The default mouth is nearly
 * black, which is why a dark beard needs a lighter `smile`.
 */
const drawing = ({ wall, skin, hair, shirt, behind, front, more, smile = '#161213' }) => `
<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}" viewBox="0 0 ${SIDE} ${SIDE}">
  <rect width="${SIDE}" height="${SIDE}" fill="${wall}"/>
  ${behind}
  <path d="M18 ${SIDE}c4-38 34-50 79-50s75 12 79 50z" fill="${shirt}"/>
  <path d="M80 122h34v26c-8 12-26 12-34 0z" fill="${skin}"/><path d="M80 132c10 10 24 10 34 0v8c-10 8-24 8-34 0z" fill="#0002"/>
  <ellipse cx="97" cy="90" rx="40" ry="47" fill="${skin}"/>
  <path d="${front}" fill="${hair}"/>
  ${more}
  <g fill="#161213"><circle cx="80" cy="89" r="4"/><circle cx="114" cy="89" r="4"/></g>
  <path d="M84 113q13 11 26 0" stroke="${smile}" stroke-width="3.5" fill="none" stroke-linecap="round"/>
</svg>`;

/**
 * Resolved from this module, so the working directory doesn't matter; the slash at the end lets
 * the file name be appended directly.
 */
const folder = fileURLToPath(new URL('../server/files/static/portraits/', import.meta.url));
mkdirSync(folder, { recursive: true });
const browser = await chromium.launch({ executablePath: findChromium() });
/**
 * A screenshot takes just the viewport, so its size is the size of the PNG.
 */
const page = await browser.newPage({ viewport: { width: SIDE, height: SIDE } });
for (const [name, person] of Object.entries(people)) {
  // The browser's default body margin would shift the drawing and cut off its right and lower
  // edges.
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${drawing(person)}`);
  writeFileSync(`${folder}${name}.png`, await page.screenshot());
}
// An open browser would keep the process from ending.
await browser.close();
