/*
 * Lets a row be swiped sideways to uncover a panel on its left or right. A Row object outside
 * React's state holds the one value from which the rest is derived: the finger's way. Touches,
 * sweeps and commands change it through #show, which places the content, paints the panels, moves
 * the bound elements and fills the value slots. After a framework write #show runs again with the
 * same way, to restore what the write may have replaced.
 */
import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import type { NativeEvent } from '#/native-package/views/nativeView';
import type { VynSwipeConfig } from '#/native-package/views/VynSwipeable';
import { valueSlots } from '../slots';
import { easings, run } from './clock';
import { type NativeProps, useElement } from './element';
import { onFrameworkWrite, writeNatively } from './frameworkWrites';
import { overrideMotion, overrideStyle, type Styled } from './overrides';
import { followTouch, SLOP, type Touch, takePress } from './touch';
import { sideways } from './touchability';

interface Attributes {
  config: string;
  command?: string;
  valueOut?: string;
  onWillOpen?: (event: NativeEvent<{ direction: 'left' | 'right'; armed: boolean }>) => void;
  onOpenChange?: (event: NativeEvent<{ open: boolean }>) => void;
}

class Row {
  #root: HTMLElement;
  #attributes: Attributes | null = null;
  #config!: VynSwipeConfig;
  /** The finger's way: positive uncovers the left panel, negative the right one. */
  #way = 0;
  /**
   * Tells where the row rests or is sweeping to, not where a finger holds it.
   */
  #open = false;
  #touch: Touch | null = null;
  #stop = () => {};
  #unwatch: () => void;

  constructor(root: HTMLElement) {
    this.#root = root;
    root.addEventListener('pointerdown', this.#press);
    // The panels are built when the row is first touched.
    this.#unwatch = onFrameworkWrite(root, () => this.#show(this.#way));
  }

  update(attributes: Attributes) {
    const old = this.#attributes;
    this.#attributes = attributes;
    if (attributes.config !== old?.config) this.#config = JSON.parse(attributes.config);
    this.#show(this.#way);
    // A command present at the first update is not obeyed. Of "close:2" only the part before the
    // colon counts; the rest makes a repeated command differ from the last.
    if (old && attributes.command && attributes.command !== old.command) this.#obey(attributes.command.split(':')[0]);
  }

  dispose() {
    this.#root.removeEventListener('pointerdown', this.#press);
    this.#touch?.drop();
    this.#stop();
    this.#unwatch();
  }

  #obey(verb: string) {
    const { leftNatural, rightNatural } = this.#config;
    // Any verb but the two opening ones closes the row.
    this.#sweepTo(verb === 'openLeft' ? leftNatural : verb === 'openRight' ? -rightNatural : 0);
  }

