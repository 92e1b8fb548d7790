/*
 * Checks which events an engine tells, in what order and how often, mostly through tables that
 * pair a call with the expected lines. Each row gets a fresh scene whose own events have been
 * taken away, and `told` turns what follows into short text with letters for ids. One table runs
 * as the local user, the other as a peer with ownership switched on. The remaining tests cover
 * what a table can't show: events that wait for the end of the turn, layer revisions, listeners
 * that call back or throw, the timed boot refresh and an engine that was shut down.
 */
import { expect, test, vi } from 'vitest';
import { TOOL_MODE } from '#/native-package/engineCodes';
import type { VynEngine } from '#/native-package/engineTypes';
import { createEngine } from './createEngine.ts';
import { addStroke, endOfTurn, listenedEngine } from './testKit.ts';

/** A stroke, a picture, a text, and a group of two strokes; new letters name what comes later. */
async function scene() {
  const { engine, take } = listenedEngine();
  // Made one after the other, which leaves five items directly on the layer once c and d are in
  // their group: a, b, the image, the text and the group.
  const [a, b, c, d] = [0, 50, 100, 150].map((x) => addStroke(engine, x));
  const image = engine.addSvgItem('<svg/>', 50, 50, 40, 20, 'lab://x');
  const text = engine.addRichText('<p>t</p>', 0, 90, 24, 0, 0, 0, 1, '');
  engine.selectionAddItem(c);
  engine.selectionAddItem(d);
  const group = engine.groupSelectedItems();
  engine.selectionClear();
  // The layer list is told after the turn. Without waiting for it, its event would turn up among
  // those of the call under test.
  await endOfTurn();
  take();
  return { engine, take, ids: { a, b, c, d, image, text, group }, layer: engine.activeLayerId() };
}
type Scene = Awaited<ReturnType<typeof scene>>;

/** "name letters": what each event says, as short as it can be read; an "itemsTransformed" without sizes is a touch. */
function told({ take, ids }: Scene, next: number) {
  const letters = new Map<number, string>(Object.entries(ids).map(([letter, id]) => [id, letter]));
  // Ids that the scene doesn't know are counted from the next free id at the start of the call:
  // that id itself reads as `new0`, the one after it as `new1`.
  const letter = (id: number) => letters.get(id) ?? `new${id - next}`;
  return take().map(({ name, text }) => {
    const payload = JSON.parse(text);
    const list = payload.items ?? payload.itemIds ?? payload.ids;
    if (name === 'itemsTransformed') {
      // A touch reports width and height 0 for each item, while a real move carries sizes. An
      // empty list would count as a touch as well.
      const isTouch = list.every(({ width, height }: Record<string, number>) => width === 0 && height === 0);
      return `${isTouch ? 'touch' : 'moved'} ${list.map(({ id }: { id: number }) => letter(id))}`;
    }
    if (payload.removed) return `${name} ${payload.removed.map(letter)} > ${payload.added.map(letter)}`;
    const about = payload.itemId ?? list;
    const words = [
      name,
      about &&
        [about]
          .flat()
          .map((id) => (typeof id === 'number' ? letter(id) : id))
          .join(),
    ];
    // Empty words fall out, so a selection event without ids reads as just `selectionChanged`.
    return [...words, payload.type, payload.property, payload.newIndex]
      .filter((word) => word !== undefined && word !== '')
      .join(' ');
  });
}

/**
 * The events must match exactly, in order and number; an empty list claims that the call tells
 * nothing.
 */
type Row = [what: string, call: (engine: VynEngine, scene: Scene) => unknown, events: string[]];

/**
 * Some rows hold rules that are easy to break. Removing d after c empties the group, so the group
 * goes too and is told before d. Adding and removing in one turn touches the new item, since
 * whoever compares counts would see no difference. To the front gives index 4, the last of five
 * items on the layer. A duplicated group takes its id first but is told after its members, hence
 * `new1` and `new2` before `new0`. An unreadable document has to throw without telling anything.
 */
