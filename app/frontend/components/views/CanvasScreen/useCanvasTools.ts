/*
 * Keeps one tool mode in shared state and in the engine, and ties the selection and the text
 * editor to it. A pick by the user goes through switchTool, which sets the mode and then closes
 * whatever the new mode does not own. Engine events come the other way: onEngineEvent passes them
 * to the handler with one fixed target object, whose callbacks write the same state or call the
 * text tool. An effect turns mode, edit and selection count into slot values.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { OpenRef } from '#/components/ui/contextMenu/hold';
import { TOOL_DRAW, TOOL_SELECT, TOOL_TEXT } from '#/lib/canvas/toolModes';
import {
  type EngineEventName,
  getVynValue,
  setVynValue,
  useVynJsonState,
  useVynState,
  type VynEngine,
} from '#/native-package';
import { TCX_PILL_DRAW, TCX_PILL_SELACT, TCX_PILL_SELMODE, TCX_PILL_TEXT, TCX_SEL_COUNT } from '#/state/canvas/uiSlots';
import { type CanvasEventTarget, handleCanvasEngineEvent } from './engineEvents';
import { useSelection } from './useSelection';
import { useTextTool } from './useTextTool';

type ToolMode = Parameters<VynEngine['setToolMode']>[0];

/** The tool in hand, what it has selected or is writing, and the engine's events about it. */
export function useCanvasTools(getEngine: () => VynEngine | null) {
  const [toolMode, setToolMode, toolModeSlot] = useVynState('screen:Canvas:toolMode', TOOL_DRAW);
  const [activeBrushId, setActiveBrushId] = useVynJsonState<string | null>('screen:Canvas:activeBrushId', null);
  const getToolMode = useCallback(() => getVynValue(toolModeSlot), [toolModeSlot]);
  const takeTool = useCallback(
    (mode: number) => {
      setToolMode(mode);
      getEngine()?.setToolMode(mode as ToolMode);
    },
    [getEngine, setToolMode],
  );
  const selection = useSelection(getEngine);
  // The text tool leaves through takeTool, not switchTool, so leaving does not call back into
  // text.tool.end().
  const text = useTextTool(getEngine, () => takeTool(TOOL_DRAW));

  /** What the user picks a tool with. */
  const switchTool = useCallback(
    (mode: number) => {
      takeTool(mode);
      // end() keeps what was typed and, unlike submit() or cancel(), does not call leaveTool,
      // which would put the mode just picked back to TOOL_DRAW.
      if (mode !== TOOL_TEXT) text.tool.end();
      if (mode !== TOOL_SELECT) selection.clear();
    },
    [takeTool, text.tool, selection.clear],
  );

  const { count } = selection;
  // At most one of the four pills is 1. TOOL_SELECT with a count of 2 lights only TCX_PILL_SELACT;
  // TOOL_TEXT without an open edit lights none.
  useEffect(() => {
    setVynValue(TCX_PILL_DRAW, toolMode === TOOL_DRAW ? 1 : 0);
    setVynValue(TCX_PILL_TEXT, toolMode === TOOL_TEXT && text.isEditing ? 1 : 0);
    setVynValue(TCX_PILL_SELMODE, toolMode === TOOL_SELECT && count === 0 ? 1 : 0);
    setVynValue(TCX_PILL_SELACT, toolMode === TOOL_SELECT && count > 0 ? 1 : 0);
    setVynValue(TCX_SEL_COUNT, count);
  }, [toolMode, text.isEditing, count]);

  const pasteMenu: OpenRef = useRef(null);
  // Built once, so it holds on to the first render's functions. Whatever changes later must be
  // read at the call, as pasteMenu.current is.
  const [target] = useState<CanvasEventTarget>(() => ({
    getEngine,
    getToolMode,
    // Not sent back: the engine has it already.
    setToolModeFromEngine: setToolMode,
    setActiveBrushId,
    setSelection: selection.show,
    openPasteMenu: (x, y) => pasteMenu.current?.(x, y),
    onTextTap: (tap) => text.tool.tap(tap),
    onHistory: () => text.tool.followHistory(),
  }));
  const onEngineEvent = useCallback(
    (name: EngineEventName, payload: string) => handleCanvasEngineEvent(target, name, payload),
    [target],
  );

  return { activeBrushId, toolMode, getToolMode, setToolMode, switchTool, selection, text, pasteMenu, onEngineEvent };
}
