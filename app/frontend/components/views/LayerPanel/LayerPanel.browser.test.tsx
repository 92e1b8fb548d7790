/*
 * Runs the layer panel in a real browser against an engine made afresh for each test. The engine's
 * layer events feed the list that the panel shows, and the tests act with a finger, the mouse or
 * the keyboard and then read the outcome from the engine's own JSON or from the page. Since the
 * stores and panel slots are shared by the whole module, they are reset before each test. Strokes
 * are mostly drawn before the panel is opened, and their labels number them in that order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { CHROME_INSET } from '#/components/ui/chromeMetrics';
import { PortalHost } from '#/components/ui/Portal';
import { resyncLayers, takeLayerList } from '#/components/views/CanvasScreen/layerSync';
import { togglePanel } from '#/components/views/CanvasScreen/panels';
import type { LayerItem, LayerRecord } from '#/lib/layers/layerModel';
import { EngineProvider, useEngine, type VynEngine } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import { drawingStore } from '#/state/drawingStore';
import { LayerPanelProvider } from '#/state/LayerPanelContext';
import { LAYERS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { createEngine } from '../../../../../host/engine/createEngine';
import { addStroke } from '../../../../../host/engine/testKit';
import { finger } from '../../../../../host/views/testFinger';
import { LayerPanel } from './LayerPanel';

let engine: VynEngine;

/**
 * The timeout within the frame's callback lets the rest of that frame's work finish before the
 * test goes on.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/**
 * Hands the test's engine to the provider, which can only be reached from a component inside it.
 */
function Holder() {
  useEngine().setEngine(engine);
  return null;
}

/**
 * Parses anew at each call, so a result is a snapshot. To wait for a change, the call itself has
 * to be polled.
 */
const layers = () => JSON.parse(engine.getLayersJson()) as LayerRecord[];
const items = (place = 0): LayerItem[] => layers()[place].children;
const label = (text: string) => page.getByText(text, { exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });

// Each test starts outside any room, with no drawing named and the slots set anew. The listener is
// attached before anything is drawn, so that no change of the layers is missed.
beforeEach(() => {
  setPanelSlots();
  drawingStore.set('activeId', '');
  collabStore.setState({ isInRoom: false, localUserId: null, hostId: null });
  engine = createEngine();
  engine.setOnEvent((name, payload) => name === 'layersChanged' && takeLayerList(payload));
});
afterEach(cleanup);

/**
 * Comes back only when the panel stands still at its place by the right edge. The helpers below
 * measure where a label is and then touch that point, which would miss while the panel is sliding.
 */
async function open() {
  resyncLayers(engine);
  await render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <Holder />
        <LayerPanelProvider>
          <PortalHost>
            <LayerPanel openBind={LAYERS_OPEN} onClose={() => {}} />
          </PortalHost>
        </LayerPanelProvider>
      </EngineProvider>
    </StyleProvider>,
  );
  togglePanel(engine, LAYERS_OPEN);
  const edge = () => page.getByTestId('layers').element().getBoundingClientRect().right;
  await expect.element(page.getByTestId('layers')).toBeInTheDocument();
  // It has slid in.
  await expect.poll(edge).toBe(window.innerWidth - CHROME_INSET);
}

/**
 * A positive way goes right, a negative one left. The finger starts just inside the label and
 * moves in two steps, so that a movement is seen before the end is reached.
 */
async function swipe(text: string, way: number) {
  await expect.element(label(text)).toBeVisible();
  const { x, y, height } = label(text).element().getBoundingClientRect();
  const at = y + height / 2;
  await finger.press(x + 5, at);
  await finger.move(x + 5 + way / 2, at);
  await finger.move(x + 5 + way, at);
  // It rests: after a fling the browser takes the next tap as one that stops it.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await finger.lift();
}

/** On the right third of the row. */
async function tapRight(text: string) {
  await expect.element(label(text)).toBeVisible();
  const { y, height } = label(text).element().getBoundingClientRect();
  // Measured from the panel's edge and not from the label, as the place is to be the same however
  // long the name is.
  await finger.tap(page.getByTestId('layers').element().getBoundingClientRect().right - 40, y + height / 2);
}

