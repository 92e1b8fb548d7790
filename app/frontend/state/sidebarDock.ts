/** Which side panel is open, and on which side of the window the panels stand. */
import { useSyncExternalStore } from 'react';
import { getVynValue, setVynData, setVynValue, subscribeVynValue } from '#/native-package';
import { PUCK_CORNER, PUCK_CORNER_CODE } from './canvas/uiSlots';

export const LAYERS_OPEN = 'ui:layersOpen';
export const INSPECTOR_OPEN = 'ui:inspectorOpen';
export const SETTINGS_OPEN = 'ui:settingsOpen';
export const ROOM_OPEN = 'ui:roomOpen';
export const CHAT_OPEN = 'ui:chatOpen';
export const COLLAB_SETTINGS_OPEN = 'ui:collabSettingsOpen';
export const MEASURE_OPEN = 'ui:measureOpen';
export const EXTENSIONS_OPEN = 'ui:extensionsOpen';
export const LABS_OPEN = 'ui:labsOpen';
export const LAB_PROPS_OPEN = 'ui:labPropsOpen';
export const CBT_OPEN = 'ui:cbtOpen';

/** At most one of them is 1. */
export const PANEL_SLOTS = [
  LAYERS_OPEN,
  INSPECTOR_OPEN,
  SETTINGS_OPEN,
  ROOM_OPEN,
  CHAT_OPEN,
  COLLAB_SETTINGS_OPEN,
  MEASURE_OPEN,
  EXTENSIONS_OPEN,
  LABS_OPEN,
  LAB_PROPS_OPEN,
  CBT_OPEN,
] as const;
export type PanelSlot = (typeof PANEL_SLOTS)[number];

/** 1 while any side panel is open. Who writes a panel slot directly keeps this one in step. */
export const ANY_PANEL = 'ui:anyPanel';
/** The conversation that the chat panel shows: "general", or a private one's id. */
export const CHAT_CONVERSATION = 'ui:chatConversation';
/** 1 while a test sitting runs. */
export const CBT_QUIZ_ACTIVE = 'cbt:quizActive';
export const SIDEBAR_W = 380;

/** Opens one panel and closes the others; without a panel, closes all. */
export function setPanelSlots(open?: PanelSlot) {
  for (const slot of PANEL_SLOTS) setVynValue(slot, slot === open ? 1 : 0);
  setVynValue(ANY_PANEL, open ? 1 : 0);
}

export const openRoomPanel = () => setPanelSlots(ROOM_OPEN);
export const openCollabSettings = () => setPanelSlots(COLLAB_SETTINGS_OPEN);

export function openChatPanel(conversation = 'general') {
  setVynData(CHAT_CONVERSATION, conversation);
  setPanelSlots(CHAT_OPEN);
}

/** While a test is being sat, touches on the canvas leave its panel open. */
export const cbtSittingHoldsPanel = () => getVynValue(CBT_QUIZ_ACTIVE) === 1 && getVynValue(CBT_OPEN) === 1;

export type DockSide = 'left' | 'right';

let side: DockSide = 'right';
const listeners = new Set<() => void>();
const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

export const getDockSide = () => side;
export const useDockSide = () => useSyncExternalStore(subscribe, getDockSide);

export function setDockSide(next: DockSide) {
  if (next === side) return;
  side = next;
  for (const listener of [...listeners]) listener();
}

/** Panels open on the side away from the puck. */
function dockAwayFromPuck() {
  const corner = Math.round(getVynValue(PUCK_CORNER));
  setDockSide(corner === PUCK_CORNER_CODE.tr || corner === PUCK_CORNER_CODE.br ? 'left' : 'right');
}
dockAwayFromPuck();
subscribeVynValue(PUCK_CORNER, dockAwayFromPuck);
