/** What an open layers panel costs while others draw. */
const ITEMS = 10_000;
const LAYERS = 20;
const STROKES = 15;

/** Runs before the app does. */
export function keepEngine() {
  window.vynPhoneSetup = (phone) => {
    const module = phone.module('VynEngine');
    const { create } = module;
    module.create = () => {
      window.engine = create();
      return window.engine;
    };
  };
}

function fillLayers({ items, layers }) {
  const { engine } = window;
  while (engine.layerCount() < layers) engine.createLayer(`Layer ${engine.layerCount() + 1}`);
  const ids = JSON.parse(engine.getLayersJson(false)).map(({ id }) => id);
  const brushId = engine.getActiveBrushId();
  const brushState = { brushId, width: 3, opacity: 1, smoothness: 0, color: [0.1, 0.2, 0.5] };
  const list = Array.from({ length: items }, (_, i) => {
    const [x, y] = [(i % 100) * 30, Math.floor(i / 100) * 30];
    const points = Array.from({ length: 20 }, (_, k) => ({ x: x + k, y: y + 10 * Math.sin(k + i), p: 0.5 }));
    return { id: `s${i}`, kind: 'stroke', layerId: ids[i % layers], brushId, brushState, points };
  });
  engine.setProgressiveFill(true);
  engine.applyDocumentItems(JSON.stringify(list), JSON.stringify(Object.fromEntries(ids.map((id) => [id, id]))));
  engine.setProgressiveFill(false);
}

/** Settles once the stroke has been drawn, listed and pictured. */
async function peerDraws(shift) {
  const { engine } = window;
  const points = Array.from({ length: 60 }, (_, k) => ({ x: 300 + k + shift, y: 300 + 10 * Math.sin(k / 3), p: 0.5 }));
  engine.setRemoteApply(true);
  engine.applyCollabStroke(engine.getActiveBrushId(), '{"width":3}', JSON.stringify(points));
  engine.setRemoteApply(false);
  await new Promise((resolve) => setTimeout(resolve, 400));
}

/**
 * Milliseconds that the main thread has been at work, and a wait until it rests: all is painted, and what was changed
 * is saved.
 */
async function watchWork(page) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const busy = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration').value * 1000;
  };
  const atRest = async () => {
    let before;
    do {
      before = await busy();
      await page.waitForTimeout(3000);
    } while ((await busy()) - before > 60);
  };
  return { busy, atRest };
}

const EDITS = {
  selected: (engine, ids) => engine.selectItems(ids),
  'brought to the front': (engine) => engine.selectionReorder(0),
  faded: (engine, ids) => ids.forEach((id) => void engine.setItemOpacity(id, 0.5)),
  grouped: (engine) => engine.groupSelectedItems(),
  deleted: (engine) => engine.selectionDelete(),
};

/** Milliseconds of work until the next picture, for each edit of 5,000 of 10,000 items; the layers panel is open. */
export async function largeEditsCost(page) {
  const { busy, atRest } = await watchWork(page);
  const costs = {};
  for (const [name, edit] of Object.entries(EDITS)) {
    await atRest();
    const before = await busy();
    await page.evaluate(`(async () => {
      const items = JSON.parse(engine.getLayersJson()).flatMap(({ children }) => children.map(({ id }) => id));
      (${edit})(engine, items.filter((_, place) => place % 2));
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    })()`);
    costs[name] = (await busy()) - before;
  }
  return costs;
}

/** Milliseconds of the main thread for each stroke, beyond what the same stroke takes with the panel closed. */
export async function layersPanelCost(page) {
  const { busy, atRest } = await watchWork(page);
  /** The middle one of several: now and then a save falls among them. */
  const strokeCost = async () => {
    for (let i = 0; i < 3; i++) await page.evaluate(peerDraws, i);
    await atRest();
    const costs = [];
    for (let i = 0; i < STROKES; i++) {
      const before = await busy();
      await page.evaluate(peerDraws, i);
      costs.push((await busy()) - before);
    }
    return costs.sort((one, other) => one - other)[Math.floor(STROKES / 2)];
  };

  await page.evaluate(fillLayers, { items: ITEMS, layers: LAYERS });
  const closed = await strokeCost();
  await page.getByRole('button', { name: 'Layers', exact: true }).click();
  return (await strokeCost()) - closed;
}
