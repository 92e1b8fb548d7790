/**
 * `vynPhone`: raises what only a phone can raise, answers for its modules and tells what they were asked. It stands on
 * the page in development, and wherever a program drives the browser.
 */
import { DeviceEventEmitter, NativeModules } from 'react-native';
import { receiveContent } from './files';
import { driveKeyboard } from './keyboard';
import { openLink } from './links';
import { valueSlots } from './slots';

export interface VynPhone {
  /** Native read or write. */
  slot(name: string, value?: number): number;
  /** Any device event. */
  emit(event: string, payload: object): void;
  /** An Error rejects; undefined ends it, and brings back what was removed. */
  answer(module: string, method: string, result: unknown, times?: number): void;
  /** The module itself, to look into it or to stand in for it. */
  module(name: string): Record<string, unknown>;
  /** As on a phone without it. */
  remove(module: string, method?: string): void;
  /** The arguments of the calls so far (of each module the latest thousand). */
  calls(module: string, method?: string): unknown[][];
  /** 0 hides; slides in `ms` (250). */
  keyboard(height: number, ms?: number): void;
  /** `content`: what stands behind a "content://" address. */
  openLink(url: string, content?: Uint8Array): void;
}

declare global {
  interface Window {
    vynPhone: VynPhone;
    /** Runs when the modules are there and the app script is not. */
    vynPhoneSetup?(phone: VynPhone): void | Promise<void>;
  }
}

type Members = Record<string, unknown>;
interface Driven {
  /** The module as the script finds it; what was removed is missing. */
  face: Members;
  /** The same, complete. */
  members: Members;
  answers: Map<string, { result: unknown; times: number }>;
  calls: { method: string; args: unknown[] }[];
}

/** Of each module. They hold whole files: a person's own window keeps none. */
const KEPT_CALLS = 1000;
/** On the page in development, and wherever a program drives the browser. */
export const isDriven = import.meta.env.DEV || navigator.webdriver;
const modules = new Map<string, Driven>();
const registry = NativeModules as Members;

/** Puts a module where the script finds it. Its methods answer promises, unless it is a `sync` one. */
export function offerModule(name: string, implementation: object, { sync = false } = {}) {
  const driven: Driven = { face: {}, members: {}, answers: new Map(), calls: [] };
  for (const [member, value] of Object.entries(implementation)) {
    driven.members[member] = typeof value !== 'function' ? value : drive(driven, member, value, sync);
  }
  Object.assign(driven.face, driven.members);
  modules.set(name, driven);
  registry[name] = driven.face;
}

function drive({ calls, answers }: Driven, method: string, run: (...args: unknown[]) => unknown, sync: boolean) {
  return (...args: unknown[]) => {
    if (isDriven) calls.push({ method, args });
    if (calls.length > KEPT_CALLS) calls.shift();
    const answer = answers.get(method);
    if (!answer) return run(...args);
    answer.times -= 1;
    if (answer.times <= 0) answers.delete(method);
    const { result } = answer;
    if (result instanceof Error && sync) throw result;
    if (result instanceof Error) return Promise.reject(result);
    return sync ? result : Promise.resolve(result);
  };
}

function find(name: string): Driven {
  const driven = modules.get(name);
  if (!driven) throw new Error(`This phone has no module "${name}"`);
  return driven;
}

export const phone: VynPhone = {
  slot(name, value) {
    if (value !== undefined) valueSlots.set(name, value);
    return valueSlots.get(name);
  },
  emit: (event, payload) => DeviceEventEmitter.emit(event, payload),
  answer(module, method, result, times = Number.POSITIVE_INFINITY) {
    const { face, members, answers } = find(module);
    if (!(method in members)) throw new Error(`"${module}" has no method "${method}"`);
    registry[module] = face;
    // One that was removed is there again; one that the page has wrapped stays so.
    face[method] ??= members[method];
    if (result === undefined) answers.delete(method);
    else answers.set(method, { result, times });
  },
  module: (name) => find(name).face,
  remove(module, method) {
    if (method === undefined) delete registry[module];
    else delete find(module).face[method];
  },
  calls: (module, method) =>
    find(module)
      .calls.filter((call) => method === undefined || call.method === method)
      .map((call) => call.args),
  keyboard: driveKeyboard,
  openLink(url, content) {
    if (content) receiveContent(url, content);
    openLink(url);
  },
};

/** For tests: every module answers for itself again and has not been called. */
export function resetModules() {
  for (const [name, { face, members, answers, calls }] of modules) {
    registry[name] = Object.assign(face, members);
    answers.clear();
    calls.length = 0;
  }
}