  #press = (press: PointerEvent) => {
    if (this.#touch || !takePress(press)) return;
    // Stays null until the touch has proved to be sideways, so the release of a mere tap moves
    // nothing.
    let start: number | null = null;
    const follow = (event: PointerEvent) => this.#show(start! + event.clientX - press.clientX);
    const touch = followTouch(this.#root, press, {
      move: (event) => {
        if (start === null) {
          const x = Math.abs(event.clientX - press.clientX);
          const y = Math.abs(event.clientY - press.clientY);
          if (Math.max(x, y) <= SLOP) return;
          // A way that is steeper or exactly diagonal is given up for good, which leaves the touch
          // to others such as a scrolling list.
          if (y >= x) {
            touch.drop();
            this.#touch = null;
            return;
          }
          touch.claim();
          // A sweep still running would go on moving the row under the finger. The drag then
          // starts from where the sweep had got to.
          this.#stop();
          start = this.#way;
        }
        follow(event);
      },
      end: (event) => {
        this.#touch = null;
        if (start === null) return;
        // The end may come without an event; the row is then released where it was last shown.
        if (event) follow(event);
        this.#release();
      },
    });
    this.#touch = touch;
  };

  /**
   * Measures of the side that a way uncovers. A way of 0 falls to the right side, which does no
   * harm, as it shows nothing.
   */
  #side(way: number) {
    const { leftNatural, rightNatural, leftThreshold, rightThreshold, leftArmedColor, rightArmedColor } = this.#config;
    return way > 0
      ? { width: leftNatural, threshold: leftThreshold, armedColor: leftArmedColor }
      : { width: rightNatural, threshold: rightThreshold, armedColor: rightArmedColor };
  }

  #isArmed(way: number) {
    const { width } = this.#side(way);
    // Measured on the undamped way. With a width of 112 and an overshoot of 50 it is armed from
    // just above 162.
    return width > 0 && Math.abs(way) > width + this.#config.armOvershoot;
  }

  #release() {
    const way = this.#way;
    // With a left width of 112 and a threshold of 56, a release at 60 opens to 112 and one at 50
    // goes back to 0. An armed release tells onWillOpen and closes instead.
    const { width, threshold } = this.#side(way);
    if (this.#isArmed(way)) {
      const direction = way > 0 ? 'right' : 'left';
      this.#attributes!.onWillOpen?.({ nativeEvent: { direction, armed: true } });
      this.#sweepTo(0);
    } else this.#sweepTo(Math.abs(way) > threshold ? Math.sign(way) * width : 0);
  }

  #sweepTo(goal: number) {
    const from = this.#way;
    this.#stop();
    // Told when the sweep begins, and only if the goal changes the openness. An armed swipe from a
    // closed row therefore reports no opening.
    if (this.#open !== (goal !== 0)) {
      this.#open = goal !== 0;
      this.#attributes!.onOpenChange?.({ nativeEvent: { open: this.#open } });
    }
    this.#stop = run(this.#config.sweepMs, (u) => this.#show(from + (goal - from) * easings.easeOut(u)));
  }

  /**
   * Draws the row for a way and remembers it. It can be called again with the same way, as the
   * outcome depends only on the way, the config and the attributes.
   */
  #show(wanted: number) {
    const { width } = this.#side(wanted);
    // A side without a width is not there.
    const way = width > 0 ? wanted : 0;
    this.#way = way;
    const far = Math.abs(way);
    // The divisor is at least 1, so a friction of 0 neither divides by zero nor speeds the row up.
    // A way of 172 over a width of 112 with a friction of 4 gives 15.
    const beyond = Math.max(0, far - width) / Math.max(1, this.#config.overshootFriction);
    const { valueOut } = this.#attributes!;

    writeNatively(() => {
      const content = this.#find('swipeContent');
      // A row at rest costs the page no transform: there may be many.
      const shift = Math.sign(way) * (Math.min(far, width) + beyond);
      if (content) overrideMotion(content, 'translateX', shift || null);
      this.#paint('swipeLeft', way > 0, way);
      this.#paint('swipeRight', way < 0, way);
      for (const { id, prop, side, inLo, inHi, outLo, outHi, clamp } of this.#config.bindings) {
        const target = this.#find(id);
        if (!target) continue;
        // Side 0 follows the left panel, other values the right one. For an input range of 112 to
        // 162 a way of 137 gives 0.5, halfway between outLo and outHi; without clamp the line goes
        // on beyond both ends.
        const t = (Math.max(0, side === 0 ? way : -way) - inLo) / (inHi - inLo);
        overrideMotion(target, prop, outLo + (outHi - outLo) * (clamp ? Math.min(1, Math.max(0, t)) : t));
      }
      if (valueOut) {
        // Only the damped part beyond the open width is given out, positive on the left and
        // negative on the right; the other side gets 0.
        valueSlots.set(`${valueOut}:lsec`, way > 0 ? beyond : 0);
        valueSlots.set(`${valueOut}:rsec`, way < 0 ? -beyond : 0);
      }
    });
  }

  #paint(id: string, uncovered: boolean, way: number) {
    const panel = this.#find(id);
    if (!panel) return;
    // Hidden unless its own side is being uncovered, so the two panels are not seen together.
    overrideStyle(panel, 'visibility', uncovered ? null : 'hidden');
    const armed = uncovered && this.#isArmed(way);
    overrideStyle(panel, 'background-color', armed ? this.#side(way).armedColor : this.#config.restColor);
  }

  #find(id: string) {
    return this.#root.querySelector<Styled>(`[data-testid="${CSS.escape(id)}"]`);
  }
}

export function VynSwipeable({ ref, style, ...props }: NativeProps & Attributes) {
  const [element, setElement] = useElement(ref);
  const row = useRef<Row>(null);
  useLayoutEffect(() => {
    row.current = new Row(element.current);
    return () => row.current!.dispose();
  }, [element]);
  // Declared after the effect that makes the Row, so a new Row has its config and attributes
  // before a finger can reach it.
  useLayoutEffect(() => row.current!.update(props));
  return <View {...props} ref={setElement} style={[sideways, style]} />;
}
