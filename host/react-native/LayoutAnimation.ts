/** React Native's layout animation, which react-native-web only pretends: the next change of the layout is played. */
import type { LayoutAnimationAnim, LayoutAnimationConfig } from 'react-native';
import { LayoutAnimation as WebLayoutAnimation } from 'react-native-web';
import { onFrameworkWrite, writeNatively } from '../views/frameworkWrites';
import { drawnSpan, glide, type Span, type Way } from '../views/glide';

const CURVES = {
  linear: 'linear',
  easeIn: 'ease-in',
  easeOut: 'ease-out',
  easeInEaseOut: 'ease-in-out',
  keyboard: 'ease-in-out',
  spring: 'cubic-bezier(0.3, 1.6, 0.6, 1)',
};

interface Place {
  parent: HTMLElement;
  x: Span;
  y: Span;
}

interface Motion {
  x: Way;
  y: Way;
  motion: Animation;
}

/**
 * The latest glide of each element, so that a new change can start from where the old one is
 * drawn. Weak keys let removed elements go.
 */
const moving = new WeakMap<HTMLElement, Motion>();
/**
 * The one change being waited for. Only `unwatch` clears it, together with the watch on writes and
 * the frame that ends the wait.
 */
let planned: { config: LayoutAnimationConfig; before: Map<HTMLElement, Place>; done?: () => void } | null = null;
let unwatch = () => {};

/** Where every view lies in its parent, as it is seen: scrolling moves the content of a view. */
function placesNow(): Map<HTMLElement, Place> {
  const places = new Map<HTMLElement, Place>();
  for (const element of document.body.querySelectorAll<HTMLElement>('*')) {
    // Drawings inside a view move with it.
    if (!(element instanceof HTMLElement)) continue;
    const { offsetParent } = element;
    // A child 300 px down in a parent scrolled by 100 lies at 200.
    const x = { at: element.offsetLeft - (offsetParent?.scrollLeft ?? 0), size: element.offsetWidth };
    const y = { at: element.offsetTop - (offsetParent?.scrollTop ?? 0), size: element.offsetHeight };
    places.set(element, { parent: element.parentElement!, x, y });
  }
  return places;
}

function configureNext(config: LayoutAnimationConfig, done?: () => void) {
  unwatch();
  const before = placesNow();
  // A view still under way is seen elsewhere than its layout says. The next motion has to start
  // from the drawn place, or the view would jump.
  for (const [element, place] of before) {
    const running = moving.get(element);
    if (!running) continue;
    place.x = drawnSpan(running.x, running.motion);
    place.y = drawnSpan(running.y, running.motion);
  }
  planned = { config, before, done };
  const stop = onFrameworkWrite(document.body, play);
  // What is rendered for the caller's change is there before the next frame; later ones are none of its business.
  const frame = requestAnimationFrame(() => requestAnimationFrame(() => unwatch()));
  unwatch = () => {
    stop();
    cancelAnimationFrame(frame);
    planned = null;
    unwatch = () => {};
  };
}

function play() {
  if (!planned) return;
  const { config, before, done } = planned;
  const timing = (part?: LayoutAnimationAnim): KeyframeAnimationOptions => ({
    duration: part?.duration ?? config.duration,
    delay: part?.delay,
    easing: CURVES[part?.type ?? 'easeInEaseOut'],
    fill: 'backwards',
  });
  const after = placesNow();
  // Spans are made anew by each measure, so they are compared by their numbers.
  const isSame = (a: Span, b: Span) => a.at === b.at && a.size === b.size;
  const changed = [...after].filter(([element, { x, y }]) => {
    const old = before.get(element);
    return !old || !isSame(old.x, x) || !isSame(old.y, y);
  });
  // Only the top of a removed branch is listed: the parent of an inner element is gone too, and
  // the inner element fades along with it.
  const gone = [...before].filter(([element, { parent }]) => !after.has(element) && after.has(parent));
  // A write that moved nothing leaves the plan standing for a later write, as long as the frames
  // of the wait last.
  if (changed.length === 0 && gone.length === 0) return;
  // From here the plan is used up, so later writes cannot play it again. Its parts were taken out
  // above, since this sets `planned` to null.
  unwatch();

  for (const [element, { parent, x, y }] of changed) {
    const old = before.get(element);
    if (old && config.update) {
      // `old` already holds the drawn place of this motion, so the new glide takes over from
      // there.
      moving.get(element)?.motion.cancel();
      const ways = { x: { from: old.x, to: x }, y: { from: old.y, to: y } };
      moving.set(element, { ...ways, motion: glide(element, ways, timing(config.update)) });
    } else if (!old && config.create && before.has(parent)) {
      // An element whose parent is new as well gets no fade of its own, as it appears with that
      // parent. The empty last frame stands for the element's own opacity, whatever that is.
      element.animate([{ opacity: 0 }, {}], timing(config.create));
    }
  }
  if (config.delete) for (const [element, place] of gone) fadeAway(element, place, timing(config.delete));
  if (done) setTimeout(done, config.duration);
}

/** The framework has let go of the element: it goes where it stood, beneath what takes its place. */
function fadeAway(element: HTMLElement, { parent, x, y }: Place, timing: KeyframeAnimationOptions) {
  writeNatively(() => {
    // A view that is leaving takes no more touches or focus.
    element.inert = true;
    // Places are kept as seen, while absolute ones count from the start of the content: 200 seen
    // in a parent scrolled by 100 is written as 300.
    const place = `left: ${x.at + parent.scrollLeft}px; top: ${y.at + parent.scrollTop}px`;
    element.style.cssText += `; position: absolute; ${place}; width: ${x.size}px; height: ${y.size}px`;
    parent.prepend(element);
  });
  const fading = element.animate([{}, { opacity: 0 }], timing);
  // A cancelled fade removes the element as well; otherwise it would stay in the page, where the
  // framework no longer knows it.
  fading.onfinish = fading.oncancel = () => writeNatively(() => element.remove());
}

const { Presets } = WebLayoutAnimation;

export const LayoutAnimation = {
  ...WebLayoutAnimation,
  configureNext,
  easeInEaseOut: (done?: () => void) => configureNext(Presets.easeInEaseOut, done),
  linear: (done?: () => void) => configureNext(Presets.linear, done),
  spring: (done?: () => void) => configureNext(Presets.spring, done),
};
