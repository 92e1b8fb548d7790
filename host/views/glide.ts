/** Motion between two layouts: a view is drawn on its way while the layout around it already stands. */

/** Where an element lies along one axis. */
export interface Span {
  at: number;
  size: number;
}

export interface Way {
  from: Span;
  to: Span;
}

/** Nothing is cut off there. */
const FAR = '-10000px';

/** What is cut off before and behind the element: the moving edge only. */
function cuts(way: Way | undefined, remaining: number) {
  const growth = way ? way.to.size - way.from.size : 0;
  return growth ? ['0px', `${growth * remaining}px`] : [FAR, FAR];
}

/** By shift and clip. A view that cuts off its own content doesn't meanwhile: it would hide at once what is closing. */
export function glide(element: HTMLElement, ways: { x?: Way; y?: Way }, options: KeyframeAnimationOptions): Animation {
  const frame = (remaining: number) => {
    const shift = (way?: Way) => `${way ? (way.from.at - way.to.at) * remaining : 0}px`;
    const [left, right] = cuts(ways.x, remaining);
    const [top, bottom] = cuts(ways.y, remaining);
    return {
      translate: `${shift(ways.x)} ${shift(ways.y)}`,
      clipPath: `inset(${top} ${right} ${bottom} ${left})`,
      overflow: 'visible',
    };
  };
  return element.animate([frame(1), frame(0)], options);
}

/** Where it is drawn at this moment. */
export function drawnSpan({ from, to }: Way, motion: Animation | undefined): Span {
  const progress = motion?.effect?.getComputedTiming().progress;
  if (typeof progress !== 'number') return to;
  const mix = (a: number, b: number) => a + (b - a) * progress;
  return { at: mix(from.at, to.at), size: mix(from.size, to.size) };
}
