/** What many layers, large selections and other people's pens add to the work of the canvas. */
import { longestPiece, memory } from './canvasPage.mjs';

/**
 * Wide enough for all the pens: the own one gets to x = 100 + 240 × 3 = 820, and the others to 933
 * at most, after 261 moves.
 */
const SIZE = { width: 1280, height: 800 };
const MOVES = 240;
/** A few at a table, and a whole class. */
const COMPANY = { four: 4, 'thirty-two': 32 };

/** Runs in the page: short scribbles in rows over the whole view, in turn on each layer. */
function fill({ items, layers }) {
  const { engine } = window;
  while (engine.layerCount() < layers) engine.createLayer(`Layer ${engine.layerCount() + 1}`);
  const ids = JSON.parse(engine.getLayersJson(false)).map(({ id }) => id);
  const brushId = engine.getActiveBrushId();
  // 1.6 is the view's width over its height, so the cells come out about square: 4,000 items give
  // 80 columns, each cell 16 by 16.
  const columns = Math.ceil(Math.sqrt(items * 1.6));
  const [across, down] = [window.innerWidth / columns, (window.innerHeight * columns) / items];
  const list = Array.from({ length: items }, (_, i) => {
    const [left, top] = [(i % columns) * across, (Math.floor(i / columns) + 0.5) * down];
    const points = Array.from({ length: 40 }, (_, k) => ({
      x: left + across * (k / 40 + 0.2 * Math.sin(k / 2 + i)),
      y: top + (down / 2) * Math.sin(k / 2 + 2 * i),
      p: 0.5,
    }));
    const brushState = { brushId, width: 2 + (i % 3), opacity: 1, smoothness: 0.25, color: [(i % 7) / 10, 0.2, 0.5] };
    return { id: `s${i}`, kind: 'stroke', layerId: ids[i % layers], brushId, brushState, points };
  });
  engine.setProgressiveFill(true);
  // Each layer id stands for itself, since the items already carry the ids that this engine gave.
  engine.applyDocumentItems(JSON.stringify(list), JSON.stringify(Object.fromEntries(ids.map((id) => [id, id]))));
  engine.setProgressiveFill(false);
  return ids;
}

/** Runs in the page: at each move of the own pen, every other pen moves too. */
function drawAlong(peers) {
  const { engine } = window;
  // The flag is up only while `work` runs, so the own pen's moves are not handled under it.
  const remotely = (work) => {
    engine.setRemoteApply(true);
    work();
    engine.setRemoteApply(false);
  };
  const look = JSON.stringify({ width: 4, opacity: 1, color: [0.8, 0.1, 0.1] });
  // These strokes begin without points and are never ended; the moves below add to them by the
  // same `peer` names.
  remotely(() => {
    for (let i = 0; i < peers; i++) engine.peerStrokeBegin(`peer${i}`, engine.getActiveBrushId(), look, '[]');
  });
  let k = 0;
  window.addEventListener('pointermove', () => {
    k++;
    remotely(() => {
      for (let i = 0; i < peers; i++) {
        // The pens share a height of 520: four of them start 130 apart, each swaying by 50.
        const point = { x: 150 + k * 3, y: 150 + (i * 520) / peers + 50 * Math.sin(k / 9 + i), p: 0.5 };
        engine.peerStrokeAddPoints(`peer${i}`, JSON.stringify([point]));
      }
    });
  });
}

/**
 * The engine must have started before `fill` can use it, and the canvas must be at rest before
 * anything is measured, or leftover painting would count as the action's cost. The caller closes
 * the browser.
 */
async function open(openPage, content, ratio) {
  const opened = await openPage(SIZE, ratio);
  await opened.page.evaluate(() => window.startEngine());
  const ids = await opened.page.evaluate(fill, content);
  await atRest(opened);
  return { ...opened, ids };
}

/** Everything is painted, also beside the view. */
async function atRest({ page, busy }) {
  let before;
  // Rest means that a wait of 400 ms held no more than 15 ms of work: 90 ms of work brings another
  // round, 6 ms ends it.
  do {
    before = await busy();
    await page.waitForTimeout(400);
  } while ((await busy()) - before > 15);
}

