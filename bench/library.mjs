/** Measures how a library of many drawings weighs on the built app. */
import { startServer } from '../tools/startServer.mjs';
import { signIn, takesInk } from './app.mjs';

const STROKES = 500;
const POINTS = 60;

/** A document file as another device would have written it. */
function drawingFile() {
  // Strokes lie in rows of 24, 40 apart across and 30 apart down: stroke 25 starts at x 70 and
  // swings around y 90.
  const items = Array.from({ length: STROKES }, (_, i) => ({
    lid: i + 1,
    id: `s${i}`,
    kind: 'stroke',
    brushId: 'pen',
    brushState: { brushId: 'pen', width: 3, opacity: 1, smoothness: 0.25, color: [0.1, 0.2, 0.5] },
    points: Array.from({ length: POINTS }, (_, k) => ({
      x: 30 + 40 * (i % 24) + k / 2,
      y: 60 + 30 * Math.floor(i / 24) + 10 * Math.sin(k / 4 + i),
      p: 0.5,
    })),
  }));
  const document = { version: 2, viewport: null, layers: [], activeLayerId: 0, workspace: {} };
  // The items are encoded twice: as a JSON string of their own, which then sits as one text value
  // inside the JSON body.
  const body = {
    format: 'vyn',
    version: 1,
    meta: { name: 'Model', tags: [], itemCount: STROKES },
    document: { ...document, itemsPayloadJson: JSON.stringify(items) },
    assets: { images: {}, kv: {} },
  };
  const header = [...Buffer.from('VYNDRAW1'), 1, 0, 0, 0, 1, 0, 0, 0];
  // The body follows the 16 header bytes directly, as UTF-8. The result is a plain array of
  // numbers because it is passed into the page as an argument, and only there becomes a
  // Uint8Array.
  return [...header, ...Buffer.from(JSON.stringify(body))];
}

/** Runs in the page: the one drawing that the app has stored, as often as wanted, with its picture. */
async function multiply(count) {
  // Helpers are nested because only the text of multiply reaches the page. The database is opened
  // without a version, which takes the existing one as it is; its object store bears the same name
  // as the part after "vyn-".
  const open = (name) =>
    new Promise((resolve, reject) => {
      const request = indexedDB.open(`vyn-${name}`);
      request.onsuccess = () => resolve(request.result);
      request.onerror = reject;
    });
  // Keys and values are asked for in one transaction and both come in key order, so equal
  // positions belong together.
  const all = async (name) => {
    const rows = (await open(name)).transaction(name).objectStore(name);
    const answer = (request) => new Promise((resolve) => (request.onsuccess = () => resolve(request.result)));
    const [keys, values] = await Promise.all([answer(rows.getAllKeys()), answer(rows.getAll())]);
    return keys.map((key, at) => [key, values[at]]);
  };
  // Waits for the whole transaction to complete, not just for the single requests, so the rows are
  // committed when it resolves. Keys are given explicitly, and an existing row under the same key
  // is replaced.
  const put = async (name, entries) => {
    const transaction = (await open(name)).transaction(name, 'readwrite');
    for (const [key, value] of entries) transaction.objectStore(name).put(value, key);
    await new Promise((resolve, reject) => {
      transaction.oncomplete = resolve;
      transaction.onabort = reject;
    });
  };
  const rows = await all('engine');
  const store = JSON.parse(rows.find(([key]) => key === 'text:store:drawings')[1]);
  const model = store.list.find(({ id }) => id === store.activeId);
  // Everything stored under a key that names the drawing; each copy gets these rows again, with
  // its own id put in the key.
  const parts = rows.filter(([key]) => key.includes(`drawing:${model.id}`));
  const picture = (await all('files')).find(([key]) => key === model.thumbnailUri);
  store.list = [model];
  // Starts at 1 because the model itself counts: a count of 10 gives the model and copy1 to copy9.
  for (let at = 1; at < count; at++) {
    const id = `copy${at}`;
    const thumbnailUri = model.thumbnailUri.replace(model.id, id);
    // Each copy is an hour older than the one before, so no two share a time: "Drawing 3" is three
    // hours older than the model.
    const updatedAt = model.updatedAt - at * 3_600_000;
    store.list.push({ ...model, id, name: `Drawing ${at}`, thumbnailUri, updatedAt });
    await put(
      'engine',
      parts.map(([key, value]) => [key.replace(model.id, id), value]),
    );
    await put('files', [[thumbnailUri, picture[1]]]);
  }
  // The list goes in last, once the rows and pictures that its entries point to are stored.
  await put('engine', [['text:store:drawings', JSON.stringify(store)]]);
}