const rows: Row[] = [
  ['remove a group', (e, { ids }) => e.removeItem(ids.group), ['itemRemoved group', 'itemRemoved c', 'itemRemoved d']],
  [
    'remove the selection',
    (e, { ids }) => [e.selectionAddItem(ids.a), e.selectionDelete()],
    ['selectionChanged a', 'itemRemoved a', 'selectionChanged'],
  ],
  [
    'remove the last member',
    (e, { ids }) => [e.removeItem(ids.c), e.removeItem(ids.d)],
    ['itemRemoved c', 'itemRemoved group', 'itemRemoved d'],
  ],
  [
    'add one and remove another in one turn',
    (e, { ids }) => [addStroke(e), e.removeItem(ids.a)],
    ['itemAdded new0 strokeCopy', 'itemRemoved a', 'touch new0'],
  ],
  ['set a place', (e, { ids }) => e.setItemPosition(ids.image, 1, 2), ['moved image']],
  ['flip', (e, { ids }) => e.flipItem(ids.a, 1, 0, 0), ['itemsFlipped', 'touch a']],
  ['to the front', (e, { ids }) => e.bringItemToFront(ids.a), ['itemReordered a 4', 'touch a']],
  ['into a group', (e, { ids, layer }) => e.moveItemToParent(ids.a, layer, ids.group, 0), ['touch a,group']],
  ['to the top of the layer', (e, { ids, layer }) => e.moveItemToLayer!(ids.c, layer), ['touch c,group']],
  [
    'group',
    (e, { ids }) => [e.selectionAddItem(ids.a), e.selectionAddItem(ids.b), e.groupSelectedItems()],
    ['selectionChanged a', 'selectionChanged a,b', 'itemAdded new0 group', 'touch new0', 'selectionChanged new0'],
  ],
  ['ungroup', (e, { ids }) => e.ungroupItem!(ids.group), ['itemRemoved group', 'touch c,d']],
  [
    'duplicate a group',
    (e, { ids }) => [e.selectionSelectItem(ids.group), e.selectionDuplicate(5, 5)],
    [
      'selectionChanged group',
      'itemAdded new1 strokeCopy',
      'itemAdded new2 strokeCopy',
      'itemAdded new0 group',
      'itemsPasted',
      'selectionChanged new0',
    ],
  ],
  ['hide', (e, { ids }) => e.setItemVisible(ids.a, 0), ['itemPropertyChanged a visible']],
  ['filter', (e, { ids }) => e.setItemImageFilter!(ids.image, 1), ['itemPropertyChanged image imageFilter']],
  ['retype', (e, { ids }) => e.updateText(ids.text, 'new'), ['touch text']],
  ['another SVG', (e, { ids }) => e.updateSvgItem(ids.image, '<svg a=""/>', 40, 20, 0, 0, 0, 0), ['touch image']],
  ['the same SVG', (e, { ids }) => e.updateSvgItem(ids.image, '<svg/>', 40, 20, 0, 0, 0, 0), []],
  [
    'turn the selection',
    (e, { ids }) => [
      e.selectionAddItem(ids.a),
      e.selectionRotateBegin!(),
      e.selectionRotateUpdate(1),
      e.selectionRotateEnd(1),
    ],
    [
      'selectionChanged a',
      'selectionTransformBegan',
      'selectionTransformLive',
      'selectionTransformCommit',
      'moved a',
      'selectionTransformEnded a',
    ],
  ],
  [
    'turn it and take that back',
    (e, { ids, take }) => {
      e.selectionAddItem(ids.a);
      e.selectionRotateBegin!();
      e.selectionRotateUpdate(1);
      e.selectionRotateEnd(1);
      // Throws away the events of selecting and turning, so that the row shows what the undo alone
      // tells.
      take();
      e.undoLayerOp!();
    },
    ['selectionTransformCommit', 'moved a', 'undoStateChanged'],
  ],
  [
    'clear',
    (e, { ids }) => [e.selectionAddItem(ids.a), e.clear()],
    ['selectionChanged a', 'canvasCleared', 'selectionChanged'],
  ],
  ['clear all', (e) => e.clearAll!(), ['canvasCleared', 'activeLayerChanged']],
  ['new layer', (e) => e.createLayer('x'), ['layerAdded', 'activeLayerChanged']],
  ['guide on', (e) => e.guideSetVisible!(1), ['guideChanged', 'guideVisibleChanged']],
  ['tool mode, twice', (e) => [e.setToolMode(TOOL_MODE.Select), e.setToolMode(TOOL_MODE.Select)], ['toolModeChanged']],
  ['a document', (e) => e.applyDocumentItems!('[{"points":[{"x":1,"y":1}]}]', '{}'), ['itemsRestored']],
  ['an unreadable document', (e) => expect(() => e.applyDocumentItems!('[{', '{}')).toThrow(), []],
];

// The next id is read before the call, because `told` names new items by their distance from it.
test.each(rows)('%s', async (_, call, events) => {
  const here = await scene();
  const next = here.engine.peekNextItemId();
  call(here.engine, here);
  expect(told(here, next)).toEqual(events);
});

/**
 * The same calls behave differently for a peer. Setting a place, an angle or an opacity that is
 * already there is still told, since a peer's change is counted by its event. A new layer doesn't
 * become the active one, a live transform tells nothing at all, and a growing stroke is told when
 * it begins and touched once when it ends. An image path on this device is refused without an
 * event.
 */
