import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import { type NativeProps, useElement } from './element';
import { drawnSpan, glide, type Span, type Way } from './glide';

const DURATION_MS = 220;
/** The curve of "easeInOut". */
const EASE = 'cubic-bezier(0.65, 0, 0.35, 1)';
/** Draws the direct children from where they were to where the layout has put them. */
class Glide {
  #root: HTMLElement;
  #frames = new Map<HTMLElement, Way & { motion?: Animation }>();
  #started = false;
  #sizes = new ResizeObserver(() => this.#check());
  axis: 'x' | undefined;
  durationMs = DURATION_MS;

  constructor(root: HTMLElement) {
    this.#root = root;
  }

  /** After each render: the children may be others. */
  watch() {
    for (const child of this.#root.children) this.#sizes.observe(child);
    for (const child of this.#frames.keys()) if (child.parentNode !== this.#root) this.#frames.delete(child);
  }

  dispose() {
    this.#sizes.disconnect();
  }

  /** Runs after the layout and before the page is drawn. */
  #check() {
    for (const child of this.#root.children as Iterable<HTMLElement>) {
      const to: Span =
        this.axis === 'x'
          ? { at: child.offsetLeft, size: child.offsetWidth }
          : { at: child.offsetTop, size: child.offsetHeight };
      const known = this.#frames.get(child);
      if (known && known.to.at === to.at && known.to.size === to.size) continue;
      // A child that is new to a standing layout opens from nothing.
      const from = known ? drawnSpan(known, known.motion) : { at: to.at, size: this.#started ? 0 : to.size };
      known?.motion?.cancel();
      this.#frames.set(child, { from, to, motion: this.#started ? this.#play(child, { from, to }) : undefined });
    }
    this.#started = true;
  }

  #play(child: HTMLElement, way: Way) {
    return glide(child, { [this.axis ?? 'y']: way }, { duration: this.durationMs, easing: EASE });
  }
}

export function VynAccordion({ durationMs, axis, ref, ...view }: NativeProps & { durationMs?: number; axis?: 'x' }) {
  const [element, setElement] = useElement(ref);
  const glide = useRef<Glide>(null);
  useLayoutEffect(() => {
    glide.current = new Glide(element.current);
    return () => glide.current!.dispose();
  }, [element]);
  useLayoutEffect(() => {
    glide.current!.axis = axis;
    glide.current!.durationMs = durationMs ?? DURATION_MS;
    glide.current!.watch();
  });
  return <View {...view} ref={setElement} />;
}
