import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import { type NativeProps, useElement } from './element';

interface Frame {
  at: number;
  size: number;
}

const DURATION_MS = 220;
/** The curve of "easeInOut". */
const EASE = 'cubic-bezier(0.65, 0, 0.35, 1)';
/** Across the axis nothing is cut off. */
const FAR = '-10000px';

const mix = (from: Frame, to: Frame, t: number): Frame => ({
  at: from.at + (to.at - from.at) * t,
  size: from.size + (to.size - from.size) * t,
});

/** Draws the direct children from where they were to where the layout has put them. */
class Glide {
  #root: HTMLElement;
  #frames = new Map<HTMLElement, { from: Frame; to: Frame; motion?: Animation }>();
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
      const to: Frame =
        this.axis === 'x'
          ? { at: child.offsetLeft, size: child.offsetWidth }
          : { at: child.offsetTop, size: child.offsetHeight };
      const known = this.#frames.get(child);
      if (known && known.to.at === to.at && known.to.size === to.size) continue;
      // A child that is new to a standing layout opens from nothing.
      const from = known ? this.#drawn(known) : { at: to.at, size: this.#started ? 0 : to.size };
      known?.motion?.cancel();
      this.#frames.set(child, { from, to, motion: this.#started ? this.#play(child, from, to) : undefined });
    }
    this.#started = true;
  }

  #drawn({ from, to, motion }: { from: Frame; to: Frame; motion?: Animation }): Frame {
    const progress = motion?.effect?.getComputedTiming().progress;
    return typeof progress === 'number' ? mix(from, to, progress) : to;
  }

  /** Cut by the moving edge alone: a child that cuts off its own content would hide at once what is closing. */
  #play(child: HTMLElement, from: Frame, to: Frame) {
    const shift = `${from.at - to.at}px`;
    const cut = `${to.size - from.size}px`;
    const [start, end] =
      this.axis === 'x'
        ? [
            { translate: shift, clipPath: `inset(${FAR} ${cut} ${FAR} 0px)`, overflow: 'visible' },
            { translate: '0px', clipPath: `inset(${FAR} 0px ${FAR} 0px)`, overflow: 'visible' },
          ]
        : [
            { translate: `0px ${shift}`, clipPath: `inset(0px ${FAR} ${cut} ${FAR})`, overflow: 'visible' },
            { translate: '0px 0px', clipPath: `inset(0px ${FAR} 0px ${FAR})`, overflow: 'visible' },
          ];
    return child.animate([start, end], { duration: this.durationMs, easing: EASE });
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
