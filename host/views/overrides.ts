/**
 * What native views write over the framework's styles, attributes and texts. The framework's value is remembered and
 * comes back when the native one is taken away (null).
 */
import { checkSoon } from '../react-native/layoutEvents';
import { frameworkRounds, writeNatively } from './frameworkWrites';

interface Override {
  under: string;
  /** As asked for, and as the page gives it back. */
  asked: string;
  written: string;
  /** The framework's last round before it was written. */
  round: number;
}

interface Place {
  read(): string;
  /** Gives the value as `read` will. */
  write(value: string): string;
}

const overrides = new WeakMap<Node, Map<string, Override>>();

function put(node: Node, name: string, place: Place, value: string | null) {
  writeNatively(() => {
    const ofNode = overrides.get(node) ?? new Map<string, Override>();
    const known = ofNode.get(name);
    const round = frameworkRounds();
    const untouched = known?.round === round;
    if (untouched && known.asked === value) return;
    const present = untouched ? known.written : place.read();
    const stands = known?.written === present;
    if (value === null) {
      ofNode.delete(name);
      if (known && stands) place.write(known.under);
    } else if (stands && known.asked === value) {
      known.round = round;
    } else {
      const written = place.write(value);
      ofNode.set(name, { under: stands ? known.under : present, asked: value, written, round });
      overrides.set(node, ofNode);
    }
  });
}

export type Styled = HTMLElement | SVGElement;

export function overrideStyle(element: Styled, name: string, value: string | null) {
  const read = () => element.style.getPropertyValue(name);
  const write = (text: string) => {
    element.style.setProperty(name, text);
    return read();
  };
  put(element, name, { read, write }, value);
}

export function overrideAttribute(element: Element, name: string, value: string | null) {
  const read = () => element.getAttribute(name) ?? '';
  const write = (text: string) => {
    if (text) element.setAttribute(name, text);
    else element.removeAttribute(name);
    return text;
  };
  put(element, `@${name}`, { read, write }, value);
}

/** Writes into the text that is there: the framework goes on owning the nodes. */
export function overrideText(element: Element, value: string | null) {
  const first = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode() ?? new Text();
  if (!first.parentNode) {
    if (value === null) return;
    writeNatively(() => element.append(first));
  }
  let text = value;
  for (const node of [...first.parentNode!.childNodes]) {
    if (!(node instanceof Text)) continue;
    put(node, 'text', { read: () => node.data, write: (data) => (node.data = data) }, text);
    // A text that the framework keeps in several pieces stands in the first.
    if (text !== null) text = '';
  }
}

/** An exact size along one axis, whatever the layout around it would make of it. */
export function overrideSize(element: Styled, axis: 'width' | 'height', size: number | null) {
  for (const name of [axis, `min-${axis}`, `max-${axis}`]) {
    overrideStyle(element, name, size === null ? null : `${Math.max(0, size)}px`);
  }
  checkSoon();
}

/** Lengths in dp, angles in degrees; the style's own `transform` stays. */
export type Motion = 'opacity' | 'translateX' | 'translateY' | 'rotate' | 'scale' | 'scaleX' | 'scaleY';

const motions = new WeakMap<Styled, Partial<Record<Motion, number>>>();

export function overrideMotion(element: Styled, name: Motion, value: number | null) {
  if (name === 'opacity') return overrideStyle(element, 'opacity', value === null ? null : String(value));
  const all = motions.get(element) ?? {};
  motions.set(element, all);
  if (value === null) delete all[name];
  else all[name] = value;
  const { translateX, translateY, rotate, scale, scaleX, scaleY } = all;
  if (name === 'translateX' || name === 'translateY') {
    const still = translateX === undefined && translateY === undefined;
    overrideStyle(element, 'translate', still ? null : `${translateX ?? 0}px ${translateY ?? 0}px`);
  } else if (name === 'rotate') {
    overrideStyle(element, 'rotate', rotate === undefined ? null : `${rotate}deg`);
  } else {
    const still = scale === undefined && scaleX === undefined && scaleY === undefined;
    const factor = scale ?? 1;
    overrideStyle(element, 'scale', still ? null : `${factor * (scaleX ?? 1)} ${factor * (scaleY ?? 1)}`);
  }
}
