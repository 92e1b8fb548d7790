/*
 * Drives the stroke edits through the assembled engine modules and compares the events told and
 * the points left behind. Each test gets its own engine from one helper, which logs events as
 * short lines and reads the x values back from the first layer. Undo and redo go through the same
 * `step` that wraps the history with its events. Events are collected after the turn has ended,
 * and taking them empties the log, so each check sees just what happened since the last one.
 */
import { expect, test } from 'vitest';
import { valueSlots } from '../../slots.ts';
import { createModules } from '../assemble.ts';
import { POINT_SIZE } from '../model.ts';
import { endOfTurn } from '../testKit.ts';
import { step } from './steps.ts';

/**
 * Each x becomes one point of six numbers, with y 0, a third value of 0.5 and NaN for the rest, so
 * `pointsAt(1, 2)` holds 12 numbers.
 */
const pointsAt = (...xs: number[]) =>
  Float64Array.from(xs.flatMap((x) => [x, 0, 0.5, Number.NaN, Number.NaN, Number.NaN]));

/** An engine under the hands: what they do is told as "name" or "name id,id". */
function hands() {
  const modules = createModules();
  const { core, context } = modules;
  const log: string[] = [];
  context.events.setListener((name, text) => {
    const { items, itemId, removed, added, isDrawing } = JSON.parse(text);
    const ids = items?.map((item: number | { id: number }) => (typeof item === 'object' ? item.id : item));
    const about = removed ? `${removed} > ${added}` : (ids ?? itemId ?? isDrawing);
    log.push(about === undefined ? name : `${name} ${about}`);
  });
  const draw = (...xs: number[]) => {
    core.strokeBegan(false);
    core.strokeEnded({ brushId: 'pen', state: core.tools.brush.state, points: pointsAt(...xs) });
    // A finished stroke goes on top of the others, which makes it the last node.
    return [...context.drawing.nodes()].at(-1)!.id;
  };
  const take = async () => {
    await endOfTurn();
    return log.splice(0).filter((line) => line !== 'layersChanged');
  };
  // Takes the first number of each point. A group has no points and shows up as an empty list,
  // which keeps its position visible.
  const xs = () =>
    core.content.layers[0].children.map((node) =>
      node.kind === 'stroke' ? [...node.points].filter((_, index) => index % POINT_SIZE === 0) : [],
    );
  return { core, context, draw, take, xs, grouping: modules.grouping };
}

test('the pen: down, up, then the item', async () => {
  const { core, draw, take } = hands();
  core.strokeBegan(false);
  expect(valueSlots.get('__strokeActive')).toBe(1);
  // No ink: the pen goes up and its position is reset, but no item comes of it. The `take` below
  // clears these events away before the real stroke.
  core.strokeEnded(null);
  expect([valueSlots.get('__strokeActive'), valueSlots.get('__strokeX')]).toEqual([0, -100_000]);
  await take();
  const id = draw(1, 2);
  expect(await take()).toEqual(['strokeStateChanged true', 'strokeStateChanged false', `itemAdded ${id}`]);
});

test('a slice puts the pieces where the stroke lay, as one step', async () => {
  const { core, context, draw, take, xs } = hands();
  const cut = draw(1, 2, 3, 4, 5, 6);
  draw(9, 9);
  await take();
  core.replaceStrokes(new Map([[cut, [pointsAt(1, 2), pointsAt(3, 4), pointsAt(5, 6)]]]));
  // The second stroke took the id right after `cut`, so the pieces begin at `cut + 2`.
  const pieces = [1, 2, 3].map((offset) => cut + 1 + offset);
  expect(await take()).toEqual([
    `itemsReplaced ${cut} > ${pieces}`,
    `itemRemoved ${cut}`,
    ...pieces.map((id) => `itemAdded ${id}`),
    `itemsTransformed ${pieces}`,
  ]);
  expect(xs()).toEqual([
    [1, 2],
    [3, 4],
    [5, 6],
    [9, 9],
  ]);
  step(context, true);
  expect(xs()).toEqual([
    [1, 2, 3, 4, 5, 6],
    [9, 9],
  ]);
  step(context, false);
  expect(xs()).toEqual([
    [1, 2],
    [3, 4],
    [5, 6],
    [9, 9],
  ]);
});

test('groups that a slice empties go once, and nothing beside them', async () => {
  const { core, context, draw, grouping, take, xs } = hands();
  const [a, b, c] = [draw(1), draw(2), draw(3)];
  draw(4);
  draw(5);
  const group = (...ids: number[]) => {
    context.selection.select(ids);
    return grouping.groupSelection();
  };
  // Nested on purpose: a and b in an inner group, which lies with c in an outer one.
  group(group(a, b), c);
  await take();
  // Empty lists leave no pieces at all, so all three strokes go, and both groups with them.
  core.replaceStrokes(new Map([a, b, c].map((id) => [id, []])));
  expect(xs()).toEqual([[4], [5]]);
  step(context, true);
  // One undo brings back everything: five strokes and two groups make 7 nodes. At the top level
  // the outer group reads as the empty list below 4 and 5.
  expect([xs(), core.content.size]).toEqual([[[], [4], [5]], 7]);
});

test('a slice leaves the strokes of others alone where everybody has their own', async () => {
  const { core, context, draw, xs } = hands();
  // Drawn before the user is named, so it doesn't count as this user's own, unlike the next
  // stroke.
  const foreign = draw(1, 2, 3);
  Object.assign(context.mode, { user: 'me', enforced: true });
  const own = draw(4, 5, 6);
  core.replaceStrokes(new Map([foreign, own].map((id) => [id, []])));
  expect(xs()).toEqual([[1, 2, 3]]);
});

test('a nudge streams the changed end and is one step; a cancelled one is none', async () => {
  const { core, context, draw, take, xs } = hands();
  const id = draw(1, 2, 3);
  await take();
  // The first point stays and the rest is replaced: 1, 20, 30. The next call keeps two points and
  // gives 1, 20, 300.
  core.reshapeLive(id, 1, pointsAt(20, 30));
  core.reshapeLive(id, 2, pointsAt(300));
  core.reshapeDone();
  expect(await take()).toEqual([
    `strokeGeometryLive ${id}`,
    `strokeGeometryLive ${id}`,
    `itemsGeometryChanged ${id}`,
    `itemsTransformed ${id}`,
  ]);
  expect(xs()).toEqual([[1, 20, 300]]);
  core.reshapeLive(id, 0, pointsAt(7, 7, 7));
  // Puts back what the stroke was when this second nudge began, so no step is recorded and the
  // undo below reaches the first nudge.
  core.reshapeLive(id, 0, pointsAt(1, 20, 300));
  core.reshapeDone();
  step(context, true);
  expect(xs()).toEqual([[1, 2, 3]]);
});
