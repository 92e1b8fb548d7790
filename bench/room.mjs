/** How soon people in a room see what the others draw, and a newcomer the whole drawing. */
import { startServer } from '../tools/startServer.mjs';
import { signIn, takesInk } from './app.mjs';
import { keepEngine } from './layersPanel.mjs';

const SIZE = { width: 1100, height: 760 };
const STROKES = 10_000;
const MOVES = 300;

/** Runs in the page. */
function fill(count) {
  const { engine } = window;
  const brushId = engine.getActiveBrushId();
  const list = Array.from({ length: count }, (_, i) => {
    // A hundred strokes to a row, 10 apart, with rows 5 apart: stroke 250 starts at x 540 and
    // swings around y 90.
    const [left, top] = [40 + (i % 100) * 10, 80 + Math.floor(i / 100) * 5];
    const points = Array.from({ length: 40 }, (_, k) => ({
      x: left + k / 4,
      y: top + 3 * Math.sin(k / 3 + i),
      p: 0.5,
    }));
    const brushState = { brushId, width: 1, opacity: 1, smoothness: 0, color: [0.1, 0.2, 0.5] };
    return { id: `bench-${i}`, kind: 'stroke', brushId, brushState, points };
  });
  engine.applyDocumentItems(JSON.stringify(list), '{}');
}

/** Runs in the page: notes when each point of a peer's line has been drawn. */
function watchPeer() {
  window.seen = [];
  const { engine } = window;
  // The engine's own method is kept and called first, without its object, so it must not depend on
  // "this". The time is taken only after the following frame, when the points can have been
  // painted.
  const add = engine.peerStrokeAddPoints;
  engine.peerStrokeAddPoints = (wire, points) => {
    add(wire, points);
    requestAnimationFrame(() =>
      setTimeout(() => {
        // Time origin plus time since then gives a clock that two pages share; performance.now()
        // alone starts at a different moment in each.
        const at = performance.timeOrigin + performance.now();
        for (const { x } of JSON.parse(points)) window.seen.push([Math.round(x), at]);
      }),
    );
  };
}

/** Runs in the page: notes when the pen was where. */
function watchPen() {
  window.moved = [];
  addEventListener(
    'pointermove',
    ({ clientX }) => window.moved.push([Math.round(clientX), performance.timeOrigin + performance.now()]),
    true,
  );
}

/**
 * A context of their own gives each person separate storage, so two can be signed in within one
 * browser. The init script has to be added before signing in loads the app, or window.engine would
 * not be set.
 */
async function openPerson(browser, address, name) {
  const context = await browser.newContext({ viewport: SIZE, reducedMotion: 'reduce' });
  const page = await context.newPage();
  await page.addInitScript(keepEngine);
  await signIn(page, address, name);
  await page.evaluate(takesInk);
  return page;
}

/** The puck's tool leads to the room's panel; here its slot is written at once. */
const openRoomPanel = (page) => page.evaluate(() => window.vynPhone.slot('ui:roomOpen', 1));
const button = (page, name) => page.getByRole('button', { name, exact: true });

export async function measureRoom(browser) {
  const { address, stop } = await startServer();
  try {
    const host = await openPerson(browser, address, 'Ada');
    await host.evaluate(fill, STROKES);
    await openRoomPanel(host);
    await button(host, 'Start session').click();
    const name = host.getByPlaceholder('Drawing name');
    const code = host.getByText(/^[A-Z2-9]{6}$/);
    // Going live either asks for a name first or shows the invite code straight away, so the wait
    // ends with whichever appears.
    await name.or(code).first().waitFor();
    if (await name.isVisible()) {
      await name.fill('Crowd');
      await button(host, 'Save and go live').click();
    }
    const invite = await code.textContent();
    const guest = await openPerson(browser, address, 'Ben');
    await openRoomPanel(guest);
    await guest.getByPlaceholder('Invite code').fill(invite);
    // Not awaited here: the promise waits in the page for the click on Join that comes below, and
    // awaiting it now would block that click.
    const joined = guest.evaluate(async (count) => {
      const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      await new Promise((done) => addEventListener('click', done, { capture: true, once: true }));
      const start = performance.now();
      let first = 0;
      while (window.engine.itemCount() < count) {
        await frame();
        // Checked after a frame, so first is the time by which some items could be seen. If all
        // come together, first is still set before the loop ends.
        if (!first && window.engine.itemCount() > 0) first = performance.now() - start;
      }
      await frame();
      return { first, all: performance.now() - start };
    }, STROKES);
    await button(guest, 'Join').click();
    const join = await joined;

    await guest.waitForTimeout(1500);
    await guest.evaluate(watchPeer);
    await host.evaluate(watchPen);
    await host.mouse.move(100, 650);
    await host.mouse.down();
    for (let i = 1; i <= MOVES; i++) {
      // x grows by 3 with each move, from 103 to 1000, so it stays within the view and no two
      // moves share a value. That lets x alone match a point on the guest's screen to the pen's
      // time.
      await host.mouse.move(100 + i * 3, 650 + 30 * Math.sin(i / 9));
      await host.waitForTimeout(8);
    }
    await host.mouse.up();
    await guest.waitForTimeout(500);
    const moved = new Map(await host.evaluate(() => window.moved));
    // Points whose rounded x was never noted for the pen, such as ones in between, are dropped.
    // With no match at all, half and longest are undefined.
    const delays = (await guest.evaluate(() => window.seen))
      .flatMap(([x, at]) => (moved.has(x) ? at - moved.get(x) : []))
      .sort((a, b) => a - b);
    return { join, half: delays[Math.floor(delays.length / 2)], longest: delays.at(-1), points: delays.length };
  } finally {
    await stop();
  }
}
