/** Keeps the browser's own gestures out of the app, and takes files that are dropped on the window. */
import { receiveContent } from '../files';
import { openLink } from '../links';

export const isTextField = (target: EventTarget | null) =>
  target instanceof HTMLElement && target.closest('input, textarea, [contenteditable="true"]') !== null;

let dropped = 0;

async function openDropped(file: File) {
  dropped += 1;
  const uri = `content://dropped/${dropped}/${file.name}`;
  receiveContent(uri, new Uint8Array(await file.arrayBuffer()));
  openLink(uri);
}

export function tameBrowserWindow() {
  document.addEventListener('scroll', keepInPlace, { capture: true, passive: true });
  document.addEventListener('contextmenu', (event) => {
    if (!isTextField(event.target)) event.preventDefault();
  });
  document.addEventListener('dragstart', (event) => event.preventDefault());
  // As on a phone, whoever writes in a web view's page goes on writing there after pressing a button of the app.
  document.addEventListener('mousedown', (event) => {
    if (document.activeElement instanceof HTMLIFrameElement && !isTextField(event.target)) event.preventDefault();
  });
  // A pinch on a touchpad, and the wheel with Ctrl, would zoom the page.
  window.addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  // Without this, a dropped file would replace the app.
  window.addEventListener('dragover', (event) => event.preventDefault());
  window.addEventListener('drop', (event) => {
    event.preventDefault();
    for (const file of event.dataTransfer?.files ?? []) if (/\.vyn$/i.test(file.name)) void openDropped(file);
  });
}

/** The browser scrolls even views that hide their overflow, to bring a focused field into view; a phone never does. */
function keepInPlace({ target }: Event) {
  if (!(target instanceof HTMLElement) || getComputedStyle(target).overflow !== 'hidden') return;
  target.scrollTop = 0;
  target.scrollLeft = 0;
}
