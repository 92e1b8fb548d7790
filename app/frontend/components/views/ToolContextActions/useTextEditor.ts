import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { guardDoubleTap } from '#/components/ui/DoubleTapGuard';
import { isEmptyHtml } from '#/lib/richText/isEmptyHtml';
import { getVynData, useVynJsonState, useVynState, useVynStringState } from '#/native-package';
import { type EditorFormatState, NO_FORMAT } from '../PellEditor/editorMessages';
import type { PellEditorHandle } from '../PellEditor/PellEditor';
import { clampEditorHeight } from './barLayout';

/** The card has to be in its place before the keyboard comes. */
const FOCUS_MS = 220;

export interface TextEditorOptions {
  active: boolean;
  /** Another one starts the editor again from `initialHtml`. */
  editKey: number;
  initialHtml: string;
  onLiveChange?: (html: string) => void;
  /** False when the text could not be placed: it stays in the editor. */
  onSubmit: (html: string) => boolean;
  onCancel: () => void;
}

/** One editor page serves all texts of the canvas, one after the other. */
export function useTextEditor(options: TextEditorOptions) {
  const { active, editKey, initialHtml } = options;
  const [firstHtml] = useState(initialHtml);
  const editor = useRef<PellEditorHandle>(null);
  const [html, setHtml, htmlSlot] = useVynStringState('chrome:ToolCtx:html', initialHtml);
  const [format, setFormat] = useVynJsonState<EditorFormatState>('chrome:ToolCtx:selection', NO_FORMAT);
  const [height, setHeight] = useVynState('chrome:ToolCtx:editorH', clampEditorHeight(0));
  const latest = useRef(options);
  const hasFocus = useRef(false);
  useLayoutEffect(() => {
    latest.current = options;
  });

  // Before any further report of the page is heard, lest it be taken for one of the new text.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text follows the typing; only another edit starts anew
  useLayoutEffect(() => {
    if (!active) return;
    editor.current?.setHtml(initialHtml);
    setHtml(initialHtml);
    setFormat(NO_FORMAT);
    // Whoever types goes on typing.
    if (hasFocus.current) editor.current?.focus();
  }, [active, editKey]);

  useEffect(() => {
    if (!active) return;
    const focus = setTimeout(() => {
      hasFocus.current = true;
      editor.current?.focus();
    }, FOCUS_MS);
    return () => {
      clearTimeout(focus);
      hasFocus.current = false;
      editor.current?.blur();
      setHeight(clampEditorHeight(0));
    };
  }, [active, setHeight]);

  const change = useCallback(
    (next: string, byUser: boolean) => {
      setHtml(next);
      if (byUser) latest.current.onLiveChange?.(next);
    },
    [setHtml],
  );
  const actions = useMemo(
    () => ({
      onExec: (command: string) => editor.current?.exec(command),
      onCancel() {
        latest.current.onCancel();
        guardDoubleTap();
      },
      onSubmit() {
        const text = getVynData(htmlSlot);
        if (isEmptyHtml(text)) latest.current.onCancel();
        else if (latest.current.onSubmit(text)) editor.current?.clear();
        // Beneath the buttons lies the canvas.
        guardDoubleTap();
      },
    }),
    [htmlSlot],
  );

  return {
    card: {
      editorRef: editor,
      initialHtml: firstHtml,
      editorHeight: height,
      onChange: change,
      onSelectionChange: setFormat,
      onContentHeightChange: (next: number) => setHeight(clampEditorHeight(next)),
    },
    pill: { ...actions, selection: format, empty: isEmptyHtml(html) },
  };
}