/** Milliseconds of the main thread for a move of the pen; the first stroke only warms up. */
async function moveCost({ page, busy }, along) {
  let cost = 0;
  for (const y of [250, 550]) {
    // The others join after the warm-up, and not at all when `along` is 0 or left out.
    if (y === 550 && along) await page.evaluate(drawAlong, along);
    await page.mouse.move(100, y);
    await page.mouse.down();
    const moves = async (count) => {
      for (let i = 1; i <= count; i++) await page.mouse.move(100 + i * 3, y + 60 * Math.sin(i / 9));
    };
    // Twenty moves go by before the clock is read, which keeps the start of the stroke out of the
    // average.
    await moves(20);
    const before = await busy();
    await moves(MOVES);
    // The second round overwrites the first. 480 ms of work over 240 moves would give 2 ms.
    cost = ((await busy()) - before) / MOVES;
    await page.mouse.up();
    await page.waitForTimeout(300);
  }
  return cost;
}

/**
 * What an action costs: until the next frame has been drawn, the longest piece of work, and all of it until the canvas is
 * at rest. Milliseconds of the main thread.
 */
async function actionCost(opened, action, given) {
  const { browser, page, busy } = opened;
  const cost = {};
  cost.longest = await longestPiece(browser, page, async () => {
    const before = await busy();
    // The action is sent to the page as source text, so it can't use variables from around it;
    // what it needs comes through `given`.
    await page.evaluate(action, given);
    // The timeout set inside the frame callback fires after that callback is over, so that the
    // frame's own work can count in `first`.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
    cost.first = (await busy()) - before;
    await atRest(opened);
    cost.all = (await busy()) - before;
  });
  return cost;
}

const ms = (cost) => `${cost.toFixed(cost < 10 ? 2 : 0)} ms`;
const piece = ({ longest }) => `longest piece ${ms(longest)}`;

async function companyRows(openPage) {
  // A new browser for each company, so that no strokes of an earlier one are left on the canvas.
  const costWith = async (peers) => {
    const opened = await open(openPage, { items: 4000, layers: 1 });
    const cost = await moveCost(opened, peers);
    await opened.browser.close();
    return cost;
  };
  const alone = await costWith(0);
  const rows = [];
  for (const [name, peers] of Object.entries(COMPANY)) {
    const cost = await costWith(peers);
    rows.push([
      `pointer move while ${name} others draw, 4,000 strokes`,
      ms(cost),
      `${(cost / alone).toFixed(1)} × alone`,
    ]);
  }
  return rows;
}

/** Runs in the page: milliseconds from some more points of somebody's long pencil stroke to their ink on the canvas. */
async function followPencil(points) {
  const { engine } = window;
  const pencil = JSON.parse(engine.getBrushesJson()).find(({ name }) => name === 'Soft Pencil').id;
  const frame = () => new Promise(requestAnimationFrame);
  // The stroke winds between x = 90 and 1190 while it sinks by half a unit a point; its last
  // point, 1,379, lies at y = 719.5, still in view.
  const placeOf = (k) => ({ x: 640 + 550 * Math.sin(k / 40), y: 30 + k / 2, p: 0.6 });
  const draw = (from, count) => {
    engine.setRemoteApply(true);
    if (from === 0)
      engine.peerStrokeBegin('pencil', pencil, JSON.stringify({ width: 14, color: [0.8, 0.1, 0.1] }), '[]');
    const added = Array.from({ length: count }, (_, i) => placeOf(from + i));
    engine.peerStrokeAddPoints('pencil', JSON.stringify(added));
    engine.setRemoteApply(false);
  };
  const canvas = document.querySelector('#surface canvas');
  const sample = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  const look = ({ x, y }) => {
    // Places on the page serve as pixels of the canvas here, which holds because this page is
    // opened at a pixel ratio of 1.
    sample.drawImage(canvas, x - 10, y - 10, 20, 20, 0, 0, 20, 20);
    return sample.getImageData(0, 0, 20, 20).data.join();
  };
  for (let k = 0; k < points; k += 10) {
    draw(k, 10);
    await frame();
  }
  await new Promise((done) => setTimeout(done, 1000));
  const times = [];
  // Thirty samples of six points each. The third new point is watched, and its surroundings must
  // be read before drawing, or there would be nothing to compare with.
  for (let k = points; k < points + 180; k += 6) {
    const before = look(placeOf(k + 2));
    const began = performance.now();
    draw(k, 6);
    // Checked once a frame, so no time is finer than that; ink that doesn't show is given up after
    // two seconds.
    do await frame();
    while (look(placeOf(k + 2)) === before && performance.now() < began + 2000);
    times.push(performance.now() - began);
  }
  return times.sort((a, b) => a - b)[times.length >> 1];
}