test('a row is swiped and tapped: far to act at once, a little to choose', async () => {
  // The ids in the order of drawing, so d is 'stroke #4'.
  const [a, b, c, d] = Array.from({ length: 4 }, () => addStroke(engine));
  await open();
  await swipe('stroke #2', 190);
  // 190 to the right is far enough to hide the stroke at once, without a button being pressed.
  await expect.poll(() => items().map(({ visible }) => visible)).toEqual([true, false, true, true]);
  // 80 only uncovers the buttons, and the lock waits for its click.
  await swipe('stroke #3', 80);
  await button('Lock').click();
  await expect.poll(() => items()[2].locked).toBe(true);

  await tapRight('stroke #4');
  await button('Cut').click();
  // Its first save names the drawing, and makes no other of it.
  drawingStore.set('activeId', 'first');
  await tapRight('stroke #1');
  await button('Paste').click();
  await page.getByText('Insert Above').click();
  // The cut stroke lands before the first one: above in the panel means earlier in the layer's
  // children.
  await expect.poll(() => items().map(({ id }) => id)).toEqual([d, a, b, c]);

  await page.getByRole('checkbox', { name: 'Check stroke #4' }).click();
  // Far to the left deletes. The stroke was checked just before, which is why the slider has to go
  // with it.
  await swipe('stroke #4', -300);
  await expect.poll(() => items().map(({ id }) => id)).toEqual([a, b, c]);
  // Nothing is checked any more.
  await expect.element(page.getByRole('slider', { name: 'Opacity' })).not.toBeInTheDocument();
});

// The strokes are selected and grouped before the panel opens. Their rows appear only once the
// group is unfolded, so seeing 'stroke #1' proves that the tap on the name worked.
test("a tap on a group's name opens the group", async () => {
  for (const id of [addStroke(engine), addStroke(engine)]) engine.selectionAddItem(id);
  engine.groupSelectedItems();
  await open();
  await expect.element(label('group #1')).toBeVisible();
  const { x, y, height } = label('group #1').element().getBoundingClientRect();
  await finger.tap(x + 5, y + height / 2);
  await expect.element(label('stroke #1')).toBeVisible();
});

test('checks and what is cut outlive a closed panel and what is drawn meanwhile', async () => {
  const [, b] = [addStroke(engine), addStroke(engine)];
  await open();
  await page.getByRole('checkbox', { name: 'Check stroke #1' }).click();
  await tapRight('stroke #2');
  await button('Cut').click();
  togglePanel(engine, LAYERS_OPEN);
  await expect.element(page.getByTestId('layers')).not.toBeVisible();
  // Drawn while the panel is closed, to show that a changed list doesn't drop the check or the
  // cut.
  const c = addStroke(engine);
  await nextFrame();
  // The items may come later than the panel.
  setPanelSlots(LAYERS_OPEN);
  await nextFrame();
  engine.setLayerTreeDetail!(true);
  await expect.element(label('stroke #3')).toBeVisible();
  await expect.element(page.getByRole('checkbox', { name: 'Check stroke #1' })).toBeChecked();
  await expect.element(label('cut')).toBeVisible();
  // With the cut item gone there is nothing left to paste, so its mark must vanish too, while the
  // stroke drawn meanwhile stays.
  engine.removeItem(b);
  await expect.element(label('cut')).not.toBeInTheDocument();
  expect(items().map(({ id }) => id)).toContain(c);
});

test('a layer is renamed by a long press, but never to nothing, nor by who writes nothing', async () => {
  await open();
  // Returns a function, because the text field doesn't exist until the long press has opened it.
  const write = (name: string) => () => userEvent.fill(page.getByRole('textbox'), name);
  // Holds the finger down until the field has the focus, and only then lifts it. The name to press
  // is read from the engine each time, as the previous step may have changed it.
  const rename = async (act: () => unknown) => {
    const { x, y } = label(layers()[0].name).element().getBoundingClientRect();
    await finger.press(x + 5, y + 5);
    await expect.element(page.getByRole('textbox')).toHaveFocus();
    await finger.lift();
    await act();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
  };
  await expect.element(label('Layer 1')).toBeVisible();
  await rename(write(' Axes '));
  await expect.element(label('Axes')).toBeVisible();
  // Two blanks are nothing after trimming, so the name stays 'Axes'.
  await rename(write('  '));
  await expect.element(label('Axes')).toBeVisible();
  // Somebody else in the room does so meanwhile.
  await rename(() => engine.renameLayer(layers()[0].id, 'Sky'));
  // The field still held 'Axes', with which the writing began. Had leaving it written that back,
  // the other person's 'Sky' would be lost.
  await expect.element(label('Sky')).toBeVisible();
  expect(layers()[0].name).toBe('Sky');
});

