/** One finger from its press until it is lifted or taken away. */

/** A finger that has not gone farther is still tapping, dp. */
export const SLOP = 8;

/** Of nested views the innermost that accepts a touch owns it. */
const owned = new WeakSet<PointerEvent>();

export function takePress(press: PointerEvent): boolean {
  if (owned.has(press) || (press.pointerType === 'mouse' && press.button !== 0)) return false;
  owned.add(press);
  return true;
}

/** Maps window coordinates into a view's own frame, through every transform above the probe, which lies at its origin. */
export function frameOf(probe: SVGSVGElement) {
  const matrix = probe.getScreenCTM()?.inverse();
  return ({ clientX, clientY }: { clientX: number; clientY: number }) =>
    new DOMPoint(clientX, clientY).matrixTransform(matrix);
}

export interface Follower {
  move(event: PointerEvent): void;
  /** Null: the touch was taken away. */
  end(event: PointerEvent | null): void;
}

export interface Touch {
  /** From now on the touch is this view's alone: buttons under the finger are no longer pressed. */
  claim(): void;
  /** Stops following, without an end. */
  drop(): void;
}

export function followTouch(element: HTMLElement, press: PointerEvent, { move, end }: Follower): Touch {
  const { pointerId } = press;
  const over = new AbortController();
  const options = { signal: over.signal, capture: true };
  let claimed = false;

  const finish = (event: PointerEvent | null) => {
    if (over.signal.aborted) return;
    over.abort();
    if (claimed) swallowClick();
    end(event);
  };
  const ofThisTouch = (listener: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pointerId) listener(event);
  };

  window.addEventListener(
    'pointermove',
    ofThisTouch((event) => {
      // A mouse button released where the page could not see it.
      if (event.pointerType === 'mouse' && event.buttons === 0) finish(null);
      else move(event);
    }),
    options,
  );
  window.addEventListener('pointerup', ofThisTouch(finish), options);
  window.addEventListener(
    'pointercancel',
    ofThisTouch(() => finish(null)),
    options,
  );
  element.addEventListener(
    'lostpointercapture',
    ofThisTouch((event) => {
      if (event.target === element) finish(null);
    }),
    options,
  );
  window.addEventListener('blur', (event) => event.target === window && finish(null), options);

  return {
    claim() {
      if (claimed || over.signal.aborted) return;
      claimed = true;
      try {
        element.setPointerCapture(pointerId);
      } catch {
        // The finger was lifted in this very moment: its end is on the way.
      }
      cancelPresses();
    },
    drop: () => over.abort(),
  };
}

/** react-native-web ends the press of a button when an element around it loses the focus. */
function cancelPresses() {
  document.body.dispatchEvent(new FocusEvent('blur'));
}

/** The browser still makes a click of a drag that ends where it began. */
function swallowClick() {
  const over = new AbortController();
  const options = { signal: over.signal, capture: true };
  const swallow = (event: Event) => {
    event.stopPropagation();
    event.preventDefault();
    over.abort();
  };
  window.addEventListener('click', swallow, options);
  window.addEventListener('pointerdown', () => over.abort(), options);
  setTimeout(() => over.abort(), 100);
}
