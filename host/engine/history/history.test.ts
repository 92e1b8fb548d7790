/*
 * Drives undo and redo through the engine and compares the canvas, or the events sent, with what
 * was there before. One test walks random rows of edits back and forth; the others pin down where
 * a step begins and ends. Changes of one script turn can share a step, so awaiting endOfTurn keeps
 * later changes apart. Between itemEditBegin and itemEditCommit the changes of an item stay one
 * step, however many turns pass.
 */
import { expect, test } from 'vitest';
import type { DocumentItem, VynEngine } from '#/native-package/engineTypes';
import { addStroke, createRandom, edits, endOfTurn, idsOf, listenedEngine, treeOf } from '../testKit.ts';

/**
 * What is on the canvas, with its whole tree, without the noise of turning there and back, and without the numbers that
 * keep the order.
 */
function contentOf(engine: VynEngine) {
  const items: DocumentItem[] = JSON.parse(engine.getAllStrokesPayload!());
  return JSON.parse(
    JSON.stringify({ tree: treeOf(engine), items }, (name, value) => {
      // JSON.stringify leaves out a key whose value is undefined, so the order numbers vanish at
      // every depth.
      if (name === 'order') return undefined;
      // Two decimals are compared: 1.004 and 1 count as the same.
      return typeof value === 'number' ? Math.round(value * 100) / 100 || 0 : value;
    }),
  );
}

// The seed decides the row of edits, so a row that fails can be run again by its number.
test.each([1, 2, 3, 4, 5, 6, 7, 8])('any row of edits can be taken back and made again (%i)', async (seed) => {
  const { engine } = listenedEngine();
  const random = createRandom(seed);
  const states: { name: string; content: unknown }[] = [];
  engine.createLayer('two');
  for (let i = 0; i < 6; i++) addStroke(engine, i * 20, i * 10, 3);
  engine.addSvgItem('<svg/>', 50, 50, 40, 30, 'lab://b');
  // Closes the setup as a step of its own; the undos below stop short of it.
  await endOfTurn();

  for (let i = 0; i < 60; i++) {
    const before = contentOf(engine);
    const name = random.pick(Object.keys(edits));
    const ids = idsOf(engine);
    edits[name](engine, random, ids.length ? random.pick(ids) : 0);
    await endOfTurn();
    // There is one undo below for each entry here. An edit that changes nothing on the canvas gets
    // no entry and must therefore leave no step, or all that follows would be out of line.
    if (JSON.stringify(contentOf(engine)) !== JSON.stringify(before)) states.push({ name, content: before });
  }
  const last = contentOf(engine);
  for (const { name, content } of states.toReversed()) {
    engine.undoLayerOp!();
    expect(contentOf(engine), `${name} taken back`).toEqual(content);
  }
  // The content after one edit is the content before the next. With A, B and C kept from before
  // three edits and D at the end, the redos have to show B, C and D.
  const after = [...states.slice(1).map(({ content }) => content), last];
  for (const [index, content] of after.entries()) {
    engine.redoLayerOp!();
    expect(contentOf(engine), `${states[index].name} made again`).toEqual(content);
  }
});

test('what happens to a text within one edit is one step, its coming included', async () => {
  const { engine } = listenedEngine();
  // An item that is gone has no payload to parse, so its html reads as undefined. `id` is declared
  // further down, and neither helper may run before that line.
  const html = () => JSON.parse(engine.getItemWirePayload!(id) || '{}').html;
  const type = async (...texts: string[]) => {
    engine.itemEditBegin(id);
    for (const text of texts) {
      // Each change falls into a turn of its own, so only the open edit can hold them together.
      await endOfTurn();
      engine.updateText(id, text);
    }
    engine.itemEditCommit(id);
  };
  addStroke(engine);
  await endOfTurn();
  let id = engine.addRichText('a', 0, 0, 24, 0, 0, 0, 1, '');
  // The edit begins in the same turn as the text was added, so it takes over that step and the
  // coming of the text belongs to it.
  await type('ab', 'abc');
  await endOfTurn();
  await type('abc!', 'abc!!');
  // Without an edit each is a step of its own.
  engine.updateText(id, 'x');
  engine.updateText(id, 'y');
  const seen = [0, 1, 2, 3].map(() => {
    engine.undoLayerOp!();
    return html();
  });
  // Back from 'y' the steps are: the change to 'y', the change to 'x', the whole second edit, and
  // the first edit together with the text itself.
  expect(seen).toEqual(['x', 'abc!!', 'abc', undefined]);
  engine.redoLayerOp!();
  expect(html()).toBe('abc');

  // Typed and given up again: the step before is the next to go.
  engine.undoLayerOp!();
  id = engine.addRichText('a', 0, 0, 24, 0, 0, 0, 1, '');
  engine.itemEditBegin(id);
  await endOfTurn();
  engine.updateText(id, 'ab');
  engine.removeItem(id);
  engine.itemEditCommit(id);
  // The text came and went within its edit, which leaves no step. This undo therefore reaches the
  // stroke from the beginning; otherwise one item would remain.
  engine.undoLayerOp!();
  expect(engine.itemCount!()).toBe(0);
});

