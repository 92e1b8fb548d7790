/*
 * Moves a view by a progress: each property in its description goes from one value to another as
 * the progress runs. The target comes from a prop or from value slots, which are followed without
 * a render. Renders and slot changes both lead to `#aim`, which leaves things alone, starts a run
 * towards the target or starts a loop. Runs pass each step through `#show`, which draws it as
 * overrides on the element and writes it to the slot in `valueOut`, if one is given.
 */
import { useLayoutEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { VynAnimatedViewProps, VynAnimConfig } from '#/native-package/views/VynAnimatedView';
import { valueSlots } from '../slots';
import { easings, onFrame, run } from './clock';
import { type NativeProps, useElement } from './element';
import { type Motion, overrideMotion, overrideStyle } from './overrides';
import { springWay } from './spring';

type Attributes = Omit<VynAnimatedViewProps, 'animConfig'> & { animConfig?: string };

const DURATION_MS = 250;
/** Between two of them a loop moves evenly. */
const LOOP_FRAMES = 24;
/** How long a view's measured place holds: a pen tells hundreds of points a second. */
const PLACE_MS = 200;

/** The style's own origin as [x, y], for the axis that has no pivot. */
function originOf(style: NativeProps['style']): [string, string] {
  const origin = (StyleSheet.flatten(style) as { transformOrigin?: string | (string | number)[] })?.transformOrigin;
  const words = (Array.isArray(origin) ? origin : (origin?.trim().split(/\s+/) ?? [])).map((word) =>
    typeof word === 'number' ? `${word}px` : word,
  );
  const [x = 'center', y = 'center'] = words;
  // CSS takes keywords in either order, so 'top left' is turned into ['left', 'top']. A lone 'top'
  // is turned too and gives ['center', 'top'].
  return /top|bottom/.test(x) || /left|right/.test(y) ? [y, x] : [x, y];
}

function moveTo(element: HTMLElement, props: VynAnimConfig['props'], progress: number) {
  // From 10 to 30 a progress of 0.25 gives 15. The progress is not clamped here, so one beyond 1
  // goes past `to`.
  for (const { p, from, to } of props) overrideMotion(element, p, from + (to - from) * progress);
}

/** Carries one view along its progress. */
class Carrier {
  #element: HTMLElement;
  #attributes: Attributes = {};
  #config: VynAnimConfig | null = null;
  /**
   * What is drawn now, while `#target` is where it is heading; the two differ during a run.
   */
  #progress = 0;
  /** Null while nothing has been aimed at. */
  #target: number | null = null;
  #looping = false;
  #stop = () => {};
  /** Progress of the run under way, by the time in ms; its speed is handed on to a spring. */
  #way: { at(ms: number): number; since: number } | null = null;
  #release: ReturnType<typeof setTimeout> | undefined;
  #mounted = false;
  /** What it has moved, and gives back when a description no longer names it. */
  #moved = new Set<Motion>();
  #unfollow: (() => void)[] = [];
  /** Middle of the view in the window, dp. */
  #place = { x: 0, y: 0, until: 0 };

  constructor(element: HTMLElement) {
    this.#element = element;
  }

  update(attributes: Attributes) {
    const { animConfig, valueOut, progressBind, progressBind2 } = attributes;
    const old = this.#attributes;
    const first = !this.#mounted;
    this.#mounted = true;
    this.#attributes = attributes;
    // The description arrives as JSON text, so a plain comparison finds a change and parsing
    // happens only then. A loop is stopped here because `#aim` leaves a running one alone and
    // would keep the old description.
    if (animConfig !== old.animConfig) {
      if (this.#looping) this.#halt();
      this.#config = animConfig ? JSON.parse(animConfig) : null;
    }
    if (progressBind !== old.progressBind || progressBind2 !== old.progressBind2) {
      this.#unfollowAll();
      for (const slot of [progressBind, progressBind2]) {
        if (slot) this.#unfollow.push(valueSlots.follow(slot, () => this.#aim()));
      }
    }
    // Starting at the target leaves `#aim` nothing to run. Otherwise the first run sets out from
    // 0.
    if (first && attributes.animateMount === false) {
      this.#progress = this.#wanted();
      this.#target = this.#progress;
    }
    this.#placePivot();
    this.#aim();
    // Needed even when no run starts: a new description can place the view differently at the same
    // progress.
    this.#draw();
    if (valueOut && (first || valueOut !== old.valueOut)) valueSlots.set(valueOut, this.#progress);
  }

  dispose() {
    this.#halt();
    this.#unfollowAll();
  }

  #unfollowAll() {
    // `splice` empties the list as it hands it over, so no follower is released twice.
    for (const unfollow of this.#unfollow.splice(0)) unfollow();
  }

  #halt() {
    this.#stop();
    this.#stop = () => {};
    this.#looping = false;
    this.#way = null;
    clearTimeout(this.#release);
    this.#release = undefined;
  }

  #wanted(): number {
    const { progress = 0, progressBind, progressBind2, bindInMin = 0, bindInMax = 1, bindSnap } = this.#attributes;
    if (!progressBind) return progress;
    const value = valueSlots.get(progressBind);
    // Two slots are the x and y of a point: the progress is 1 within the circle and 0 outside.
    if (progressBind2) return Number(this.#isNear(value, valueSlots.get(progressBind2)));
    // With bounds of 100 and 300 a value of 150 gives 0.25, which snaps to 0; values outside the
    // bounds stop at 0 or 1.
    const t = Math.min(1, Math.max(0, (value - bindInMin) / (bindInMax - bindInMin)));
    return bindSnap ? Number(t >= 0.5) : t;
  }

  /** All in physical pixels of the window. */
  #isNear(x: number, y: number): boolean {
    const { bindSelfCenter, bindCx = 0, bindCy = 0, bindRadius = 0 } = this.#attributes;
    if (!bindSelfCenter) return Math.hypot(x - bindCx, y - bindCy) <= bindRadius;
    const now = performance.now();
    if (now > this.#place.until) {
      const { left, top, width, height } = this.#element.getBoundingClientRect();
      this.#place = { x: left + width / 2, y: top + height / 2, until: now + PLACE_MS };
    }
    // The measured middle is in CSS pixels: 100 at a ratio of 2.5 is compared as 250.
    const scale = window.devicePixelRatio;
    return Math.hypot(x - this.#place.x * scale, y - this.#place.y * scale) <= bindRadius;
  }

  #aim() {
    if (!this.#config) {
      this.#halt();
      this.#target = null;
      return;
    }
    if (this.#config.loop) {
      // A loop under way goes on through renders; starting it again would throw it back to 0.
      if (!this.#looping) this.#loop();
      return;
    }
    if (this.#looping) {
      this.#halt();
      this.#target = null;
    }
    const wanted = this.#wanted();
    const { progressBind, bindReleaseMs = 0 } = this.#attributes;
    const falls = progressBind && bindReleaseMs > 0 && wanted === 0 && (this.#target ?? 0) > 0;
    if (falls) {
      // The first fall to 0 sets the timer and further zeros do not push it back. If the target
      // rises again in time, the timer is cleared below and the view never leaves its place.
      this.#release ??= setTimeout(() => {
        this.#release = undefined;
        this.#go(0);
      }, bindReleaseMs);
      return;
    }
    clearTimeout(this.#release);
    this.#release = undefined;
    if (wanted !== this.#target) this.#go(wanted);
  }

  #go(target: number) {
    const { spring, durationMs = DURATION_MS, easing = 'easeInOut' } = this.#config!;
    const from = this.#progress;
    const way = this.#way;
    const now = way && performance.now() - way.since;
    // Progress per second, taken over the next millisecond: an even run from 0 to 1 in 250 ms
    // gains 0.004, which makes 4.
    const speed = way && now !== null ? (way.at(now + 1) - way.at(now)) * 1000 : 0;
    this.#halt();
    this.#target = target;
    // At the target and at rest there is nothing to run; a view passing through it with speed
    // still has to swing out.
    if (from === target && speed === 0) return;

    let at = (ms: number) => from + (target - from) * easings[easing](Math.min(1, ms / durationMs));
    let lasts = durationMs;
    if (spring) {
      const { distanceAt, lasts: rest } = springWay(from - target, speed, spring);
      // The spring counts its distance from the target: from 0.2 towards 1 it sets out at -0.8.
      at = (ms) => target + distanceAt(ms);
      lasts = rest;
    }
    this.#way = { at, since: performance.now() };
    this.#stop = run(lasts, (u) => {
      // The last step shows the exact target and forgets the way, so the next run starts without
      // speed.
      if (u === 1) this.#way = null;
      this.#show(u === 1 ? target : at(u * lasts));
    });
  }

  #loop() {
    this.#halt();
    this.#looping = true;
    this.#progress = 0;
    // With a slot to feed, each frame has to run in the page; otherwise the browser can loop
    // alone.
    if (!this.#attributes.valueOut) {
      this.#stop = this.#leaveToBrowser(this.#config!);
      return;
    }
    const start = performance.now();
    this.#stop = onFrame(() => {
      const { durationMs = DURATION_MS, easing = 'easeInOut' } = this.#config!;
      // The remainder starts each round anew: 600 ms into rounds of 250 ms is 2.4 rounds, so 0.4
      // of the third.
      this.#show(easings[easing](((performance.now() - start) / durationMs) % 1));
    });
  }

  /** Nobody follows this loop: the browser moves the picture of the view, and the page has nothing to do meanwhile. */
  #leaveToBrowser({ durationMs = DURATION_MS, easing = 'easeInOut', props }: VynAnimConfig) {
    // 25 frames make 24 even steps with both ends included. A loose element collects the styles
    // that `moveTo` writes, and these become the keyframe, so the easing already lies in the
    // frames.
    const frames = Array.from({ length: LOOP_FRAMES + 1 }, (_, frame) => {
      const model = document.createElement('div');
      moveTo(model, props, easings[easing](frame / LOOP_FRAMES));
      return Object.fromEntries(Array.from(model.style, (name) => [name, model.style.getPropertyValue(name)]));
    });
    const motion = this.#element.animate(frames, { duration: durationMs, iterations: Infinity });
    return () => {
      // The page has not followed this loop, so its progress is worked out from the animation's
      // clock. It is drawn before the animation is cancelled, or the view would jump back to the
      // styles beneath.
      this.#progress = easings[easing]((Number(motion.currentTime ?? 0) / durationMs) % 1);
      this.#draw();
      motion.cancel();
    };
  }

  #show(progress: number) {
    if (progress === this.#progress) return;
    this.#progress = progress;
    this.#draw();
    if (this.#attributes.valueOut) valueSlots.set(this.#attributes.valueOut, progress);
  }

  /** Without a description the view stays where it is. */
  #draw() {
    if (!this.#config) return;
    const left = this.#moved;
    this.#moved = new Set(this.#config.props.map(({ p }) => p));
    // The new values are written first; then the properties that only the former description named
    // are given back.
    moveTo(this.#element, this.#config.props, this.#progress);
    for (const p of this.#moved) left.delete(p);
    for (const p of left) overrideMotion(this.#element, p, null);
  }

  #placePivot() {
    if (!this.#config) return;
    const { pivotX, pivotY } = this.#config;
    const [x, y] = originOf(this.#attributes.style);
    // An axis without a pivot keeps the style's own origin: pivotX 10 with 'left top' gives '10px
    // top'. With neither pivot the override is taken off.
    const px = (pivot: number | undefined, own: string) => (pivot === undefined ? own : `${pivot}px`);
    const given = pivotX !== undefined || pivotY !== undefined;
    overrideStyle(this.#element, 'transform-origin', given ? `${px(pivotX, x)} ${px(pivotY, y)}` : null);
  }
}

export function VynAnimatedView({ ref, ...attributes }: NativeProps & Attributes) {
  const [element, setElement] = useElement(ref);
  const carrier = useRef<Carrier>(null);

  // Must stand before the next effect: React runs them in order, and `update` needs the carrier
  // made here. Another element gets a new carrier, and the old one stops its run, timer and
  // followers.
  useLayoutEffect(() => {
    carrier.current = new Carrier(element.current);
    return () => carrier.current!.dispose();
  }, [element]);
  // Without a list of dependencies this runs after each render; `update` itself finds out what has
  // changed.
  useLayoutEffect(() => carrier.current!.update(attributes));

  return <View {...attributes} ref={setElement} />;
}
