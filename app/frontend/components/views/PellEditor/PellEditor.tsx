import { type Ref, useEffect, useImperativeHandle, useMemo, useRef } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { VynWebView, type VynWebViewHandle } from '#/native-package';
import { reduceHtml } from '#/native-package/reduceHtml';
import { StyleSheet, usePlivex } from '#/styling';
import type { EditorFormatState, EditorPageMessage } from './editorMessages';
import { buildHtml, type EditorColors } from './editorPage';

export interface PellEditorHandle {
  /** Runs an editing command of the page, such as "bold". */
  exec(command: string, value?: string): void;
  focus(): void;
  blur(): void;
  setHtml(html: string): void;
  clear(): void;
}

export interface PellEditorProps {
  ref?: Ref<PellEditorHandle>;
  /** A new one builds a new page; use `setHtml` for another text. */
  initialHtml?: string;
  placeholder?: string;
  /** `byUser` is false when the app itself gave the text. */
  onChange?: (html: string, byUser: boolean) => void;
  onSelectionChange?: (state: EditorFormatState) => void;
  onFocus?: () => void;
  onBlur?: () => void;
  onContentHeightChange?: (height: number) => void;
  style?: StyleProp<ViewStyle>;
}

/** One page of the editor and what it has been told. */
class EditorPage {
  readonly html: string;
  private seed = 0;
  private isReady = false;
  /** What is asked of the page before it runs. */
  private readonly waiting: string[] = [];

  constructor(
    initialHtml: string,
    placeholder: string,
    private colors: EditorColors,
    private readonly inject: (script: string) => void,
  ) {
    this.html = buildHtml({ initialHtml, placeholder, colors });
  }

  call(operation: keyof PellEditorHandle, ...values: (string | number | null)[]) {
    this.run(
      `window.__editor && window.__editor.${operation}(${values.map((value) => JSON.stringify(value)).join()});`,
    );
  }

  setHtml(html: string) {
    this.seed += 1;
    this.call('setHtml', reduceHtml(html), this.seed);
  }

  clear() {
    this.seed += 1;
    this.call('clear', this.seed);
  }

  recolor(colors: EditorColors) {
    const { text, placeholder } = colors;
    if (text === this.colors.text && placeholder === this.colors.placeholder) return;
    this.colors = colors;
    const set = (name: string, color: string) =>
      `document.documentElement.style.setProperty(${JSON.stringify(name)}, ${JSON.stringify(color)});`;
    this.run(set('--pell-fg', text) + set('--pell-ph', placeholder));
  }

  /** Null for what is unreadable, and for news of a text that has been replaced. */
  read(text: string): EditorPageMessage | null {
    if (!this.isReady) {
      this.isReady = true;
      for (const script of this.waiting.splice(0)) this.inject(script);
    }
    try {
      const message: EditorPageMessage = JSON.parse(text);
      return message.type === 'change' && message.seed !== this.seed ? null : message;
    } catch {
      return null;
    }
  }

  private run(script: string) {
    const whole = `${script} true;`;
    if (this.isReady) this.inject(whole);
    else this.waiting.push(whole);
  }
}

/** The rich-text editor: an editable page in a web view. */
export function PellEditor({ ref, initialHtml = '', placeholder = '', style, ...callbacks }: PellEditorProps) {
  const web = useRef<VynWebViewHandle>(null);
  const { colors } = usePlivex();
  const text = colors.foreground;
  const faint = colors['muted-foreground'];
  // biome-ignore lint/correctness/useExhaustiveDependencies: new colours are set in the page that is there
  const page = useMemo(
    () =>
      new EditorPage(initialHtml, placeholder, { text, placeholder: faint }, (script) =>
        web.current?.injectJavaScript(script),
      ),
    [initialHtml, placeholder],
  );
  useEffect(() => page.recolor({ text, placeholder: faint }), [page, text, faint]);

  useImperativeHandle(
    ref,
    () => ({
      exec: (command, value) => page.call('exec', command, value ?? null),
      focus: () => page.call('focus'),
      blur: () => page.call('blur'),
      setHtml: (html) => page.setHtml(html),
      clear: () => page.clear(),
    }),
    [page],
  );

  const receive = (posted: string) => {
    const message = page.read(posted);
    switch (message?.type) {
      case 'change':
        if (typeof message.html === 'string') callbacks.onChange?.(reduceHtml(message.html), message.byUser);
        break;
      case 'selection':
        if (message.state) callbacks.onSelectionChange?.(message.state);
        break;
      case 'height':
        if (typeof message.height === 'number') callbacks.onContentHeightChange?.(message.height);
        break;
      case 'focus':
        callbacks.onFocus?.();
        break;
      case 'blur':
        callbacks.onBlur?.();
        break;
    }
  };
  return <VynWebView ref={web} html={page.html} onMessage={receive} style={[styles.view, style]} />;
}

const styles = StyleSheet.create({ view: { flex: 1 } });