const remote: Row[] = [
  ['the same place', (e, { ids }) => e.setItemPosition(ids.a, 0, 0), ['moved a']],
  ['the same angle', (e, { ids }) => e.setItemRotation(ids.a, 0), ['moved a']],
  ['a transform', (e, { ids }) => e.applyItemTransform(ids.group, 0, 0, 0, 0, 1, 1, 0), ['moved group']],
  ['flip', (e, { ids }) => e.flipItem(ids.a, 0, 0, 0), ['itemsFlipped', 'touch a']],
  ['to the back, where it is', (e, { ids }) => e.sendItemToBack(ids.a), ['itemReordered a 0', 'touch a']],
  ['the same opacity', (e, { ids }) => e.setItemOpacity(ids.a, 1), ['itemPropertyChanged a opacity']],
  ['remove', (e, { ids }) => e.removeItem(ids.a), ['itemRemoved a']],
  ['ungroup', (e, { ids }) => e.ungroupItem!(ids.group), ['itemRemoved group', 'touch c,d']],
  [
    'live transform',
    (e, { ids }) => [e.applyPeerLiveTransform(`[${ids.a}]`, 0, 0, 5, 5, 1, 1, 0), e.endPeerLiveTransform!(0)],
    [],
  ],
  ['a stroke', (e) => e.applyCollabStroke!('pen', '{}', '[]'), ['itemAdded new0 strokeCopy']],
  [
    'a growing stroke',
    (e) => [
      e.peerStrokeBegin!('w', 'pen', '{}', '[]'),
      e.peerStrokeAddPoints!('w', '[{"x":1,"y":1,"p":1}]'),
      e.peerStrokeEnd!('w', ''),
    ],
    ['itemAdded new0 strokeCopy', 'touch new0'],
  ],
  ['a layer', (e) => e.createLayer('x'), ['layerAdded']],
  ['a file of this device', (e) => e.peerImageApply!('/vyn/documents/a.png', 0, 0, 1, 1, 0, 1), []],
];

test.each(remote)('for a peer: %s', async (_, call, events) => {
  const here = await scene();
  const next = here.engine.peekNextItemId();
  // Ownership is enforced here for the user `me`, so these rows also show that it doesn't hold a
  // peer's changes back.
  here.engine.setCollabOwnership!('me', 'host', 1);
  here.engine.setRemoteApply!(true);
  call(here.engine, here);
  // Switched off again before the events are read, as one would after each batch of a peer's
  // changes.
  here.engine.setRemoteApply!(false);
  expect(told(here, next)).toEqual(events);
});

test("a peer's changes are not the user's to take back, and ownership doesn't refuse them", () => {
  const { engine, take } = listenedEngine();
  engine.setCollabOwnership!('me', 'host', 1);
  engine.setRemoteApply!(true);
  const theirs = addStroke(engine);
  engine.setItemOwner!(theirs, 'them');
  engine.setItemOpacity(theirs, 0.5);
  engine.setRemoteApply!(false);
  // Back to the local user, who doesn't own the stroke: neither this change nor the removal may go
  // through.
  engine.setItemOpacity(theirs, 0.1);
  engine.removeItem(theirs);
  // 0.5 proves two things: the peer's value was taken, and the local 0.1 and the removal were
  // refused, as the item can still be read.
  expect(JSON.parse(engine.getItemInfo(theirs)).opacity).toBe(0.5);
  take();
  // The stroke and its opacity came from a peer and left no step behind, so undo finds nothing to
  // do and stays silent.
  engine.undoLayerOp!();
  expect(take()).toEqual([]);
});

test('the layer list comes once after the turn, as it can be read then', async () => {
  const { engine, take, layer } = await scene();
  engine.renameLayer(layer, 'a');
  engine.renameLayer(layer, 'b');
  const lists = () => take().filter(({ name }) => name === 'layersChanged');
  // Two renames have happened, but within the turn nothing is told yet.
  expect(lists()).toEqual([]);
  await endOfTurn();
  // One event for both renames, and its text equals what the engine answers when asked now, with
  // the last name in it.
  expect(lists()).toEqual([{ name: 'layersChanged', text: engine.getLayersJson() }]);
  // The layer is called that already, so the list reads the same and is not told again.
  engine.renameLayer(layer, 'b');
  await endOfTurn();
  expect(lists()).toEqual([]);
  // With the tree in it the list reads differently, which is enough for a new event although no
  // item has changed.
  engine.setLayerTreeDetail!(true);
  await endOfTurn();
  expect(lists()).toEqual([{ name: 'layersChanged', text: engine.getLayersJson() }]);
  expect(JSON.parse(engine.getLayersJson())[0].children.at(-1).type).toBe('text');
  // The argument overrides the setting for this one answer.
  expect(JSON.parse(engine.getLayersJson(false))[0].children).toEqual([]);
});

