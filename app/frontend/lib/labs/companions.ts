/** What an apparatus brings along: a stopper for its neck, a stand under it. */
import type { VynEngine } from '#/native-package';
import type { ApparatusAction } from '../../../../apparatus';
import { labItemToWorld } from './geometry';
import { readLabInfo } from './itemInfo';
import { placeApparatus } from './placement';
import { itemUnitScale, type LabItem } from './registry';

type AddingAction = Exclude<ApparatusAction, { type: 'appearance' }>;

/** The new item, in the scale of the piece that it belongs to; 0 = none. */
export async function addCompanion(engine: VynEngine, item: LabItem, { type, action }: AddingAction): Promise<number> {
  const info = readLabInfo(engine, item.id);
  if (!info) return 0;
  const { rotation, flipped } = item.pose;
  const anchors = item.render.anchors.map(({ name }) => ({ name, at: { x: 0, y: 0 } }));
  // The piece knows where things go on itself unmirrored: a mirrored one has all of it the other way round.
  const turned = flipped ? -rotation : rotation;
  const placement = action(item.appearance, { x: 0, y: 0 }, turned, { anchors });
  if (!placement?.type) return 0;
  const unit = itemUnitScale(engine, item, info);
  const pivot = labItemToWorld(item, info, item.render.pivot, unit);
  const side = flipped ? -1 : 1;
  const at = { x: pivot.x + side * placement.x * unit, y: pivot.y + placement.y * unit };
  const added = await placeApparatus(engine, placement.type, at, {
    appearance: { ...placement.appearance, lines: item.appearance.lines },
    rotation: side * (placement.rotation ?? turned),
    flipped,
    unit,
  });
  if (added && type === 'replace') engine.removeItem(item.id);
  return added;
}
