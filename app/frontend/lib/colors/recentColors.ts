/** The colours that the user has drawn with since the start, newest first. */
import { useMemo } from 'react';
import { isPeerAppliedItem } from '#/lib/collab/peerItems';
import { addEngineEventListener, getVynData, readEngineEvent, setVynData, useVynDataState } from '#/native-package';

const SLOT = 'chrome:recentColors';
const LIMIT = 5;

let activeColor: string | undefined;

/** The colour that the engine draws with from now on. */
export function noteActiveColor(hex: string) {
  activeColor = hex;
}

function parseList(text: string): string[] {
  if (!text) return [];
  try {
    const list: unknown = JSON.parse(text);
    return Array.isArray(list) ? list.filter((entry) => typeof entry === 'string') : [];
  } catch {
    return []; // The next colour replaces it.
  }
}

export function pushRecentColor(hex: string) {
  const others = parseList(getVynData(SLOT)).filter((entry) => entry.toLowerCase() !== hex.toLowerCase());
  setVynData(SLOT, JSON.stringify([hex, ...others].slice(0, LIMIT)));
}

/** Something to show before the first stroke. */
export function seedRecentColors(list: readonly string[]) {
  if (list.length === 0 || parseList(getVynData(SLOT)).length > 0) return;
  setVynData(SLOT, JSON.stringify(list.slice(0, LIMIT)));
}

export function useRecentColors(): readonly string[] {
  const text = useVynDataState(SLOT);
  return useMemo(() => parseList(text), [text]);
}

// A colour is recent once a stroke has been drawn with it, not when it is picked.
addEngineEventListener((name, payload) => {
  if (name !== 'itemAdded' || !activeColor) return;
  const { type, itemId } = readEngineEvent(name, payload);
  if (type === 'stroke' && !isPeerAppliedItem(itemId)) pushRecentColor(activeColor);
});