/**
 * The timeout is set within the frame's callback, so it runs after that frame has had its turn to
 * paint.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** Milliseconds from a press until something else shows. */
async function timed(page, target, seen) {
  // The condition comes as text and is evaluated once a frame, so the time found is that of the
  // first frame in which it holds.
  await page.evaluate((isSeen) => {
    const look = () => {
      // biome-ignore lint/security/noGlobalEval: the benchmark's own text
      if (eval(isSeen)) window.seenAt = performance.now();
      else requestAnimationFrame(look);
    };
    // Clears the time of an earlier call on the same page; otherwise the wait below would end at
    // once.
    window.seenAt = 0;
    // Listening in the capture phase on the window takes the time before handlers further down do
    // their work.
    addEventListener('click', () => (window.pressedAt = performance.now()), { once: true, capture: true });
    requestAnimationFrame(look);
  }, seen);
  await target.click();
  await page.waitForFunction(() => window.seenAt > 0);
  return page.evaluate(() => window.seenAt - window.pressedAt);
}

const button = (page, name) => page.getByRole('button', { name, exact: true });

/**
 * Gives one row for each count, each measured in a fresh browser. A count has to be at least 4,
 * since "Drawing 3" is opened at the end and exists only from then on.
 */
export async function measureLibrary(launch, size, memory, counts) {
  const { address, stop } = await startServer();
  const rows = [];
  try {
    for (const count of counts) {
      const browser = await launch();
      const page = await browser.newPage({ viewport: size, reducedMotion: 'reduce' });
      await signIn(page, address);
      await page.evaluate(
        (bytes) => window.vynPhone.openLink('content://model.vyn', new Uint8Array(bytes)),
        drawingFile(),
      );
      await button(page, 'Model').click();
      await button(page, 'Close').waitFor({ state: 'detached' });
      await page.mouse.move(500, 600);
      await page.mouse.down();
      await page.mouse.move(560, 640, { steps: 5 });
      await page.mouse.up();
      // Saved with its picture, in the form that the engine gives it.
      await button(page, 'Menu').click();
      await button(page, 'Open').click();
      await page.waitForTimeout(4000);
      await page.goto('about:blank');
      // The icon's address has the app's origin, and so its IndexedDB, but does not run the app,
      // which could otherwise write to the store while it is being rewritten.
      await page.goto(`${address}/favicon.ico`);
      await page.evaluate(multiply, count);

      const starts = [];
      for (let i = 0; i < 5; i++) {
        await page.goto(address);
        starts.push(await page.evaluate(takesInk));
      }
      await page.getByTestId('puck-center').waitFor();
      await page.waitForTimeout(1500);
      const session = await page.context().newCDPSession(page);
      const used = await memory({ browser, session });
      await button(page, 'Menu').click();
      const library = await timed(
        page,
        button(page, 'Open'),
        `document.querySelector('[aria-label="Drawing 1"]') !== null`,
      );
      await page.waitForTimeout(1500);
      const drawing = await timed(
        page,
        button(page, 'Drawing 3'),
        `document.querySelector('[aria-label="Drawing 3"]') === null`,
      );
      await page.evaluate(nextFrame);
      await browser.close();
      // Index 2 of the five sorted starts is their median.
      rows.push({ count, start: starts.sort((a, b) => a - b)[2], library, drawing, used });
    }
  } finally {
    await stop();
  }
  return rows;
}