// The second layer lies below all 3000 rows, so it comes into sight only when the first is folded.
test('among thousands of items only the rows in sight are made, under the row of their layer', async () => {
  for (let i = 0; i < 3000; i++) addStroke(engine);
  engine.createLayer('Empty');
  await open();
  await expect.element(label('stroke #1')).toBeVisible();
  const rows = () => document.querySelectorAll('[data-testid="swipeContent"]');
  expect(rows().length).toBeLessThan(60);
  const list = rows()[0].closest('[data-testid="layers"]')!;
  // 1500 rows of 36 make 54000, which puts stroke #1505 a few rows below the upper edge.
  list.scrollTop = 1500 * 36;
  await expect.element(label('stroke #1505')).toBeVisible();
  expect(rows().length).toBeLessThan(60);
  const top = (text: string) => label(text).element().getBoundingClientRect().top;
  // The layer's row would have scrolled away long ago if it didn't stay at the top above its
  // items.
  expect(top('Layer 1')).toBeLessThan(top('stroke #1505'));

  await button('Fold Layer 1').click();
  await expect.element(label('Empty')).toBeVisible();
  await expect.element(label('stroke #1505')).not.toBeInTheDocument();
});

test('a layer gets a new picture when it looks different, and only then', async () => {
  drawingStore.set('activeId', 'first');
  const id = addStroke(engine);
  engine.createLayer('Other');
  const pictures = vi.spyOn(engine, 'cacheLayerThumbnail');
  const [first, other] = layers().map((layer) => layer.id);
  // Takes the calls out of the spy as it reads them, so each check sees only the pictures asked
  // for since the last one.
  const taken = () => pictures.mock.calls.splice(0).map(([layer]) => layer);
  await open();
  await expect.poll(() => pictures.mock.calls.length).toBe(2);
  expect(taken()).toEqual([first, other]);
  // Moving a stroke alters the look of its own layer alone.
  engine.setItemPosition(id, 50, 50);
  await expect.poll(taken).toEqual([first]);
  engine.renameLayer(other, 'Renamed');
  await expect.element(label('Renamed')).toBeVisible();
  engine.setLayerOpacity(other, 0.5);
  await expect.poll(taken).toEqual([other]);
  await page.getByRole('checkbox', { name: 'Check stroke #1' }).click();
  const arc = page.getByRole('slider', { name: 'Opacity' });
  await expect.element(arc).toBeInTheDocument();
  // Another drawing knows nothing of this one's checks and pictures.
  drawingStore.set('activeId', 'other');
  await expect.element(arc).not.toBeInTheDocument();
  // Under another drawing's id both layers are pictured again, although the engine's content is
  // the same.
  await expect.poll(taken).toEqual([first, other]);
});

test('a guest of a room sees what others drew and changes what is theirs', async () => {
  // The first stroke belongs to the host and the second to the guest, who is the local user here.
  engine.setItemOwner!(addStroke(engine), 'host');
  engine.setItemOwner!(addStroke(engine), 'me');
  collabStore.setState({ isInRoom: true, localUserId: 'me', hostId: 'host' });
  await open();
  await tapRight('stroke #2');
  await expect.element(button('Locate')).toBeVisible();
  // Even on the guest's own stroke the actions that need reordering are missing.
  for (const name of ['Cut', 'Duplicate']) await expect.element(button(name)).not.toBeInTheDocument();
  await expect.element(page.getByRole('checkbox', { name: 'Check stroke #1' })).not.toBeInTheDocument();
  // For a guest the swipe to the left must not delete the layer. The one to the right hides it,
  // and the single false at the end shows both: the layer is still there, and hidden.
  await swipe('Layer 1', -200);
  await swipe('Layer 1', 200);
  await expect.poll(() => layers().map(({ visible }) => visible)).toEqual([false]);
});
