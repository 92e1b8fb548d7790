/** The puck's brush slots: what each holds, and how the engine gets it. */
import { settingsStore } from '#/components/views/SettingsPanel/settingsStore';
import { type BrushRow, selectBrushEnsured } from '#/lib/brushCatalog';
import { hexToPacked } from '#/lib/colors/colorModels';
import { applyEngineColor, rgbToHex } from '#/lib/colors/engineColor';
import { type EngineHolder, setVynValue, type VynEngine } from '#/native-package';
import { visibleInk } from '#/state/canvas/canvasBackground';
import { PEN_COLOR } from '#/state/canvas/uiSlots';
import { type BrushMemory, emptySlot, type PuckSlot, puckStore } from '#/state/puckStore';

export const ERASER_SLOT = 5;

/** The settings of the brush that the slot holds; none for an empty one. */
export const configOf = (slot: PuckSlot | undefined): BrushMemory | undefined =>
  slot?.brushId ? slot.memory[slot.brushId] : undefined;

const short = (name: string) => (name.length > 9 ? `${name.slice(0, 8).trimEnd()}…` : name);

/** What the ring calls a slot: by its brush, or by the kind of eraser it holds. */
export function slotLabel(n: number, slot: PuckSlot | undefined): string {
  const held = configOf(slot)?.name;
  if (n !== ERASER_SLOT) return held === undefined ? `Brush ${n + 1}` : short(held);
  if (held === undefined) return 'Eraser';
  if (/slice/i.test(held)) return 'Slice';
  return /soft/i.test(held) ? 'Soft' : 'Hard';
}

const selectedConfig = () => configOf(puckStore.get('slots')[puckStore.get('selectedSlot')]);

function changeSlot(n: number, change: (slot: PuckSlot) => PuckSlot) {
  const slots = [...puckStore.get('slots')];
  while (slots.length <= n) slots.push(emptySlot());
  slots[n] = change(slots[n]);
  puckStore.set('slots', slots);
}

const colorOf = (engine: VynEngine) => rgbToHex(engine.getColorR(), engine.getColorG(), engine.getColorB());

const capture = (engine: VynEngine, brushId: string, name: string): BrushMemory => ({
  brushId,
  name,
  width: engine.getWidth(),
  color: colorOf(engine),
  opacity: engine.getOpacity(),
  smoothness: engine.getSmoothness(),
});

/** An empty slot could keep no settings. Not for the eraser's, which holds no pen. */
function takeBrushAtHand(engine: VynEngine, n: number) {
  const brushId = engine.getActiveBrushId?.();
  if (!brushId || n === ERASER_SLOT) return;
  const config = capture(engine, brushId, engine.getActiveBrushName());
  changeSlot(n, ({ memory }) => ({ brushId, memory: { ...memory, [brushId]: config } }));
}

/** Notes settings that the user changed for the brush of a slot. An empty slot takes the engine's brush with them. */
export function rememberInSlot(
  engine: VynEngine | null,
  n: number,
  changed: Partial<Omit<BrushMemory, 'brushId' | 'name'>>,
) {
  if (engine && !configOf(puckStore.get('slots')[n])) takeBrushAtHand(engine, n);
  const config = configOf(puckStore.get('slots')[n]);
  if (!config) return;
  changeSlot(n, (slot) => ({
    ...slot,
    memory: { ...slot.memory, [config.brushId]: { ...config, ...changed } },
  }));
}

/** The engine's brush is as its pack has it again: so it is in every slot. */
export function forgetInSlots(engine: VynEngine) {
  const brushId = engine.getActiveBrushId?.() ?? '';
  const own = { width: engine.getWidth(), opacity: engine.getOpacity(), smoothness: engine.getSmoothness() };
  const forget = (slot: PuckSlot) => {
    const config = slot.memory[brushId];
    return config ? { ...slot, memory: { ...slot.memory, [brushId]: { ...config, ...own } } } : slot;
  };
  puckStore.set('slots', puckStore.get('slots').map(forget));
}

