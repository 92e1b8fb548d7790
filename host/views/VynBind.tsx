/*
 * Writes slot values straight into the DOM beneath a view, without a React render. `VynBind` hands
 * its list as JSON text to a `Binder`, which turns the bindings into entries and follows their
 * slots. A slot change goes through `#goalOf` and `#aim` to `#write`, either at once or step by
 * step while easing. A framework write or a new render leads to `#refresh`, which looks the
 * targets up again and repeats what should be shown.
 */
import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import type { VynBinding } from '#/native-package/views/VynBind';
import { valueSlots } from '../slots';
import { type Output, outputOf } from './binding';
import { easings, run } from './clock';
import { type NativeProps, useElement } from './element';
import { onFrameworkWrite, writeNatively } from './frameworkWrites';
import { overrideAttribute, overrideMotion, overrideSize, overrideStyle, overrideText, type Styled } from './overrides';

const SVG_ATTRIBUTES: Readonly<Record<string, string>> = {
  strokeDashoffset: 'stroke-dashoffset',
  cx: 'cx',
  cy: 'cy',
  d: 'd',
};

/** Writes one property of a target; null gives it back to the framework. */
function writeProperty(target: Styled, prop: VynBinding['prop'], output: Output, numbers: readonly number[] | null) {
  const text = numbers && output.write(numbers);
  const number = numbers ? numbers[0] : null;
  switch (prop) {
    case 'text':
      return overrideText(target, text);
    case 'visible':
      // Only hiding is written. Showing gives the property back, so an element that the framework
      // hides itself stays hidden.
      return overrideStyle(target, 'visibility', text === 'hidden' ? text : null);
    case 'backgroundColor':
      return overrideStyle(target, 'background-color', text);
    case 'color':
      return overrideStyle(target, target instanceof SVGElement ? 'fill' : 'color', text);
    case 'height':
      return overrideSize(target, 'height', number);
    case 'd':
    case 'cx':
    case 'cy':
    case 'strokeDashoffset':
      if (target instanceof SVGElement) overrideAttribute(target, SVG_ATTRIBUTES[prop], text);
      return;
    default:
      return overrideMotion(target, prop, number);
  }
}

interface Entry {
  binding: VynBinding;
  output: Output;
  /** On its way to `goal` while it is eased. */
  shown?: readonly number[];
  goal?: readonly number[];
  /** Undefined until looked up, null when it is not there. */
  target?: Styled | null;
  /**
   * Stays set after the ease has ended, so it must bear being called again then.
   */
  stop?: () => void;
}

const keyOf = ({ target, prop }: VynBinding) => `${prop} ${target}`;
/**
 * Goes by the length of `a`, so both lists must be equally long.
 */
const same = (a: readonly number[], b: readonly number[]) => a.every((number, i) => number === b[i]);

/** Keeps the properties of one view's subtree where its slots want them. */
export class Binder {
  #root: HTMLElement;
  #list = '[]';
  /** By property and target: of two entries for one property the later stands. */
  #entries = new Map<string, Entry>();
  #unfollow: (() => void)[] = [];
  #unwatch: () => void;

  constructor(root: HTMLElement) {
    this.#root = root;
    this.#unwatch = onFrameworkWrite(root, () => this.#refresh());
  }

