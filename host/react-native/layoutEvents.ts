/**
 * react-native-web reports a layout only when the size of a view changes. React Native also reports a view whose place
 * in its parent changed, and never the same layout twice.
 *
 * react-native-web keeps the `onLayout` of a view as a property of its element. Standing in for that property tells
 * which elements to watch, whatever component they come from.
 */
import { UIManager } from 'react-native-web';
import { onFrameworkWrite } from '../views/frameworkWrites';

const HANDLER = '__reactLayoutHandler';

interface LayoutEvent {
  nativeEvent: { layout: { x: number; y: number; width: number; height: number } };
  timeStamp: number;
}
type Handler = (event: LayoutEvent) => void;

interface Watch {
  handler: Handler;
  /** What react-native-web calls in place of the handler. */
  report: Handler;
  reported?: string;
  place?: string;
}

const watched = new Map<HTMLElement, Watch>();
let checking = false;

function placeOf(element: HTMLElement) {
  return `${element.offsetLeft},${element.offsetTop}`;
}

function checkPlaces() {
  checking = false;
  const moved: [HTMLElement, Watch][] = [];
  for (const [element, watch] of watched) {
    if (!element.isConnected) {
      watched.delete(element);
      continue;
    }
    const place = placeOf(element);
    // The first layout comes from react-native-web itself.
    if (watch.place !== undefined && watch.place !== place) moved.push([element, watch]);
    watch.place = place;
  }
  for (const [element, watch] of moved) {
    UIManager.measure(element as never, (x, y, width, height) => {
      watch.report({ nativeEvent: { layout: { x, y, width, height } }, timeStamp: Date.now() });
    });
  }
}

/** Call when a layout may have changed. */
export function checkSoon() {
  if (checking || watched.size === 0) return;
  checking = true;
  // After the frame, when reading places costs no layout of its own.
  requestAnimationFrame(() => setTimeout(checkPlaces));
}

function watch(element: HTMLElement, handler: Handler) {
  const known = watched.get(element);
  if (known) {
    known.handler = handler;
    return;
  }
  const entry: Watch = {
    handler,
    report(event) {
      const { x, y, width, height } = event.nativeEvent.layout;
      const layout = `${x},${y},${width},${height}`;
      if (entry.reported === layout) return;
      entry.reported = layout;
      entry.handler(event);
    },
  };
  watched.set(element, entry);
  checkSoon();
}

if (typeof document !== 'undefined') {
  Object.defineProperty(HTMLElement.prototype, HANDLER, {
    configurable: true,
    get(this: HTMLElement) {
      return watched.get(this)?.report;
    },
    set(this: HTMLElement, handler: Handler | undefined) {
      if (typeof handler === 'function') watch(this, handler);
      else watched.delete(this);
    },
  });
  // Motion of native views changes no layout; whatever else moves a view without changing the page's elements (fonts,
  // pictures, the window) changes a size somewhere.
  onFrameworkWrite(document, checkSoon);
  window.addEventListener('resize', checkSoon);
  document.addEventListener('load', checkSoon, true);
  document.fonts.addEventListener('loadingdone', checkSoon);
}
