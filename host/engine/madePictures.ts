/** Pictures that the engine makes for native views: brush previews and layer thumbnails. */

/** What an `<img>` takes as its source. */
export type Picture = string;

const brushes = new Map<string, Picture>();
const layers = new Map<string, Picture>();
const listeners = new Set<() => void>();

export const brushPicture = (id: string): Picture | undefined => brushes.get(id);
export const layerPicture = (id: string): Picture | undefined => layers.get(id);

function keep(pictures: Map<string, Picture>, id: string, picture: Picture | undefined) {
  if (pictures.get(id) === picture) return;
  if (picture === undefined) pictures.delete(id);
  else pictures.set(id, picture);
  for (const listener of [...listeners]) listener();
}

/** Nothing: the picture is out of date and there is no new one. */
export const setBrushPicture = (id: string, picture: Picture | undefined) => keep(brushes, id, picture);
export const setLayerPicture = (id: string, picture: Picture | undefined) => keep(layers, id, picture);

/** Makes way for new ones; answers whose they were. */
export function dropBrushPictures(): string[] {
  const ids = [...brushes.keys()];
  brushes.clear();
  for (const listener of [...listeners]) listener();
  return ids;
}

/** Hears of every new picture. */
export function onPicture(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
