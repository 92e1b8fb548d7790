import { storeBumpThumbKey } from '#/state/layerPanelStore';

const INTERVAL_MS = 350;

let last = -INTERVAL_MS;
let trailing: ReturnType<typeof setTimeout> | undefined;

function refresh() {
  trailing = undefined;
  last = performance.now();
  storeBumpThumbKey();
}

/** Asks for fresh layer thumbnails, at most once per 350 ms: the first request acts at once, the last is never lost. */
export function bumpLayerThumbs() {
  const rest = INTERVAL_MS - (performance.now() - last);
  if (trailing !== undefined) return;
  if (rest <= 0) refresh();
  else trailing = setTimeout(refresh, rest);
}
