/**
 * The on-screen keyboard: the height it heads for, and how long the slide takes. The view "VynKeyboard" follows it and
 * writes the slots.
 */
export interface KeyboardMove {
  height: number;
  ms: number;
}

const SLIDE_MS = 250;
const listeners = new Set<(move: KeyboardMove) => void>();
let height = 0;
/** Raised by `vynPhone`: only a blur lowers it, not the window without a keyboard. */
let driven = false;

export const getKeyboardHeight = () => height;

export function onKeyboardMove(listener: (move: KeyboardMove) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function move(to: number, ms = SLIDE_MS) {
  if (to === height) return;
  height = to;
  for (const listener of [...listeners]) listener({ height, ms });
}

export function driveKeyboard(to: number, ms?: number) {
  driven = to > 0;
  move(to, ms);
}

function textFieldHasFocus() {
  const field = document.activeElement;
  // The page of a web view keeps its fields to itself.
  if (field instanceof HTMLIFrameElement) return true;
  if (field instanceof HTMLInputElement) return !['button', 'checkbox', 'radio', 'range', 'file'].includes(field.type);
  return field instanceof HTMLTextAreaElement || (field instanceof HTMLElement && field.isContentEditable);
}

/** The part of the layout viewport that the keyboard covers. */
function readWindow() {
  const view = window.visualViewport;
  if (!textFieldHasFocus()) {
    driven = false;
    move(0);
  } else if (!driven && view) {
    move(Math.max(0, Math.round(document.documentElement.clientHeight - view.height - view.offsetTop)));
  }
}

if (typeof window !== 'undefined') {
  window.visualViewport?.addEventListener('resize', readWindow);
  window.visualViewport?.addEventListener('scroll', readWindow);
  // After the event: the field that takes the focus next, or gets it back, keeps the keyboard up.
  for (const event of ['focusin', 'focusout']) document.addEventListener(event, () => setTimeout(readWindow));
}
