/*
 * Turns changes in the native stylus button state into actions, without rendering. Each change is
 * compared with the last known mask to find which buttons went down or up, and the pressed
 * button's key is looked up in the settings. An action from HOLDS begins at the press and leaves
 * its end function in a ref for the release, while others go to `run` and happen once. Settings
 * and engine are read at the moment of the event, so a changed mapping counts from the next press.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { TOOL_DRAW, TOOL_NUDGE } from '#/lib/canvas/toolModes';
import { getVynValue, subscribeVynValue, useEngine, type VynEngine } from '#/native-package';
import { emitHoldTool, emitToggleColorWheel, type HeldTool } from '#/state/canvas/canvasSignals';
import { INSPECTOR_OPEN, LAYERS_OPEN, type PanelSlot, SETTINGS_OPEN } from '#/state/sidebarDock';
import { toggleChrome } from '../../SideBar/chromeRetract';
import type { AuxiliaryButtonActionKind } from '../constants';
import { settingsStore } from '../settingsStore';
import { lowestBit, STYLUS_BTN_DEVICE, STYLUS_BTN_STATE, stylusButtonKey } from './stylusButtons';

type EndHold = (engine: VynEngine) => void;

interface StylusButtonDispatcherProps {
  onTogglePanel(slot: PanelSlot): void;
}

/** Does what the user has set for a stylus button whenever it is pressed. Draws nothing. */
export function StylusButtonDispatcher({ onTogglePanel }: StylusButtonDispatcherProps) {
  const { ref } = useEngine();
  const last = useRef(0);
  /** Ends what a held button began. */
  const endHold = useRef<EndHold>(undefined);

  // As an effect event it sees the current onTogglePanel, though the effect below subscribes only
  // once.
  const follow = useEffectEvent(() => {
    const mask = Math.round(getVynValue(STYLUS_BTN_STATE));
    // If the mask goes from 32 to 64, `pressed` is 64 and `released` is 32, so a single change can
    // carry both.
    const pressed = mask & ~last.current;
    const released = last.current & ~mask;
    // Also without an engine: what was pressed then is not made up for later.
    last.current = mask;
    const engine = ref.current;
    if (!engine) return;
    // Clears the ref after the call, so the same hold is not ended twice. Without a running hold
    // it does nothing.
    const finish = () => {
      endHold.current?.(engine);
      endHold.current = undefined;
    };
    // Comes before the press: if one button goes up as another goes down, the old hold ends before
    // the new one begins.
    if (released) finish();
    if (!pressed) return;
    const key = stylusButtonKey(Math.round(getVynValue(STYLUS_BTN_DEVICE)), lowestBit(pressed));
    const action = settingsStore.getState().stylusButtonActions[key];
    const hold = action && HOLDS[action];
    if (hold) {
      // Only one hold runs at a time. A second hold button pressed while the first is still down
      // ends the first hold before its own begins.
      finish();
      hold.begin(engine);
      endHold.current = hold.end;
    } else if (action) run(action, engine, onTogglePanel);
  });
  // Not by way of a render: the pen is about to touch.
  useEffect(() => {
    // `last` starts at 0, so a button that is already down at mount is treated as a press if the
    // engine is there.
    follow();
    return subscribeVynValue(STYLUS_BTN_STATE, () => follow());
  }, []);

  return null;
}

/**
 * For tools that are held through a canvas signal and not through the engine. Sending null lets go
 * of whichever tool was held.
 */
const holdTool = (tool: HeldTool) => ({ begin: () => emitHoldTool(tool), end: () => emitHoldTool(null) });

/** They last while the button is held. */
const HOLDS: Partial<Record<AuxiliaryButtonActionKind, { begin: EndHold; end: EndHold }>> = {
  Pan: {
    begin: (engine) => engine.setSingleFingerPan?.(1),
    end: (engine) => engine.setSingleFingerPan?.(0),
  },
  Nudge: {
    begin: (engine) => engine.setToolMode(TOOL_NUDGE),
    end: (engine) => engine.setToolMode(TOOL_DRAW),
  },
  Picker: holdTool('Picker'),
  SoftMask: holdTool('SoftMask'),
  HardMask: holdTool('HardMask'),
  Slice: holdTool('Slice'),
};

/**
 * For actions that are over with the press. DoNothing has no case and falls through without
 * effect. The engine methods are called with `?.`, so an engine without them ignores the press.
 */
function run(action: AuxiliaryButtonActionKind, engine: VynEngine, togglePanel: (slot: PanelSlot) => void) {
  switch (action) {
    case 'Undo':
      return engine.undoLayerOp?.();
    case 'Redo':
      return engine.redoLayerOp?.();
    case 'ToggleLayers':
      return togglePanel(LAYERS_OPEN);
    case 'ToggleInspector':
      return togglePanel(INSPECTOR_OPEN);
    case 'ToggleSettings':
      return togglePanel(SETTINGS_OPEN);
    case 'ToggleColors':
      return emitToggleColorWheel();
    case 'ToggleUI':
      return toggleChrome();
  }
}
