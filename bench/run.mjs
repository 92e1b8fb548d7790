/**
 * Measures what the canvas costs while people draw and pan, always beside a bare canvas in the same run, and prints the
 * table for the README. Times of work are the main thread's own, so a busy machine changes them little.
 */
import { build } from '../tools/prepare.mjs';
import { measureApp } from './app.mjs';
import { launch, memory, serveCanvas } from './canvasPage.mjs';
import { measureCrowd } from './crowd.mjs';
import { measureLabs } from './labs.mjs';
import { measureLibrary } from './library.mjs';
import { measureRoom } from './room.mjs';

/**
 * The first argument is a comma-separated list: "1,1000" gives the counts 1 and 1000.
 */
const COUNTS = (process.argv[2] ?? '1,1000,4000,10000').split(',').map(Number);
const SIZE = { width: 1100, height: 760 };
const MOVES = 240;
const FRAMES = 240;

/**
 * Only moves the mouse; the caller presses and releases it. With 240 moves x runs from 103 to 820,
 * within the view.
 */
async function stroke(page, y, moves) {
  for (let i = 1; i <= moves; i++) await page.mouse.move(100 + i * 3, y + 60 * Math.sin(i / 9));
}

/**
 * Work for each pointer move. Twenty moves come before the first reading, so pressing down and the
 * start of the line are not counted, and the reading ends before the button is released.
 */
async function drawCost({ page, busy }) {
  for (const y of [200, 500]) {
    await page.mouse.move(100, y);
    await page.mouse.down();
    await stroke(page, y, 20);
    const before = await busy();
    await stroke(page, y, MOVES);
    const cost = (await busy()) - before;
    await page.mouse.up();
    await page.waitForTimeout(300);
    // The first stroke only warms up.
    if (y === 500) return cost / MOVES;
  }
}

/**
 * Work for each frame, after 20 frames that are not counted. Waiting for an animation frame after
 * each wheel step keeps steps and frames in pace. The sideways direction turns every 60 frames, so
 * 240 frames end where they began across, but have scrolled 960 down.
 */
async function panCost({ page, busy }) {
  const pan = async (frames) => {
    for (let i = 0; i < frames; i++) {
      await page.mouse.wheel(i % 120 < 60 ? 12 : -12, 4);
      await page.evaluate(() => new Promise(requestAnimationFrame));
    }
  };
  await pan(20);
  const before = await busy();
  await pan(FRAMES);
  return ((await busy()) - before) / FRAMES;
}

/** Seconds, and how long of them the main thread was at work: the rest is waiting. */
async function openCost({ page, busy }) {
  // Both cells count work from this one reading, so the work given for the sharp picture includes
  // that of the first picture.
  const before = await busy();
  const cell = async (ms) => `${(ms / 1000).toFixed(2)} s (${(((await busy()) - before) / 1000).toFixed(2)} s)`;
  const first = await cell(await page.evaluate(() => window.openDrawing()));
  return [first, await cell(await page.evaluate(() => window.untilSharp()))];
}

const { openPage, load, close } = await serveCanvas();
const bare = await openPage(SIZE);
await bare.page.evaluate(() => window.startBare());
/**
 * These two costs are the divisors for the ratios in the table, so they have to be known before
 * the loop over the counts.
 */
const bareDraw = await drawCost(bare);
const barePan = await panCost(bare);
await bare.browser.close();

const empty = await openPage(SIZE);
await empty.page.evaluate(() => window.startEngine());
await empty.page.waitForTimeout(500);
/**
 * Taken off the memory of every filled canvas, so that column shows what the strokes add. Without
 * a reading on either side the cell is a dash.
 */
const emptyMemory = await memory(empty);
await empty.browser.close();

/**
 * A cost of 3 against a base of 2 reads "3.00 ms (1.5 ×)".
 */
