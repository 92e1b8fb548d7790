export interface BreakpointQuery<Screen extends string = string> {
  /** The size class of the window. */
  readonly current: Screen;
  up(name: Screen): boolean;
  down(name: Screen): boolean;
  not(name: Screen): boolean;
  between(low: Screen, high: Screen): boolean;
  /** The width at which a size class begins. */
  value(name: Screen): number | undefined;
  greaterThan(name: Screen, width: number): boolean;
  lessThan(name: Screen, width: number): boolean;
}

/** Tests a width against the widths at which size classes begin. An unknown name fails every test. */
export function createBreakpointQuery(width: number, screens: Readonly<Record<string, number>>): BreakpointQuery {
  const descending = Object.entries(screens).sort(([, a], [, b]) => b - a);
  const [current] = descending.find(([, begin]) => begin <= width) ?? descending.at(-1) ?? ['sm'];
  // Comparing with undefined is false, which is the answer for unknown names.
  const begin = (name: string) => screens[name] as number;
  return {
    current,
    up: (name) => width >= begin(name),
    down: (name) => width < begin(name),
    not: (name) => name in screens && name !== current,
    between: (low, high) => width >= begin(low) && width < begin(high),
    value: (name) => screens[name],
    greaterThan: (name, than) => begin(name) > than,
    lessThan: (name, than) => begin(name) < than,
  };
}