test('an edit that leaves the item as it was is no step; two flips are two', async () => {
  const { engine } = listenedEngine();
  const text = engine.addRichText('a', 0, 0, 24, 0, 0, 0, 1, '');
  const stroke = addStroke(engine);
  const opacity = () => JSON.parse(engine.getItemInfo(stroke)).opacity;
  await endOfTurn();
  engine.setItemOpacity(stroke, 0.5);
  await endOfTurn();
  const edit = async (id: number, ...changes: (() => void)[]) => {
    engine.itemEditBegin(id);
    for (const change of changes) {
      change();
      await endOfTurn();
    }
    engine.itemEditCommit(id);
  };
  const typed = (html: string) => () => engine.updateText(text, html);
  await edit(text, typed('ab'), typed('a'));
  const faded = (value: number) => () => engine.setItemOpacity(stroke, value);
  const moved = (x: number) => () => engine.setItemPosition(stroke, x, 0);
  // Opacity ends at 0.5 and the position at 0, just where they began. Neither this edit nor the
  // typing before it stays in the history, so the next undo reaches the earlier change from 1 to
  // 0.5.
  await edit(stroke, faded(0.3), moved(40), faded(0.5), moved(0));
  engine.undoLayerOp!();
  expect(opacity()).toBe(1);
  engine.redoLayerOp!();

  // Two flips also leave the stroke as it was, but no edit is open around them, so both count. It
  // takes a third undo to get back to the opacity.
  for (let i = 0; i < 2; i++) {
    engine.flipItem(stroke, 0, 50, 50);
    await endOfTurn();
  }
  for (let i = 0; i < 2; i++) engine.undoLayerOp!();
  expect(opacity()).toBe(0.5);
  engine.undoLayerOp!();
  expect(opacity()).toBe(1);
});

test('an item edit is one step, whatever happens beside it', async () => {
  const { engine, take } = listenedEngine();
  const [dial, other] = [addStroke(engine), addStroke(engine, 50)];
  const opacity = (id: number) => JSON.parse(engine.getItemInfo(id)).opacity;
  await endOfTurn();
  // Empties the list of events, so that what is taken later is only what came since.
  take();
  engine.itemEditBegin(dial);
  for (const value of [0.9, 0.7, 0.5]) {
    engine.setItemOpacity(dial, value);
    engine.setItemPosition(dial, value * 100, 0);
    await endOfTurn();
  }
  // The other stroke is not part of the open edit, so its change becomes a step of its own.
  engine.setItemOpacity(other, 0.2);
  await endOfTurn();
  // The position was set three times, yet the event is held back until the commit, which sends it
  // once.
  expect(take().filter(({ name }) => name === 'itemsTransformed')).toEqual([]);
  engine.itemEditCommit(dial);
  expect(take().map(({ name }) => name)).toEqual(['itemsTransformed']);
  // The first undo brings back the other stroke, the second all three rounds of the edited one.
  engine.undoLayerOp!();
  engine.undoLayerOp!();
  expect([opacity(dial), opacity(other), JSON.parse(engine.getItemWirePayload!(dial)).points[0].x]).toEqual([1, 1, 0]);
});

test('what a peer has removed since is skipped, and the step is used up', async () => {
  const { engine, take } = listenedEngine();
  const [gone, left] = [addStroke(engine), addStroke(engine)];
  await endOfTurn();
  engine.setItemOpacity(gone, 0.5);
  // Both changes fall into one turn and so into one step, of which only this half can be taken
  // back later.
  engine.setItemOpacity(left, 0.5);
  await endOfTurn();
  engine.setRemoteApply!(true);
  engine.removeItem(gone);
  engine.setRemoteApply!(false);
  take();
  engine.undoLayerOp!();
  expect(take().map(({ name, text }) => name + text)).toEqual([
    'undoSkipped{"redo":false}',
    `itemPropertyChanged{"itemId":${left},"property":"opacity","value":1}`,
    'undoStateChanged{}',
  ]);
  // The step before was only half taken back but does not come up again. This undo reaches the
  // addition of both strokes and removes the one that is left.
  engine.undoLayerOp!();
  expect(engine.itemCount!()).toBe(0);
  take();
  // With no step left, undo sends no event at all.
  engine.undoLayerOp!();
  expect(take()).toEqual([]);
});
