import { useMemo, useRef, useState } from 'react';
import { toast } from '#/components/ui/app/Toast';
import { getRichTextSource } from '#/lib/richText/sources';
import { useVynJsonState, type VynEngine } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import type { TextHub } from './textTool';
import { editKeyOf, isEditing, TextTool } from './textTool';

/** The text tool of the mounted canvas, and what its editor is to show. */
export function useTextTool(getEngine: () => VynEngine | null, leaveTool: () => void) {
  const [at, setAt] = useVynJsonState<{ x: number; y: number; turn: number } | null>(
    'screen:Canvas:pendingTextPos',
    null,
  );
  const [target, setTarget] = useVynJsonState<number | null>('screen:Canvas:editTarget', null);
  const hub = useRef<TextHub | null>(null);
  hub.current = useCollab().hub;
  const [tool] = useState(
    () =>
      new TextTool({
        getEngine,
        getHub: () => hub.current,
        showEdit: (edit) => {
          setAt(edit.at);
          setTarget(edit.target);
        },
        leaveTool,
        onUnreadableText: () => toast.error("This text can't be edited"),
      }),
  );
  const pillProps = useMemo(
    () => ({
      onTextSubmit: (html: string) => tool.submit(html),
      onTextLiveChange: (html: string) => tool.change(html),
      onTextCancel: () => tool.cancel(),
    }),
    [tool],
  );
  const edit = { target, at };
  return {
    tool,
    pillProps,
    isEditing: isEditing(edit),
    editKey: editKeyOf(edit),
    initialHtml: target === null ? '' : getRichTextSource(target),
  };
}
