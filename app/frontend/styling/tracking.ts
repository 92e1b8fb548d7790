import type { TokenStore } from './tokens';

/** The text key of one read: "colors.text", or with a call's arguments 'breakpoint.up(["lg"])'. */
export type TokenPath = string;

/** Every token that a component read, with the value it saw. */
export type TokenReads = Map<TokenPath, unknown>;

const TRACKED_CALLS = new Set([
  ...['up', 'down', 'not', 'between', 'value', 'greaterThan', 'lessThan'].map((test) => `breakpoint.${test}`),
  ...['vw', 'vh', 'calc', 'rem'],
]);

type Members = Record<string, unknown>;
const isRecord = (value: unknown): value is Members =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A view of the store, or of a record inside it, that notes each value read. */
export function createTrackingProxy<T extends object>(record: T, reads: TokenReads, prefix = ''): T {
  const note = (path: TokenPath, value: unknown) => {
    // The first value stays: the component's subscription refreshes the known ones before each render.
    if (!reads.has(path)) reads.set(path, value);
    return value;
  };
  return new Proxy(record, {
    get(target, name) {
      const value: unknown = Reflect.get(target, name);
      if (typeof name === 'symbol') return value;
      const path = prefix + name;
      if (isRecord(value)) return createTrackingProxy(value, reads, `${path}.`);
      if (typeof value === 'function' && TRACKED_CALLS.has(path)) {
        return (...args: unknown[]) => note(`${path}(${JSON.stringify(args)})`, value(...args));
      }
      return note(path, value);
    },
  });
}

/** What a recorded read gives in another store. */
export function getDepValue(store: TokenStore, path: TokenPath): unknown {
  const call = path.indexOf('(');
  const names = (call < 0 ? path : path.slice(0, call)).split('.');
  const value = names.reduce<unknown>((record, name) => (record as Members | undefined)?.[name], store);
  if (call < 0) return value;
  return (value as (...args: unknown[]) => unknown)(...JSON.parse(path.slice(call + 1, -1)));
}
