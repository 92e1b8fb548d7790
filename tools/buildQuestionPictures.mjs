/** Draws the pictures that test questions show. Run it after a change: node tools/buildQuestionPictures.mjs */
import { mkdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright';
import { findChromium } from './chromium.mjs';

const folder = fileURLToPath(new URL('../server/files/static/questions/', import.meta.url));

/**
 * The slope climbs 260 over 540, which is 25.7 degrees, the box's turn. The box stands with the
 * middle of its base at the group's origin, 330 200, which is the middle of the slope, so a new
 * slope needs a new shift and turn.
 */
const ramp = `
  <path d="M60 330 H600 V70 Z" fill="#e9e2cf" stroke="#212428" stroke-width="5" stroke-linejoin="round"/>
  <g transform="translate(330 200) rotate(-25.7)">
    <rect x="-55" y="-76" width="110" height="76" fill="#b9d3c6" stroke="#212428" stroke-width="5"/>
    <text x="-28" y="-30" text-anchor="middle" font-style="italic">m</text>
  </g>
  <path d="M313 166 V296 M300 272 L313 300 L326 272" fill="none" stroke="#c7382b" stroke-width="6"/>
  <text x="338" y="296" font-style="italic" fill="#c7382b">mg</text>
  <path d="M160 330 A100 100 0 0 0 150 287" fill="none" stroke="#212428" stroke-width="4"/>
  <text x="176" y="316" font-style="italic">θ</text>`;

mkdirSync(folder, { recursive: true });
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage({ viewport: { width: 660, height: 380 } });
// The key becomes the file's name, here `ramp.png`. The viewport and the drawing share the size
// 660 × 380; both must change together, or the picture is cut or padded.
for (const [name, drawing] of Object.entries({ ramp })) {
  await page.setContent(`<body style="margin:0"><svg xmlns="http://www.w3.org/2000/svg" width="660" height="380"
    style="background:#fff" font-family="serif" font-size="38">${drawing}</svg>`);
  await page.screenshot({ path: `${folder}${name}.png` });
}
await browser.close();