test('what changes on a layer raises its revision; a line that still grows tells nobody', async () => {
  const { engine, take, ids, layer } = await scene();
  // A second layer that none of the changes concerns; its revision has to stand still while the
  // other one rises.
  const other = engine.createLayer('x');
  const revisions = () =>
    [layer, other].map(
      (id) => JSON.parse(engine.getLayersJson()).find((each: { id: number }) => each.id === id).revision,
    );
  const lists = async () => {
    await endOfTurn();
    return take().filter(({ name }) => name === 'layersChanged').length;
  };
  // Takes away the list event that creating the layer has caused, or the first change would count
  // two.
  await lists();
  const changes: Record<string, () => unknown> = {
    move: () => engine.setItemPosition(ids.a, 5, 5),
    retype: () => engine.updateText(ids.text, 'more'),
    redraw: () => engine.updateSvgItem(ids.image, '<svg id="2"/>', 40, 20, 0, 0, 0, 0),
    remove: () => engine.removeItem(ids.b),
    end: () => engine.peerStrokeFinalize!(ids.c, '{}', '[{"x":1,"y":1}]'),
  };
  for (const [name, change] of Object.entries(changes)) {
    const [before, elsewhere] = revisions();
    change();
    // Each change raises the revision of its own layer, leaves the other as it was and brings
    // exactly one list event. The name is passed along so that a failure says which change it was.
    expect([revisions()[0] > before, revisions()[1], await lists()], name).toEqual([true, elsewhere, 1]);
  }
  // Creating the other layer made that one active, so the first has to be chosen again before the
  // peer's stroke begins.
  engine.setActiveLayer(layer);
  engine.peerStrokeBegin!('w', 'pen', '{}', '[]');
  // The beginning of the stroke adds an item and may be told; it is cleared here so that the next
  // count covers the growth alone.
  await lists();
  engine.peerStrokeAddPoints!('w', '[{"x":1,"y":1}]');
  expect(await lists()).toBe(0);
  engine.peerStrokeEnd!('w', '');
  // The end makes up for the silence during growth: one list event for the whole line.
  expect(await lists()).toBe(1);
});

test("an event that a listener's own call causes waits for its turn; a failing listener stops nothing", () => {
  const { engine } = listenedEngine();
  // Keeps the expected error out of the test output and counts it for the check below.
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard: string[] = [];
  engine.setOnEvent((name) => {
    heard.push(`${name}(`);
    // Called while the listener is still busy. The closing bracket of `toolModeChanged` must come
    // before `layerAdded` opens, which shows that the new events wait and are not nested.
    if (name === 'toolModeChanged') engine.setActiveLayer(engine.createLayer('x'));
    heard.push(')');
    // Thrown after both marks are pushed. `activeLayerChanged` still has to arrive, and the error
    // ends up on the console once.
    if (name === 'layerAdded') throw new Error('expected by this test');
  });
  engine.setToolMode(TOOL_MODE.Text);
  expect(heard).toEqual(['toolModeChanged(', ')', 'layerAdded(', ')', 'activeLayerChanged(', ')']);
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});

test('the boot refresh waits for the last part of a document, and for somebody to hear it', async () => {
  // Has to come before the engine is created and asked, so that its waiting runs on the fake
  // clock.
  vi.useFakeTimers();
  const engine = createEngine();
  const heard: string[] = [];
  engine.requestBootRefresh!();
  // Asked for twice, yet `bootRefreshDone` may be heard just once below.
  engine.requestBootRefresh!();
  await vi.advanceTimersByTimeAsync(200);
  // A part of the document arrives after 200 ms, and the waiting starts over from here.
  engine.applyDocumentItems!('[]', '{}');
  await vi.advanceTimersByTimeAsync(200);
  engine.setOnEvent((name) => heard.push(name));
  // 400 ms after the request, but just 200 after the last part, so there is nothing to hear even
  // with a listener in place.
  expect(heard).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  // By now 300 ms have passed since the last part of the document, and the listener has been there
  // for 100 of them.
  expect(heard).toEqual(['bootRefreshDone']);
  engine.requestBootRefresh!();
  // Another listener takes over before the second refresh is done, so the first one must hear no
  // more of it.
  engine.setOnEvent(() => {});
  await vi.advanceTimersByTimeAsync(1000);
  expect(heard).toEqual(['bootRefreshDone']);
  vi.useRealTimers();
});

test('after its end the engine tells and changes nothing, and still answers', async () => {
  const { engine, take } = await scene();
  const content = engine.getAllStrokesPayload!();
  engine.shutdown!();
  engine.clear();
  // 0 stands for no item here: the stroke is refused after the shutdown without an exception.
  expect(addStroke(engine)).toBe(0);
  await endOfTurn();
  // Reading still works and gives the content from before the end, which also shows that `clear`
  // had no effect. Capturing an image answers false.
  expect([take(), engine.getAllStrokesPayload!(), engine.captureCanvasPng!('/vyn/cache/x.png', 1)]).toEqual([
    [],
    content,
    false,
  ]);
});
