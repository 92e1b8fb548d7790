/*
 * Records what the layer store delivers to a panel, both hidden and open. The store is module
 * state shared by the tests, so they compare with the mirror's current values and don't assume a
 * fresh one.
 */
import { beforeEach, expect, test } from 'vitest';
import { appendNewLayer } from '../lib/layers/layerModel';
import * as store from './layerPanelStore';

let actions: store.LayerAction[];
// Opening and closing flushes what an earlier test left pending; the list is emptied only
// afterwards, so that batch isn't counted.
beforeEach(() => {
  store.setPanelVisible(true);
  store.setPanelVisible(false);
  actions = [];
  store.receiveLayerActions((action) => actions.push(action));
});
const types = () => actions.map((action) => action.type);

test('what is written while the panel is hidden reaches it as one batch', () => {
  for (let id = 1; id <= 10; id++) store.storeLayers((layers) => appendNewLayer(layers, id, `Layer ${id}`));
  store.storeActiveLayerId(7);
  expect(actions).toEqual([]);
  store.setPanelVisible(true);
  // Visibility doesn't change here, so no second batch follows.
  store.setPanelVisible(true);
  expect(types()).toEqual(['FLUSH_DEFERRED', 'BUMP_THUMB_KEY']);
  expect(actions[0]).toMatchObject({ activeLayerId: 7, layers: { length: 10 } });
});

test('a thumbnail request alone flushes too; nothing written delivers nothing', () => {
  store.storeBumpThumbKey();
  store.setPanelVisible(true);
  expect(types()).toEqual(['FLUSH_DEFERRED', 'BUMP_THUMB_KEY']);
  store.setPanelVisible(false);
  // The same list and the same id stop before delivery, so nothing becomes pending.
  store.storeLayers((layers) => layers);
  store.storeActiveLayerId(store.layerMirror.activeLayerId);
  store.setPanelVisible(true);
  expect(actions).toHaveLength(2);
});

test('an open panel hears each change at once', () => {
  store.setPanelVisible(true);
  store.storeActiveLayerId(store.layerMirror.activeLayerId + 1);
  store.storeBumpThumbKey();
  expect(types()).toEqual(['SET_ACTIVE_LAYER', 'BUMP_THUMB_KEY']);
});
