/*
 * Tests how brush slots keep settings per brush while brushes arrive late. The catalogue is mocked
 * so that each selection waits in a queue, and a test decides when it arrives by calling the
 * queued function. Slots and queue are reset before each test, but the engine is shared, so its
 * brush, width and colour carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { EngineHolder } from '#/native-package';
import { emptySlot, puckStore } from '#/state/puckStore';
import { createEngine } from '../../../../../host/engine/createEngine';
import { createBrushSlots, ERASER_SLOT, rememberInSlot, slotLabel } from './brushSlots';

const downloads: (() => void)[] = [];
// Vitest lifts this call above the imports, so the factory may touch downloads only inside the
// function, which runs later.
vi.mock('#/lib/brushCatalog', () => ({
  selectBrushEnsured: (engine: ReturnType<typeof createEngine>, id: string, then: () => void) => {
    downloads.push(() => {
      engine.selectBrush(id);
      then();
    });
  },
}));

const engine = createEngine();
const holder = { getEngine: () => engine } as unknown as EngineHolder;
const slots = createBrushSlots(holder, { onColor() {}, beforeChange() {} });
const memory = (brushId: string, width: number) => ({
  [brushId]: { brushId, name: brushId, width, color: '#102030', opacity: 1, smoothness: 0 },
});

beforeEach(() => {
  // Emptied in place, because the mock pushes to this very array.
  downloads.length = 0;
  puckStore.set('slots', [{ brushId: 'old', memory: memory('old', 33) }, emptySlot()]);
  puckStore.set('selectedSlot', 0);
});

test('a brush enters its slot when it has arrived, with its own settings', () => {
  engine.setWidth(33);
  slots.pick(0, 'new', 'New', () => {});
  // Meanwhile, and for good if the download fails, the slot holds what it held.
  expect(puckStore.get('slots')[0].brushId).toBe('old');
  // The new brush is still on its way, so this width belongs to the old one, as the 34 below
  // shows.
  rememberInSlot(engine, 0, { width: 34 });

  // A fresh brush starts with a width of 8.
  downloads[0]();
  const [{ brushId, memory: known }] = puckStore.get('slots');
  expect([brushId, known.new.name, known.new.width, known.old.width]).toEqual(['new', 'New', 8, 34]);

  // Going back to a brush the slot remembers brings its width back: 34, not the fresh 8.
  slots.pick(0, 'old', 'Old', () => {});
  downloads[1]();
  expect(engine.getWidth()).toBe(34);
});

test('what is set while a slot is empty makes it hold the brush at hand, but the eraser takes no pen', () => {
  engine.selectBrush('old');
  engine.setColor(1, 0, 0, 1);
  // The slot had no brush, so it takes the engine's current one, with the red set above as its
  // colour.
  for (const n of [1, ERASER_SLOT]) rememberInSlot(engine, n, { opacity: 0.5 });
  const held = puckStore.get('slots');
  expect(held[1].memory[held[1].brushId!]).toMatchObject({ color: '#ff0000', opacity: 0.5 });
  // Passes both when the eraser's slot was never created and when it exists without a brush.
  expect(held[ERASER_SLOT]?.brushId ?? null).toBeNull();
});

test("a brush that arrives after another slot was chosen does not bring that slot's settings to it", () => {
  // Queues the brush of slot 0, whose remembered width is 33. Slot 1 is chosen before it arrives,
  // so that width must not reach the engine.
  slots.applySelected();
  puckStore.set('selectedSlot', 1);
  downloads[0]();
  expect(engine.getWidth()).not.toBe(33);
});

// Pen names of up to nine characters stay whole; longer ones keep eight and an ellipsis. Erasers
// get a kind instead: slice wins over soft, and a name with neither is hard.
test.each([
  [0, 'Legacy Pencil', 'Legacy P…'],
  [0, 'Hopscotch', 'Hopscotch'],
  [0, 'Fine ink pen', 'Fine ink…'],
  [ERASER_SLOT, 'Soft Mask', 'Soft'],
  [ERASER_SLOT, 'Soft slice', 'Slice'],
  [ERASER_SLOT, 'Eraser', 'Hard'],
])('slot %i with "%s" is called "%s"', (n, name, label) => {
  const config = { ...memory('b', 1).b, name };
  expect(slotLabel(n, { brushId: 'b', memory: { b: config } })).toBe(label);
});
