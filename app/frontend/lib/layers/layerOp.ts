/**
 * One change of a layer, or one item's move in the layer tree, as the people of a room tell it to each other. Here layers
 * and items go by the engine's own ids; on the way they go by names that mean the same on every device.
 */
import type { LayerBlendMode } from './layerModel';

export type LayerOp<Id extends number | string = number> = { layer: Id } & (
  | {
      op: 'create';
      name: string;
      /** The number of layers before it. */
      index: number;
      visible: boolean;
      locked: boolean;
      opacity: number;
      blend: LayerBlendMode;
    }
  | { op: 'remove' }
  | { op: 'rename'; name: string }
  | { op: 'visible'; visible: boolean }
  | { op: 'locked'; locked: boolean }
  | { op: 'opacity'; opacity: number }
  | { op: 'blend'; blend: LayerBlendMode }
  /** Comes from peers only. */
  | { op: 'reorder'; index: number }
  /** `index` among the children of the place it goes to: the layer itself, or a group on it. */
  | { op: 'moveItem'; item: Id; index: number; group?: Id }
);
