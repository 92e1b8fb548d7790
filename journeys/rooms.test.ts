/*
 * Puts two browser contexts into one drawing session and checks that both end up with the same
 * canvas. The host starts the session first, since the guest joins with the code read from the
 * host's page. One test compares pictures and has the guest leave again; the other compares items
 * after a cut connection and a server restart.
 */
import { isDeepStrictEqual } from 'node:util';
import type { BrowserContext } from 'playwright';
import { expect } from 'vitest';
import { button, difference, draw, itemsOf, pickTool, pictureOf, showEngines, signIn, test, visitor } from './visit.ts';

/**
 * Four V-shaped strokes, 120 apart and 40 deep, so none touches another: the first spans y 260 to
 * 300, the next begins at 380.
 */
const LINES = [260, 380, 500, 620].map(
  (y) =>
    [
      [60, y],
      [200, y + 40],
      [330, y],
    ] as const,
);

test('two people draw on one canvas, and who leaves has the own drawing back', async ({ page, browser }) => {
  await signIn(page, 'Ada');
  await draw(page, LINES[0]!);
  await pickTool(page, 'collab');
  await button(page, 'Start session').click();
  const code = await page.getByText(/^[A-Z2-9]{6}$/).textContent();

  const other = await browser.newContext(visitor());
  const guest = await other.newPage();
  await signIn(guest, 'Ben');
  await draw(guest, LINES[3]!);
  // Taken before joining, as the guest's canvas shows the shared drawing from then on.
  const own = await pictureOf(guest);
  await pickTool(guest, 'collab');
  await guest.getByPlaceholder('Invite code').fill(code!);
  await button(guest, 'Join').click();
  await button(guest, 'Leave session').waitFor();
  await page.getByText('Ben', { exact: true }).waitFor();

  await button(page, 'Close panel').filter({ visible: true }).click();
  await draw(page, LINES[1]!);
  await draw(guest, LINES[2]!);
  // The first line came with the drawing, the others while it was open.
  await expect.poll(async () => difference(page, await pictureOf(page), await pictureOf(guest))).toBeLessThan(0.02);

  await button(guest, 'Leave session').click();
  await button(guest, 'Leave session').waitFor({ state: 'detached' });
  await expect.poll(() => page.getByText('1 in room').first().isVisible()).toBe(true);
  await expect.poll(async () => difference(page, own, await pictureOf(guest))).toBeLessThan(0.02);
  await other.close();
});

test('what two people draw is the same for both, though a connection drops and the server starts again', async ({
  browser,
  server,
}) => {
  const contexts = await Promise.all([0, 1].map(() => browser.newContext(visitor(server.address))));
  const [mine, other] = contexts as [BrowserContext, BrowserContext];
  // Does nothing until a socket is routed; a later connection replaces it, so it closes the newest
  // one.
  let hangUp = () => {};
  // Set up before the pages open, because sockets made earlier would not be routed.
  await other.routeWebSocket(/\/hubs\//, (socket) => {
    const far = socket.connectToServer();
    hangUp = () => {
      socket.close();
      far.close();
    };
  });
  await Promise.all(contexts.map(showEngines));
  const [host, guest] = [await mine.newPage(), await other.newPage()];
  /** Item by item. */
  const showBoth = (count: number) =>
    expect
      .poll(async () => {
        // The count is checked too, since two lists lacking the same line would also be equal.
        const [hers, his] = [await itemsOf(host), await itemsOf(guest)];
        return [hers.length, isDeepStrictEqual(hers, his)];
      })
      .toEqual([count, true]);

  await signIn(host, 'Ada');
  await draw(host, LINES[0]!);
  await pickTool(host, 'collab');
  await button(host, 'Start session').click();
  const code = await host.getByText(/^[A-Z2-9]{6}$/).textContent();
  await button(host, 'Close panel').filter({ visible: true }).click();
  await signIn(guest, 'Ben');
  const join = async () => {
    await pickTool(guest, 'collab');
    await guest.getByPlaceholder('Invite code').fill(code!);
    await button(guest, 'Join').click();
    await button(guest, 'Leave session').waitFor();
    // Its panel slides away over the canvas.
    await button(guest, 'Close panel').filter({ visible: true }).waitFor({ state: 'detached' });
  };
  await join();

  // Offline comes before the hang-up, and both draw before the guest is back, so these two lines
  // are made apart. With the host's first line that makes 3.
  await other.setOffline(true);
  hangUp();
  await draw(guest, LINES[1]!);
  await draw(host, LINES[2]!);
  await other.setOffline(false);
  await showBoth(3);

  await server.restart();
  for (const page of [host, guest]) await page.getByText('Room ended').waitFor();
  await draw(host, LINES[3]!);
  await pickTool(host, 'collab');
  await button(host, 'Start session').click();
  // The new session has to show the old code, as `join` types that one again.
  await host.getByText(code!, { exact: true }).waitFor();
  await join();
  await showBoth(4);
  await Promise.all(contexts.map((context) => context.close()));
}, 480_000);
