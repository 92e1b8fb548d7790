/*
 * Starts a page that writes round after round, removes it at a random moment and reads what it
 * left on disk. One round number goes into both texts and all pieces, so a half-written round
 * shows up as a mismatch. The database stays between kills, and each new page continues from the
 * round it finds there.
 */
import { expect, test } from 'vitest';
import { keepInMemoryOnly, openDisk } from '../../durable.ts';
import { PIECES, textOf } from './killedWriter.ts';
import type { Row } from './rows.ts';
import { drawingIn } from './savedDrawings.ts';

const KILLS = 15;

test('whoever is killed while writing leaves every text and drawing whole', async () => {
  const source = new URL('./killedWriter.ts', import.meta.url).href;
  let reached = 0;
  for (let kill = 0; kill < KILLS; kill++) {
    const page = document.createElement('iframe');
    page.name = 'killed writer';
    page.srcdoc = `<script type="module" src="${source}"></script>`;
    const writing = new Promise<void>((done) => {
      window.addEventListener('message', ({ data }) => data === 'writing' && done());
    });
    document.body.append(page);
    await writing;
    await new Promise((done) => setTimeout(done, Math.random() * 150));
    page.remove();

    keepInMemoryOnly(false);
    const rows = await openDisk<Row>('engine').read([], ['']);
    keepInMemoryOnly();
    // The kill may come before the first round is durable.
    if (rows.size === 0) continue;
    const saved = drawingIn(rows, 'drawing')!;
    const round = Number(saved.head);
    expect(rows.get('text:first')).toBe(textOf(round));
    expect(rows.get('text:last')).toBe(textOf(round));
    const starts = [...saved.read().values()].map(({ start }) => start);
    expect(starts).toHaveLength(PIECES);
    expect(new Set(starts)).toEqual(new Set([textOf(round).slice(0, 500)]));
    // A later kill must not bring back an older round than one already seen on disk.
    expect(round).toBeGreaterThanOrEqual(reached);
    reached = round;
  }
  expect(reached).toBeGreaterThan(0);
  indexedDB.deleteDatabase('vyn-engine');
});
