/*
 * Shows an HTML text in a sandboxed iframe and carries messages both ways. The text first gets a
 * bridge script and the font put into it, then becomes the frame's document. The page speaks to
 * the app through window messages, which are sorted into app data and notices of lost focus. The
 * app speaks to the page through post, which serves injected scripts and type-ahead alike.
 */
import plexLatin from '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-latin-wght-normal.woff2?url';
import { type Ref, useCallback, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import type { NativeEvent } from '#/native-package/views/nativeView';
import type { NativeProps } from './element';
import { useTypeAhead } from './useTypeAhead';

interface Props extends Omit<NativeProps, 'ref'> {
  ref?: Ref<{ injectJavaScript(script: string): void }>;
  html: string;
  onWebMessage?: (event: NativeEvent<{ data: string }>) => void;
}

/**
 * Stands before the page's own content policy, and runs the app's scripts under it as if the page had brought them. What
 * was typed ahead goes before what has been typed in the page since.
 */
const BRIDGE = `<script>
window.ReactNativeWebView = { postMessage: function (text) { parent.postMessage(String(text), '*'); } };
var typingBegan = null;
addEventListener('focus', function () { typingBegan = null; });
addEventListener('beforeinput', function () {
  typingBegan = typingBegan || getSelection().getRangeAt(0).cloneRange();
}, true);
addEventListener('focusout', function (event) {
  if (!event.relatedTarget && document.hasFocus()) parent.postMessage({ leaves: true }, '*');
});
function takeTyped(text) {
  var selection = getSelection();
  var caret = typingBegan && selection.getRangeAt(0).cloneRange();
  if (caret) selection.setBaseAndExtent(typingBegan.startContainer, typingBegan.startOffset, typingBegan.startContainer, typingBegan.startOffset);
  document.execCommand('insertText', false, text);
  if (caret) selection.setBaseAndExtent(caret.endContainer, caret.endOffset, caret.endContainer, caret.endOffset);
}
addEventListener('message', function (event) {
  if (event.source !== parent) return;
  if (event.data.typed) return takeTyped(event.data.typed);
  var script = document.createElement('script');
  var own = document.querySelector('script[nonce]');
  if (own) script.nonce = own.nonce;
  script.text = event.data;
  document.head.append(script);
  script.remove();
});
</script>`;

/** The page has an origin of its own, to which no server gives files: it gets the packaged font inside its text. */
const FONT_FILE = 'fonts/IBMPlexSans-Variable.ttf';
/**
 * Shared by the web views, so the font is fetched and encoded once.
 */
let font: Promise<string> | undefined;

async function loadFont(): Promise<string> {
  const bytes = await (await fetch(plexLatin)).blob();
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    // A data URL is plain text, so it can replace the font's file name inside the page.
    reader.readAsDataURL(bytes);
  });
}

async function withAssets(html: string): Promise<string> {
  font ??= loadFont();
  // Without the font the system's own stands in.
  const address = await font.catch(() => 'data:,');
  // The bridge goes in only where the page has a bare head tag without attributes. The
  // replacements are functions so that a dollar sign in the inserted text has no special meaning.
  return html.replace('<head>', () => `<head>${BRIDGE}`).replaceAll(FONT_FILE, () => address);
}

export function VynWebView({ ref, html, onWebMessage, ...view }: Props) {
  const frame = useRef<HTMLIFrameElement>(null);
  // Undefined until the first text is ready, and no frame is drawn before that. When html changes,
  // the old page stays until the new text is there.
  const [page, setPage] = useState<string>();
  const receive = useRef(onWebMessage);
  useLayoutEffect(() => {
    receive.current = onWebMessage;
  });

  useEffect(() => {
    let isLatest = true;
    // The work for an older html may finish after that for a newer one, and must not replace it.
    void withAssets(html).then((text) => isLatest && setPage(text));
    return () => {
      isLatest = false;
    };
  }, [html]);

  useEffect(() => {
    const hear = ({ source, data }: MessageEvent) => {
      // The window hears messages from other frames too. A sandboxed page without an origin of its
      // own host can't be told by origin, so the source window is compared.
      if (!source || source !== frame.current?.contentWindow) return;
      // No field of the page has the keyboard any more.
      if (data?.leaves) frame.current.blur();
      else receive.current?.({ nativeEvent: { data: String(data) } });
    };
    window.addEventListener('message', hear);
    return () => window.removeEventListener('message', hear);
  }, []);

  // The frame's origin is opaque and can't be named as a target, hence the star. In the page an
  // object with typed is inserted as text, and other data is run as a script. Without a frame the
  // message is dropped.
  const post = useCallback((message: unknown) => frame.current?.contentWindow?.postMessage(message, '*'), []);
  useImperativeHandle(ref, () => ({ injectJavaScript: post }), [post]);
  useTypeAhead(frame, post);

  return (
    <View {...view}>
      {page !== undefined && <iframe ref={frame} title="Web view" sandbox="allow-scripts" srcDoc={page} style={fill} />}
    </View>
  );
}

const fill = { position: 'absolute', inset: 0, width: '100%', height: '100%', border: 0 } as const;
