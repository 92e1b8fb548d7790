/**
 * The two series of local ids. They run for the life of the process, across engines and documents: the script keeps maps
 * by id for the whole run, so no id is ever given twice.
 */
const LARGEST = 2 ** 31;

function createSeries() {
  let next = 1;
  return {
    peek: () => next,
    take: () => next++,
    /** An id that a document or a peer has used is not given again. */
    skip(id: unknown) {
      if (typeof id === 'number' && Number.isInteger(id) && id >= next && id <= LARGEST) next = id + 1;
    },
  };
}

export const itemIds = createSeries();
export const layerIds = createSeries();

const LOCAL_WIRE = 'host-init-';

/** The wire id of an item that nobody has named yet. */
export const localWire = (id: number) => LOCAL_WIRE + id;

/** Such a wire id may come back from a document or a room: a new item must not end up with the same one. */
export function skipWire(wire: string) {
  if (wire.startsWith(LOCAL_WIRE)) itemIds.skip(Number(wire.slice(LOCAL_WIRE.length) || Number.NaN));
}