interface Watcher {
  /** Hears each colour that the pen takes here. */
  onColor(color: string): void;
  /** Runs before slots are read or changed. */
  beforeChange(): void;
}

export function createBrushSlots({ getEngine }: EngineHolder, { onColor, beforeChange }: Watcher) {
  function giveColor(engine: VynEngine, color: string) {
    applyEngineColor(engine, color);
    setVynValue(PEN_COLOR, hexToPacked(color));
    onColor(color);
  }
  function giveSettings(engine: VynEngine, { width, opacity, smoothness, color, isColorChosen }: BrushMemory) {
    engine.setWidth(width);
    engine.setOpacity(opacity);
    engine.setSmoothness(smoothness);
    giveColor(engine, isColorChosen ? color : visibleInk(color, settingsStore.getState()));
  }

  /** The canvas has become dark or light. */
  function followCanvas() {
    beforeChange();
    const engine = getEngine();
    if (!engine || selectedConfig()?.isColorChosen) return;
    const color = colorOf(engine);
    const visible = visibleInk(color, settingsStore.getState());
    if (visible !== color) giveColor(engine, visible);
  }

  /** `then` runs when the brush has arrived, if it is still wanted and the engine is still the same. */
  function select(engine: VynEngine, brushId: string, then: () => void) {
    selectBrushEnsured(engine, brushId, () => {
      if (getEngine() !== engine) return;
      beforeChange();
      then();
    });
  }

  /** Brings the engine to the selected slot's brush and settings. */
  function applySelected() {
    beforeChange();
    const engine = getEngine();
    const wanted = selectedConfig();
    if (!engine || !wanted) return;
    select(engine, wanted.brushId, () => {
      const now = selectedConfig();
      if (now?.brushId === wanted.brushId) giveSettings(engine, now);
    });
  }

  /** Puts a brush into a slot, with the settings it had there before, else with its own. */
  function pick(n: number, brushId: string, name: string, onPicked: () => void) {
    beforeChange();
    const put = (config?: BrushMemory) => {
      changeSlot(n, ({ memory }) => ({ brushId, memory: config ? { ...memory, [brushId]: config } : memory }));
      onPicked();
    };
    const engine = getEngine();
    if (!engine) return put();
    // Only a brush that has arrived may enter: a failed download leaves the slot as it was.
    select(engine, brushId, () => {
      const known = puckStore.get('slots')[n]?.memory[brushId];
      if (known) giveSettings(engine, known);
      put(known ?? { ...capture(engine, brushId, name), isColorChosen: selectedConfig()?.isColorChosen });
    });
  }

  /** The first slot is never empty: on a new device it takes the brush that the canvas starts with. */
  function fillFirst({ id, name }: BrushRow) {
    if (puckStore.get('slots')[0]?.brushId) return;
    const engine = getEngine();
    const memory = engine ? { [id]: capture(engine, id, name) } : {};
    changeSlot(0, () => ({ brushId: id, memory }));
  }

  return { applySelected, pick, fillFirst, followCanvas };
}

export type BrushSlots = ReturnType<typeof createBrushSlots>;

/** The brush to begin with. */
export function defaultBrush(brushes: readonly BrushRow[]): BrushRow | undefined {
  const pens = brushes.filter(({ name }) => name.trim().toLowerCase() === 'pen');
  return pens.find(({ packName }) => packName.toLowerCase().includes('basic')) ?? pens[0] ?? brushes[0];
}

const ERASING = /mask|eraser|slice/i;

/** What the dock offers for a slot. */
export const brushesFor = (brushes: readonly BrushRow[], slot: number, family: string | undefined): BrushRow[] =>
  brushes.filter(({ name, packName }) =>
    slot === ERASER_SLOT ? ERASING.test(name) && !/selection/i.test(name) : packName === family,
  );