async function pencilRow(openPage) {
  const opened = await open(openPage, { items: 1, layers: 1 });
  const time = await opened.page.evaluate(followPencil, 1200);
  await opened.browser.close();
  return ["somebody's pencil stroke of 1,200 points grows", `${ms(time)} until it shows`, ''];
}

async function memoryRows(openPage) {
  const rows = [];
  let one = 0;
  // One layer comes first because it is the measure for the others. The number of items stays at
  // 900, so only the layers differ.
  for (const layers of [1, 10, 30]) {
    const opened = await open(openPage, { items: 900, layers }, 2);
    const used = await memory(opened);
    await opened.browser.close();
    one ||= used;
    rows.push([
      `memory of the page, layers: ${layers}`,
      used ? `${Math.round(used)} MB` : '–',
      used ? `${(used / one).toFixed(1)} × one layer` : '',
    ]);
  }
  return rows;
}

async function layerRows(openPage) {
  const single = await open(openPage, { items: 4000, layers: 1 });
  const base = await moveCost(single);
  await single.browser.close();
  const opened = await open(openPage, { items: 4000, layers: 10 });
  const [lowest, , , another] = opened.ids;
  // All three act on the fourth layer of the same page, one after the other, so each finds what
  // the one before has left.
  const actions = {
    'another of ten layers made active': (id) => window.engine.setActiveLayer(id),
    'one of ten layers faded': (id) => window.engine.setLayerOpacity(id, 0.5),
    'one of ten layers hidden': (id) => window.engine.setLayerVisible(id, 0),
  };
  const rows = [];
  for (const [name, action] of Object.entries(actions)) {
    const cost = await actionCost(opened, action, another);
    rows.push([name, `${ms(cost.first)} to the next frame, ${ms(cost.all)} in all`, piece(cost)]);
  }
  // The first action made another layer active, so the lowest must be chosen again before the pen
  // is measured on it.
  await opened.page.evaluate((id) => window.engine.setActiveLayer(id), lowest);
  const cost = await moveCost(opened);
  await opened.browser.close();
  rows.push(['pointer move on the lowest of ten layers', ms(cost), `${(cost / base).toFixed(1)} × a single layer`]);
  return rows;
}

/** Runs in the page. */
function grabAll() {
  const { engine } = window;
  engine.setToolMode(2);
  engine.setRemoteApply(true);
  const ids = JSON.parse(engine.getAllStrokesPayload()).map(({ lid }) => lid);
  engine.setRemoteApply(false);
  // Kept on the window for a later call, so that collecting the ids is not part of the measured
  // move.
  window.moveAll = (by) => engine.applyPeerLiveTransform(JSON.stringify(ids), 0, 0, by, by, 1, 1, 0);
}

async function selectionRow(openPage) {
  const opened = await open(openPage, { items: 10_000, layers: 1 });
  await opened.page.evaluate(grabAll);
  const cost = await actionCost(opened, () => window.moveAll(20));
  await opened.browser.close();
  return ['first move of 10,000 strokes', `${ms(cost.first)} to the next frame, ${ms(cost.all)} in all`, piece(cost)];
}

async function editRow(openPage) {
  const opened = await open(openPage, { items: 10_000, layers: 1 });
  const [written, read] = await opened.page.evaluate(async () => {
    const { engine } = window;
    engine.setLayerTreeDetail(true);
    const [{ children }] = JSON.parse(engine.getLayersJson());
    const costs = [];
    for (let i = 0; i < 15; i++) {
      const before = performance.now();
      // Another item each time, spread over the list: the last is number 8,400 of 10,000.
      engine.setItemOpacity(children[i * 600].id, 0.5);
      const list = engine.getLayersJson();
      const written = performance.now();
      // Whoever reads it needs it in one piece.
      list.endsWith(']');
      costs.push([written - before, performance.now() - before]);
    }
    // The median of 15 for each of the two times by itself; the second time includes the first.
    return [0, 1].map((place) => costs.map((cost) => cost[place]).sort((a, b) => a - b)[7]);
  });
  await opened.browser.close();
  return ['one edit of 10,000 items while they are listed', ms(written), `${ms(read)} until the whole list is read`];
}

export async function measureCrowd(openPage) {
  // Each measurement waits for the one before, which has closed its browsers by then, so no two
  // compete for the processor.
  return [
    ...(await companyRows(openPage)),
    await pencilRow(openPage),
    ...(await memoryRows(openPage)),
    ...(await layerRows(openPage)),
    await selectionRow(openPage),
    await editRow(openPage),
  ];
}
