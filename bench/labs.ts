/** Apparatus on the measured canvas: every piece of the catalogue placed, and changed as by its first slider. */

import { LABS_CATALOG } from '#/lib/labs/catalog';
import { labApply } from '#/lib/labs/edits';
import { installLabsHooks } from '#/lib/labs/hooks';
import { placeApparatus } from '#/lib/labs/placement';
import { labItem } from '#/lib/labs/registry';
import { attachVynStoreKv, installEngineEventMux, type VynEngine } from '#/native-package';

const timed = async (work: () => Promise<unknown>) => {
  const start = performance.now();
  await work();
  return performance.now() - start;
};
/**
 * Sorts the given array in place and takes the upper middle when the length is even: [4, 1, 3, 2]
 * gives 3. An empty array gives undefined.
 */
const middleOf = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)];

function connect(engine: VynEngine) {
  installEngineEventMux(engine);
  attachVynStoreKv(engine);
  installLabsHooks({ current: engine });
}

/** Milliseconds of the middle piece. */
export async function measurePieces(engine: VynEngine) {
  connect(engine);
  // One untimed piece goes first, so that work done only for the first placement stays out of the
  // times.
  await placeApparatus(engine, 'beaker');
  const placing: number[] = [];
  const sliding: number[] = [];
  for (const { type } of LABS_CATALOG.items) {
    // Declared outside the timed work, since timed hands back only milliseconds and the id is
    // needed afterwards.
    let id = 0;
    placing.push(
      await timed(async () => {
        id = await placeApparatus(engine, type);
      }),
    );
    const slider = labItem(id)!.props.appearanceSpecs.find((spec) => spec.spec === 'slider');
    // A piece without a slider adds a placing time but no sliding time, so the two lists can
    // differ in length.
    if (slider?.spec !== 'slider') continue;
    const { key, min, max } = slider;
    // A share of the slider's range: from 10 to 20, 0.3 gives 13 and 0.7 gives 17.
    const step = (share: number) => labApply(engine, id, { appearance: { [key]: min + (max - min) * share } });
    await step(0.3);
    sliding.push(await timed(() => step(0.7)));
    engine.removeItem(id);
  }
  return { placing: middleOf(placing), sliding: middleOf(sliding) };
}

/** So many pieces over the whole view. */
export async function fillWithPieces(engine: VynEngine, count: number, width: number, height: number) {
  connect(engine);
  for (let i = 0; i < count; i++) {
    const { type } = LABS_CATALOG.items[i % LABS_CATALOG.items.length];
    // Twenty columns and count / 20 rows: of 200 pieces, number 45 lands in column 5 of row 2, at
    // a quarter of the width and a fifth of the height.
    const at = { x: ((i % 20) / 20) * width, y: (Math.floor(i / 20) / (count / 20)) * height };
    await placeApparatus(engine, type, at, { unit: 0.3 });
  }
  engine.selectionClear();
}
