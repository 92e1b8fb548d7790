/** The layer list as the script reads it. */
import type { LayerRecord } from '#/native-package/engineTypes';
import type { Events } from '../events.ts';
import type { Drawing } from './drawing.ts';
import { listed, listedItems } from './listedItems.ts';

/** All but the items, which read as before while the revision stands. */
const recordsOf = (drawing: Drawing): string[] =>
  drawing.layers.map((layer) => {
    const record: Omit<LayerRecord, 'children'> = {
      revision: layer.revision,
      id: layer.id,
      name: layer.name,
      visible: layer.visible,
      locked: layer.locked,
      opacity: layer.opacity,
      blend_mode: layer.blendMode,
      parent_id: 0,
      is_group: false,
      has_erasers: drawing.hasErasers(layer),
      active: layer === drawing.activeLayer,
    };
    return JSON.stringify(record).slice(0, -1);
  });

/** The text of a long list shares its parts with the one before: nothing is copied until somebody reads it. */
export function layersText(drawing: Drawing, detail: boolean): string {
  const records = recordsOf(drawing).map(
    (record, place) => `${record},"children":[${detail ? listedItems(drawing.layers[place].children) : ''}]}`,
  );
  return `[${listed(records)}]`;
}

/** Tells of the list once after each turn in which it has come to read differently. */
export function createLayerList(events: Events, drawing: () => Drawing) {
  let told = '';
  const list = {
    /** While the items are listed too. */
    detail: false,
    changed: () =>
      events.afterTurn('layersChanged', () => {
        const state = `${list.detail}${recordsOf(drawing()).join()}`;
        if (state === told) return null;
        told = state;
        return layersText(drawing(), list.detail);
      }),
    /** Whoever opens the panel hears of the items also when nothing else has changed. */
    tellAgain() {
      told = '';
      list.changed();
    },
  };
  return list;
}
