/*
 * Holds one TextTool for the life of the component and turns its calls into React state. The tool
 * decides what is edited and reports it through showEdit; the editor's input goes back to it
 * through pillProps. Engine and drawing signals reach it by subscriptions that end on unmount.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { toast } from '#/components/ui/app/Toast';
import { useVynJsonState, type VynEngine } from '#/native-package';
import { onDrawingLeft, onEngineReady } from '#/state/canvas/canvasSignals';
import { useCollab } from '#/state/collab/CollabProvider';
import { type EditorStart, isEditing, type TextHub, TextTool } from './textTool';

/** The text tool of the mounted canvas, and what its editor is to show. */
export function useTextTool(getEngine: () => VynEngine | null, leaveTool: () => void) {
  const [at, setAt] = useVynJsonState<{ x: number; y: number } | null>('screen:Canvas:pendingTextPos', null);
  const [target, setTarget] = useVynJsonState<number | null>('screen:Canvas:editTarget', null);
  const [start, setStart] = useState<EditorStart>({ turn: 0, html: '' });
  const hub = useRef<TextHub | null>(null);
  // Refreshed on each render, because the tool is created only once and would otherwise keep the
  // hub of the first render.
  hub.current = useCollab().hub;
  const [tool] = useState(
    () =>
      new TextTool({
        getEngine,
        getHub: () => hub.current,
        showEdit: (edit, next) => {
          // start is the same object when the editor should go on as it is, so its turn, and with
          // it editKey, changes only when the editor begins anew.
          setStart(next);
          setAt(edit.at);
          setTarget(edit.target);
        },
        leaveTool,
        onUnreadableText: () => toast.error("This text can't be edited"),
      }),
  );
  useEffect(() => onEngineReady(() => tool.canvasReplaced()), [tool]);
  useEffect(() => onDrawingLeft(() => tool.drawingLeft()), [tool]);
  const pillProps = useMemo(
    () => ({
      onTextSubmit: (html: string) => tool.submit(html),
      onTextLiveChange: (html: string) => tool.change(html),
      onTextCancel: () => tool.cancel(),
    }),
    [tool],
  );
  return { tool, pillProps, isEditing: isEditing({ target, at }), editKey: start.turn, initialHtml: start.html };
}
