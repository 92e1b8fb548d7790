import { expect, test } from 'vitest';
import type { ItemInfo, LayerItem, LayerRecord } from '#/native-package/engineTypes';
import { addStroke, createRandom, edits, idsOf, listenedEngine } from '../testKit.ts';

test('the list tells every item as it is, whatever has been done to it', () => {
  const { engine } = listenedEngine();
  engine.setLayerTreeDetail!(true);
  const random = createRandom(5);
  const membersFirst = (items: readonly LayerItem[]): LayerItem[] =>
    items.flatMap((item) => [...membersFirst(item.children ?? []), item]);
  for (let step = 0; step < 300; step++) {
    if (step % 20 === 0) engine.createLayer(`Layer ${step}`);
    if (idsOf(engine).length < 5) addStroke(engine);
    const name = random.pick(Object.keys(edits));
    edits[name](engine, random, random.pick(idsOf(engine)));
    const listed = (JSON.parse(engine.getLayersJson()) as LayerRecord[]).flatMap(({ children }) =>
      membersFirst(children),
    );
    expect(
      listed.map(({ id }) => id),
      `${step} ${name}`,
    ).toEqual(idsOf(engine));
    for (const { id, visible, locked, opacity } of listed) {
      const info: ItemInfo = JSON.parse(engine.getItemInfo(id));
      expect([+visible, +locked, opacity], `${step} ${name}`).toEqual([info.visible, info.locked, info.opacity]);
    }
  }
});
