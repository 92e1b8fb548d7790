/** Which local id belongs to which wire id. `keep` makes the engine remember it too. */
export function createWires(keep: (local: number, wire: string) => void) {
  const locals = new Map<string, number>();
  const wires = new Map<number, string>();
  return {
    localOf: (wire: string) => locals.get(wire),
    wireOf: (local: number) => wires.get(local),
    all: () => [...locals.keys()],
    record(local: number | undefined, wire: string) {
      if (!local || !(local > 0) || !wire) return;
      wires.set(local, wire);
      locals.set(wire, local);
      keep(local, wire);
    },
    forget(local: number) {
      const wire = wires.get(local);
      wires.delete(local);
      // Another item may have come under the same wire id.
      if (wire !== undefined && locals.get(wire) === local) locals.delete(wire);
    },
    clear() {
      locals.clear();
      wires.clear();
    },
  };
}