  bind(list: string) {
    if (list === this.#list) return this.#refresh();
    this.#list = list;
    // Has to come before the entries are swapped, since it stops the eases of the old ones.
    this.#release();
    const before = this.#entries;
    this.#entries = new Map();
    for (const binding of JSON.parse(list) as VynBinding[]) {
      const output = outputOf(binding);
      // An eased property goes on from where it is.
      const shown = binding.tweenMs ? before.get(keyOf(binding))?.shown : undefined;
      if (output) this.#entries.set(keyOf(binding), { binding, output, shown });
    }
    for (const [key, entry] of before) if (!this.#entries.has(key)) this.#write(entry, null);
    // Grouped by slot, so that one change writes all its entries in one go. An entry naming the
    // same slot twice is listed twice; the second time its goal is unchanged and `#follow` skips
    // it.
    const followers = new Map<string, Entry[]>();
    for (const entry of this.#entries.values()) {
      for (const slot of [entry.binding.value, entry.binding.value2]) {
        if (slot !== undefined) followers.set(slot, [...(followers.get(slot) ?? []), entry]);
      }
    }
    for (const [slot, entries] of followers) {
      this.#unfollow.push(valueSlots.follow(slot, () => this.#follow(entries)));
    }
    this.#refresh();
  }

  /** Puts everything back where it belongs, after the framework has written. */
  #refresh() {
    writeNatively(() => {
      for (const entry of this.#entries.values()) {
        // Elements may have come, gone or been replaced since the last lookup.
        entry.target = undefined;
        this.#aim(entry, this.#goalOf(entry));
      }
    });
  }

  dispose() {
    this.#release();
    this.#unwatch();
  }

  #release() {
    for (const unfollow of this.#unfollow.splice(0)) unfollow();
    for (const { stop } of this.#entries.values()) stop?.();
  }

  #follow(entries: readonly Entry[]) {
    writeNatively(() => {
      for (const entry of entries) {
        const goal = this.#goalOf(entry);
        // An unchanged goal is skipped here but not in `#refresh`, where the element may have lost
        // its value.
        if (!entry.goal || !same(entry.goal, goal)) this.#aim(entry, goal);
      }
    });
  }

  #goalOf({ binding: { value, value2 }, output }: Entry) {
    return output.at(valueSlots.get(value), value2 === undefined ? 0 : valueSlots.get(value2));
  }

  /**
   * Jumps when nothing was shown yet, when there is no easing or when the goal is already shown;
   * otherwise eases from the shown value. A goal repeated during an ease only rewrites the current
   * step, so a render doesn't start the ease afresh.
   */
  #aim(entry: Entry, goal: readonly number[]) {
    const { tweenMs = 0, tweenSnap = 0 } = entry.binding;
    const from = entry.shown;
    if (!from || tweenMs <= 0 || same(from, goal)) {
      entry.stop?.();
      entry.goal = goal;
      return this.#write(entry, goal);
    }
    // Still on the same way.
    if (entry.goal && same(entry.goal, goal)) return this.#write(entry, from);
    entry.stop?.();
    entry.goal = goal;
    const stop = run(tweenMs, (u) => {
      // Reckoned from the start value, not from the last step: between 0 and 100 an eased half
      // gives 50.
      const now = from.map((number, i) => number + (goal[i] - number) * easings.easeOut(u));
      // With a snap of 0.5 and a goal of 100, a step at 99.6 ends the ease on exactly 100. A snap
      // of 0 doesn't end it early, as the comparison is strict.
      const near = now.every((number, i) => Math.abs(goal[i] - number) < tweenSnap);
      // `stop` is assigned when `run` returns, so a step this near must not come before that.
      if (near) stop();
      this.#write(entry, near || u === 1 ? goal : now);
    });
    entry.stop = stop;
  }

  #write(entry: Entry, numbers: readonly number[] | null) {
    // Kept even when the target is missing, so that one mounted later gets the current step.
    if (numbers) entry.shown = numbers;
    writeNatively(() => {
      const target = this.#find(entry);
      if (target) writeProperty(target, entry.binding.prop, entry.output, numbers);
    });
  }

  #find(entry: Entry): Styled | null {
    const id = entry.binding.target;
    if (id === 'self') return this.#root;
    // A failed lookup is kept as null and not repeated until `#refresh` clears it.
    if (entry.target === undefined) {
      const name = CSS.escape(id);
      entry.target = this.#root.querySelector<Styled>(`[data-testid="${name}"], #${name}`);
    }
    return entry.target;
  }
}

export function VynBind({ bindings, ref, ...view }: NativeProps & { bindings: string }) {
  const [element, setElement] = useElement(ref);
  const binder = useRef<Binder>(null);

  // Effects run in the order they stand, so the binder exists before the first `bind`. A new
  // element gets a new binder.
  useLayoutEffect(() => {
    binder.current = new Binder(element.current);
    return () => binder.current!.dispose();
  }, [element]);
  // After each render, since the framework may have written over it.
  useLayoutEffect(() => binder.current!.bind(bindings));

  return <View {...view} ref={setElement} />;
}
