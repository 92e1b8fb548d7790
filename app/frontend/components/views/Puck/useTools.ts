import { type RefObject, useEffect, useEffectEvent } from 'react';
import { TOOL_DRAW, TOOL_NUDGE, TOOL_SELECT, TOOL_TEXT } from '#/lib/canvas/toolModes';
import { useEngine, useVynBoolState, useVynState, type VynEngine } from '#/native-package';
import { onEngineToolMode } from '#/state/canvas/canvasSignals';
import { puckStore, usePuckState } from '#/state/puckStore';
import { TOOL_ENTRIES, toolIndexOf } from './entries';

type ToolMode = Parameters<VynEngine['setToolMode']>[0];

const NUDGE_RADIUS = 120;

/** The engine's tool modes by the ring's entries. Panning is drawing in which one finger moves the view. */
const MODE_OF: Readonly<Record<string, ToolMode>> = {
  pan: TOOL_DRAW,
  text: TOOL_TEXT,
  select: TOOL_SELECT,
  nudge: TOOL_NUDGE,
};
const ENTRY_OF: Readonly<Record<number, string>> = {
  [TOOL_TEXT]: 'text',
  [TOOL_SELECT]: 'select',
  [TOOL_NUDGE]: 'nudge',
};

interface ToolsOptions {
  /** Changes the tool mode of screen and engine; without it the engine's own is set. */
  onToolMode?: (mode: number) => void;
  /** The engine has a tool of the ring that may not be in view. */
  showRing(): void;
  /** Where the highlight comes from when it moves. */
  lastTool: RefObject<number>;
}

/** The tool in hand: what the ring's entries give the engine, and what the ring shows when somebody else gave it. */
export function useTools({ onToolMode, showRing, lastTool }: ToolsOptions) {
  const { getEngine } = useEngine();
  const [activeIndex, setActiveIndex] = usePuckState('activeToolIdx');
  const [isNudging, setNudging] = useVynBoolState('chrome:CanvasController:nudgeToolOn', false);
  const [nudgeRadius, setNudgeRadius] = useVynState('chrome:CanvasController:nudgeRadius', NUDGE_RADIUS);

  function setMode(next: ToolMode) {
    if (onToolMode) onToolMode(next);
    else getEngine()?.setToolMode(next);
  }
  const setPanning = (on: 0 | 1) => getEngine()?.setSingleFingerPan?.(on);
  function apply(key: string) {
    setPanning(key === 'pan' ? 1 : 0);
    if (key in MODE_OF) setMode(MODE_OF[key]);
  }
  function goBackToDrawing() {
    setPanning(0);
    setMode(TOOL_DRAW);
    setActiveIndex(-1);
  }
  /** The tool at that place of the ring, or the pen. */
  function takeAgain(index: number) {
    const key = TOOL_ENTRIES[index]?.key;
    if (!(key in MODE_OF)) return goBackToDrawing();
    setActiveIndex(index);
    apply(key);
  }
  /** A second tap on the tool in hand puts it away. */
  function take(key: string, index: number) {
    if (index === activeIndex) return goBackToDrawing();
    lastTool.current = activeIndex >= 0 ? activeIndex : (index + 1) % TOOL_ENTRIES.length;
    setActiveIndex(index);
    apply(key);
  }

  const followEngine = useEffectEvent((engineMode: number) => {
    setNudging(engineMode === TOOL_NUDGE);
    const active = puckStore.get('activeToolIdx');
    const key = ENTRY_OF[engineMode];
    if (!key) {
      if (engineMode === TOOL_DRAW && TOOL_ENTRIES[active]?.key !== 'pan') setActiveIndex(-1);
      return;
    }
    showRing();
    const index = toolIndexOf(key);
    if (index === active) return;
    lastTool.current = active >= 0 ? active : index;
    setActiveIndex(index);
  });
  useEffect(() => onEngineToolMode((mode) => followEngine(mode)), []);
  useEffect(() => {
    if (isNudging) setNudgeRadius(getEngine()?.getNudgeRadius?.() ?? NUDGE_RADIUS);
  }, [isNudging, setNudgeRadius, getEngine]);

  return {
    activeIndex,
    take,
    takeAgain,
    apply,
    goBackToDrawing,
    startDrawing: () => setMode(TOOL_DRAW),
    isNudging,
    nudgeRadius,
    onNudge(radius: number) {
      getEngine()?.setNudgeRadius?.(radius);
    },
    onNudged(radius: number) {
      getEngine()?.setNudgeRadius?.(radius);
      setNudgeRadius(radius);
    },
  };
}

export type Tools = ReturnType<typeof useTools>;