const times = (cost, base) => `${cost.toFixed(2)} ms (${(cost / base).toFixed(1)} ×)`;
const rows = [];
for (const count of COUNTS) {
  const page = await openPage(SIZE);
  await page.page.evaluate(() => window.startEngine());
  await page.page.evaluate((n) => window.storeDrawing(n), count);
  // A fresh page has nothing left of making the drawing.
  await load(page.page);
  // Loading anew discards the running engine, so it has to be started again before the drawing can
  // be opened.
  await page.page.evaluate(() => window.startEngine());
  const opened = await openCost(page);
  const draw = await drawCost(page);
  const pan = await panCost(page);
  const save = await page.page.evaluate(() => window.saveCost());
  const used = await memory(page);
  await page.browser.close();
  rows.push([
    count.toLocaleString('en'),
    times(draw, bareDraw),
    times(pan, barePan),
    `${save.toFixed(2)} ms`,
    ...opened,
    used && emptyMemory ? `${Math.round(used - emptyMemory)} MB` : '–',
  ]);
}
/**
 * Both open their pages through openPage, so they have to finish before close is called.
 */
const crowd = [...(await measureCrowd(openPage)), ...(await measureLabs(openPage, SIZE, panCost))];
await close();

const heads = [
  'strokes',
  'pointer move while drawing',
  'frame while panning',
  'saving one more stroke',
  'first picture (work)',
  'all sharp (work)',
  'memory',
];
const line = (cells) => `| ${cells.join(' | ')} |`;
/**
 * The second row of dashes, one for each column, is what makes Markdown read the lines as a table.
 */
const printHead = (cells) => console.log(`${line(cells)}\n${line(cells.map(() => '---'))}`);
printHead(heads);
console.log(line(['bare canvas', `${bareDraw.toFixed(2)} ms`, `${barePan.toFixed(2)} ms`, '', '', '', '']));
for (const row of rows) console.log(line(row));
console.log('');
printHead(['layers, company and apparatus', 'measured', 'beside']);
for (const row of crowd) console.log(line(row));

// From here on the app itself is measured instead of the canvas page, so the build comes before
// the first of these measurements.
build();
const browser = await launch();
const { start, longest, panel, edits, review } = await measureApp(browser, SIZE);
const room = await measureRoom(browser);
await browser.close();
const seconds = (ms) => `${(ms / 1000).toFixed(2)} s`;
console.log(`\nFrom the page's start to a canvas that takes ink: ${(start / 1000).toFixed(2)} s.`);
console.log(`Longest work on the main thread while drawing: ${Math.round(longest)} ms.`);
/**
 * Renamed because longest already holds the longest work on the main thread, from measureApp.
 */
const { join, half, longest: slowest } = room;
console.log(
  `Joining a room of 10,000 strokes: first picture ${seconds(join.first)}, all of them ${seconds(join.all)}.`,
);
console.log(
  `From the pen to the other screen: half within ${Math.round(half)} ms, all within ${Math.round(slowest)} ms.`,
);
console.log(
  `A peer's stroke with the layers panel open, 10,000 items on 20 layers: ${panel.toFixed(1)} ms more than closed.`,
);
/**
 * Each entry is a name with its milliseconds: { faded: 12.4 } becomes "faded 12 ms".
 */
const edited = Object.entries(edits).map(([name, ms]) => `${name} ${Math.round(ms)} ms`);
console.log(`5,000 of 10,000 items at once: ${edited.join(', ')}.`);
console.log(`First screen of 50 marked answers with formulas: ${(review / 1000).toFixed(2)} s.`);

const LIBRARIES = [10, 1000];
console.log('');
printHead(['drawings of 500 strokes', 'start', 'opening the library', 'opening a drawing', 'memory']);
// Gets launch rather than a browser, since it starts and closes one for each count. Nothing is
// printed below the heading until all counts are done.
for (const { count, start, library, drawing, used } of await measureLibrary(launch, SIZE, memory, LIBRARIES)) {
  const size = used ? `${Math.round(used)} MB` : '–';
  const ms = [library, drawing].map((time) => `${Math.round(time)} ms`);
  console.log(line([count.toLocaleString('en'), `${(start / 1000).toFixed(2)} s`, ...ms, size]));
}
