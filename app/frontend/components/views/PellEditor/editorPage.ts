/*
 * Turns a first text, a placeholder and two colours into one HTML string. The text passes through
 * `reduceHtml`, the placeholder is escaped for its attribute, and the colours become CSS
 * variables. The page script is written inline, so the font is the one file the page asks for.
 */
import { reduceHtml } from '#/native-package/reduceHtml';
import { EDITOR_PAGE_SCRIPT } from './editorPageScript';

/**
 * CSS colour values; the page's style rules read them through `--pell-fg` and `--pell-ph`, so
 * setting these anew recolours a running page.
 */
export interface EditorColors {
  text: string;
  placeholder: string;
}

interface EditorPageOptions {
  initialHtml: string;
  placeholder: string;
  colors: EditorColors;
}

/**
 * The ampersand goes first, or those of the later entities would be escaped again: `"<b>` becomes
 * `&quot;&lt;b>`.
 */
const escapeAttr = (text: string) => text.replace(/&/g, '&amp;').replace(/"/g, '&quot;').replace(/</g, '&lt;');

/**
 * The page of the rich-text editor: one editable area. The texts of others are shown in it, so they are reduced to plain
 * formatting, and the page itself loads nothing but its font and runs nothing but its own script.
 */
export function buildHtml({ initialHtml, placeholder, colors }: EditorPageOptions): string {
  // Drawn anew on each call; the policy and the script tag must carry the same value, or the
  // editor's script does not run.
  const nonce = Math.random().toString(36).slice(2);
  // Inline handlers such as `onerror` carry no nonce and stay idle; images fall under
  // `default-src` and are not loaded.
  const policy = `default-src 'none'; style-src 'unsafe-inline'; font-src file: data: asset:; script-src 'nonce-${nonce}'`;
  // The script stands behind the editable element because it looks that up as soon as it runs.
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${policy}">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<style>
:root { --pell-fg: ${colors.text}; --pell-ph: ${colors.placeholder}; }
@font-face {
  font-family: 'IBM Plex Sans';
  src: url('fonts/IBMPlexSans-Variable.ttf');
  font-weight: 100 700;
  font-display: swap;
}
html, body { height: 100%; margin: 0; overflow: hidden; background: transparent; }
body {
  color: var(--pell-fg);
  font: 14px 'IBM Plex Sans', system-ui, -apple-system, 'Segoe UI', Roboto, sans-serif;
  -webkit-touch-callout: none;
  -webkit-user-select: text;
  user-select: text;
  -webkit-tap-highlight-color: transparent;
  touch-action: manipulation;
}
#editor {
  box-sizing: border-box;
  height: 100%;
  overflow-y: auto;
  -webkit-overflow-scrolling: touch;
  padding: 8px 4px;
  outline: none;
  line-height: 1.4;
  overflow-wrap: anywhere;
}
#editor.empty::before {
  content: attr(data-placeholder);
  position: absolute;
  color: var(--pell-ph);
  pointer-events: none;
}
#editor, #editor p, #editor div { unicode-bidi: plaintext; text-align: start; }
#editor[dir=rtl], #editor [dir=rtl] { unicode-bidi: isolate; }
#editor a { direction: ltr; unicode-bidi: isolate; }
#editor > p { margin: 0 0 4px; }
#editor > p:last-child { margin-bottom: 0; }
</style>
</head>
<body>
<div id="editor" contenteditable="true" data-placeholder="${escapeAttr(placeholder)}">${reduceHtml(initialHtml)}</div>
<script nonce="${nonce}">${EDITOR_PAGE_SCRIPT}</script>
</body>
</html>`;
}
