/** The brush in hand. Every brush keeps its own width, opacity and smoothness; the colour is everybody's. */
import type { BrushRecord, BrushState } from '#/native-package/engineTypes';
import type { BrushShelf, ToolSettings } from '../model.ts';

type OwnSettings = Pick<BrushState, 'width' | 'opacity' | 'smoothness'>;

/** Tools that stand among the brushes and are a mode of the hands. */
const MODES: Record<string, number> = { Text: 1, Selection: 2, Nudge: 3 };

export type ActiveBrush = ReturnType<typeof createActiveBrush>;

export function createActiveBrush(
  shelf: BrushShelf,
  tools: ToolSettings,
  hooks: { changed(): void; setMode(mode: number): void },
) {
  /** What the user has set, by brush; further members are the script's. */
  const kept = new Map<string, { id: string } & Partial<OwnSettings>>();
  const { brush } = tools;

  /** A brush whose pack is not there yet draws plainly. */
  function packSettings(record: BrushRecord | undefined): OwnSettings {
    const { width = 8, opacity = 1, smoothness = 0.25 } = (record ?? {}) as Partial<OwnSettings>;
    return { width, opacity, smoothness };
  }

  function show(id: string) {
    const { width, opacity, smoothness } = { ...packSettings(shelf.get(id)), ...kept.get(id) };
    brush.id = id;
    brush.state = { brushId: id, width, opacity, smoothness, color: brush.state.color };
  }

  return {
    alpha: 1,
    get id() {
      return brush.id;
    },
    get name() {
      return shelf.get(brush.id)?.name ?? '';
    },
    get state(): BrushState {
      return brush.state;
    },

    select(id: string) {
      const record = shelf.get(id);
      const isTool = record?.packName === 'Tools' && !record.isEraser && !record.isSlice;
      if (isTool && record.name in MODES) hooks.setMode(MODES[record.name]);
      if (!isTool && id) show(id);
      hooks.changed();
    },

    set(fields: Partial<OwnSettings>) {
      if (!Object.values(fields).every(Number.isFinite)) return;
      brush.state = { ...brush.state, ...fields };
      if (brush.id) kept.set(brush.id, { id: brush.id, ...kept.get(brush.id), ...fields });
    },

    setColor(r: number, g: number, b: number, a: number) {
      if (![r, g, b, a].every(Number.isFinite)) return;
      const [red, green, blue, alpha] = [r, g, b, a].map((part) => Math.max(0, Math.min(1, part)));
      brush.state = { ...brush.state, color: [red, green, blue] };
      this.alpha = alpha;
    },

    reset(id: string) {
      kept.delete(id);
      if (brush.id === id) show(id);
      hooks.changed();
    },

    keptText: () => JSON.stringify([...kept.values()]),

    applyKept(text: string) {
      const list = readList(text);
      for (const settings of list) if (typeof settings?.id === 'string') kept.set(settings.id, settings);
      if (kept.has(brush.id)) show(brush.id);
    },

    /** The pack of the brush in hand has come. */
    packsChanged() {
      if (brush.id && !kept.has(brush.id)) show(brush.id);
    },
  };
}

function readList(text: string) {
  try {
    const list = JSON.parse(text);
    return Array.isArray(list) ? list : [];
  } catch {
    // Unreadable settings change nothing.
    return [];
  }
}
