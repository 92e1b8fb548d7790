/*
 * Drives one engine through 400 random edits, some of them applied as remote ones, and compares
 * three views of the layer list after each turn: the text last told by event, the text given on
 * request, and a listing written anew from the nodes. An edit that forgets to mark a changed item
 * therefore fails at its own step, whose number and name stand in the message. At the end, the
 * order and the flags are checked against the engine's other calls.
 */
import { expect, test } from 'vitest';
import type { ItemInfo, LayerItem, LayerRecord } from '#/native-package/engineTypes';
import type { Node } from '../model.ts';
import { addStroke, behindTheHands, createRandom, edits, endOfTurn, idsOf, listenedEngine } from '../testKit.ts';
import { listedItems } from './listedItems.ts';

/**
 * Listed texts are remembered by sibling array, so a new array at every depth makes each item be
 * written again.
 */
const copyOf = (node: Node): Node =>
  node.kind === 'group' ? { ...node, children: node.children.map(copyOf) } : { ...node };

test('the list tells every item as it is, whatever oneself and others have done to it', async () => {
  const { engine, take } = listenedEngine();
  const { content } = behindTheHands(engine);
  engine.setLayerTreeDetail!(true);
  const random = createRandom(5);
  const changes: typeof edits = {
    ...edits,
    give: (_, __, id) => engine.setItemOwner!(id, random.pick(['', 'ada', 'ben'])),
    lock: (_, __, id) => engine.setItemLocked(id, random.below(2) as 0 | 1),
    undo: () => engine.undoLayerOp!(),
    redo: () => engine.redoLayerOp!(),
    open: () => engine.applyDocumentItems!('[{"kind":"text","html":"a"}]', '{}'),
    /** Until no number fits between two neighbours any more. */
    squeeze(_, __, id) {
      const { layer } = content.get(id)!;
      const other = layer.children.at(-1)!.id;
      for (let i = 0; i < 60; i++) engine.moveItemToParent(i % 2 ? id : other, layer.id, 0, 1);
    },
  };
  let heard = '';
  for (let step = 0; step < 400; step++) {
    if (step % 20 === 0) engine.createLayer(`Layer ${step}`);
    // More than are written as one text.
    while (engine.itemCount!() < 250) addStroke(engine);
    const name = random.pick(Object.keys(changes));
    engine.setRemoteApply!(random.below(3) === 0);
    changes[name](engine, random, random.pick(idsOf(engine)));
    engine.setRemoteApply!(false);
    await endOfTurn();
    // A turn after which the list reads the same tells nothing, so the text heard before must
    // still hold.
    heard = take().findLast(({ name }) => name === 'layersChanged')?.text ?? heard;
    expect(heard, `told after ${step} ${name}`).toBe(engine.getLayersJson());
    const layers: LayerRecord[] = JSON.parse(heard);
    const afresh = content.layers.map(({ children }) => JSON.parse(`[${listedItems(children.map(copyOf))}]`));
    expect(
      layers.map(({ children }) => children),
      `${step} ${name}`,
    ).toEqual(afresh);
  }

  // A group follows its members here, the order in which `idsOf` is expected to give them.
  const membersFirst = (items: readonly LayerItem[]): LayerItem[] =>
    items.flatMap((item) => [...membersFirst(item.children ?? []), item]);
  const listed = (JSON.parse(engine.getLayersJson()) as LayerRecord[]).flatMap(({ children }) =>
    membersFirst(children),
  );
  expect(listed.map(({ id }) => id)).toEqual(idsOf(engine));
  for (const { id, visible, locked, opacity } of listed) {
    const info: ItemInfo = JSON.parse(engine.getItemInfo(id));
    // The list holds booleans where the item info holds numbers, hence the plus signs.
    expect([+visible, +locked, opacity]).toEqual([info.visible, info.locked, info.opacity]);
  }
});
