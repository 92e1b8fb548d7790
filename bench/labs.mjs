/** What apparatus costs: to place it, to change it under a finger, and to pan over it. */

const PIECES = 200;

/**
 * Resolves to table rows of three cells: label, cost, comparison. The caller supplies panCost, so
 * these frames are measured in the same way as its own.
 */
export async function measureLabs(openPage, size, panCost) {
  const start = async () => {
    const page = await openPage(size);
    await page.page.evaluate(() => window.startEngine());
    return page;
  };
  const single = await start();
  const { placing, sliding } = await single.page.evaluate(async () =>
    (await import('/bench/labs.ts')).measurePieces(window.engine),
  );
  await single.browser.close();

  // Each fill gets a page and browser of its own, so the strokes are never panned over together
  // with the pieces. The fill function runs inside the page and sees nothing of this module; that
  // is why PIECES travels in as count.
  const pan = async (fill) => {
    const page = await start();
    await page.page.evaluate(fill, { count: PIECES, ...size });
    await page.page.waitForTimeout(1000);
    const cost = await panCost(page);
    await page.browser.close();
    return cost;
  };
  const pieces = await pan(async ({ count, width, height }) =>
    (await import('/bench/labs.ts')).fillWithPieces(window.engine, count, width, height),
  );
  const strokes = await pan(({ count }) => window.storeDrawing(count));
  const ms = (cost) => `${cost.toFixed(2)} ms`;
  return [
    ['placing a piece of apparatus', ms(placing), ''],
    ['one step of its slider', ms(sliding), ''],
    [`panning over ${PIECES} pieces, each frame`, ms(pieces), `${ms(strokes)} over ${PIECES} strokes`],
  ];
}
