/** Takes the README's pictures from the running app: `node tools/buildPictures.mjs`. */
import { chromium } from 'playwright';
import { findChromium } from './chromium.mjs';
import { build, root } from './prepare.mjs';
import { startServer } from './startServer.mjs';

// Runs to its end before the next line and throws when a step fails, so a failed build starts
// neither server nor browser.
build();
const { address, stop } = await startServer();
const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] });

/** A guest's canvas in a window of that size. */
async function openCanvas(width, height, colorScheme) {
  // Every call gets a context of its own, so cookies and storage of one window never reach the
  // other. At a scale factor of 2, 1280 × 800 gives a picture of 2560 × 1600 pixels.
  const context = await browser.newContext({
    baseURL: address,
    viewport: { width, height },
    deviceScaleFactor: 2,
    reducedMotion: 'reduce',
    colorScheme,
  });
  const page = await context.newPage();
  await page.goto('/');
  const rail = page.getByTestId('login:guest-rail').filter({ visible: true });
  const slide = await rail.boundingBox();
  const [from, to] = [20, slide.width - 5].map((x) => ({ x, y: 16 }));
  await rail.dragTo(rail, { sourcePosition: from, targetPosition: to, steps: 8 });
  await page.getByTestId('puck-center').waitFor();
  // Also passes at once when the text is not there, hence the wait for the puck before it.
  await page.getByText('Recovering canvas…').waitFor({ state: 'detached' });
  return page;
}

const atRest = (page) => page.waitForTimeout(900);

async function draw(page, points) {
  await page.mouse.move(...points[0]);
  await page.mouse.down();
  // The first point is already under the pressed button; each further one is approached in three
  // moves, so a line of 280 pixels reaches the page as hops of about 93.
  for (const point of points.slice(1)) await page.mouse.move(...point, { steps: 3 });
  await page.mouse.up();
}

/**
 * Dividing by 59 makes the 60 points include both ends; `height` gets the share of the way, 0 to
 * 1, and returns y.
 */
const curve = (from, to, height) =>
  Array.from({ length: 60 }, (_, i) => [from + ((to - from) * i) / 59, height(i / 59)]);

async function pressTool(page, tool) {
  const middleOf = async (id) => {
    const { x, y, width, height } = await page.getByTestId(id).boundingBox();
    return [x + width / 2, y + height / 2];
  };
  await page.mouse.click(...(await middleOf('puck-mode:tools')));
  await atRest(page);
  await page.mouse.click(...(await middleOf(`puck-tool:${tool}`)));
}

async function write(page, at, words) {
  await page.mouse.click(...at);
  // Keys go to whatever has the focus, so typing waits until the editor in the frame has it.
  await page.frameLocator('iframe').locator('[contenteditable]:focus').waitFor();
  await page.keyboard.type(words);
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await atRest(page);
}

async function place(page, name) {
  await page.evaluate(() => {
    // All three slots are cleared first, so the two set afterwards change from 0 to 1 whatever
    // they held; `ui:labPropsOpen` stays at 0.
    for (const slot of ['ui:labPropsOpen', 'ui:labsOpen', 'ui:anyPanel']) window.vynPhone.slot(slot, 0);
    for (const slot of ['ui:labsOpen', 'ui:anyPanel']) window.vynPhone.slot(slot, 1);
  });
  await page.getByRole('button', { name: `Add ${name}`, exact: true }).click();
  await atRest(page);
}

const wide = await openCanvas(1280, 800, 'light');
await place(wide, 'Tripod');
await wide.getByRole('button', { name: 'Add wire gauze', exact: true }).click();
await atRest(wide);
await wide.mouse.click(579, 480);
await atRest(wide);
await wide.getByRole('button', { name: 'Lab properties', exact: true }).click();
await wide.getByRole('button', { name: 'Add bunsen burner', exact: true }).click();
await atRest(wide);
await place(wide, 'Conical flask');
await draw(wide, [
  [640, 440],
  [640, 350],
  [640, 264],
]);
await wide.getByRole('button', { name: 'Clear selection', exact: true }).click();
await pressTool(wide, 'text');
await write(wide, [330, 570], 'Heat the water to $100\\,^\\circ\\mathrm{C}$');
await wide.getByRole('button', { name: 'Layers', exact: true }).click();
await atRest(wide);
await wide.screenshot({ path: `${root}docs/wide.png` });

const phone = await openCanvas(412, 915, 'light');
await draw(phone, [
  [60, 190],
  [60, 470],
]);
await draw(phone, [
  [40, 330],
  [370, 330],
]);
// y grows downwards, so the minus puts the crest first: 230 at a quarter of the way, 430 at three
// quarters.
await draw(
  phone,
  curve(60, 360, (t) => 330 - 100 * Math.sin(t * 2 * Math.PI)),
);
await phone.getByTestId('puck-center').click();
await atRest(phone);
await phone.screenshot({ path: `${root}docs/phone.png` });

// The browser goes first, so that no open page still calls a server that has stopped.
await browser.close();
await stop();
