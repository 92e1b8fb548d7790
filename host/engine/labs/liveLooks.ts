/**
 * Apparatus may look different at each angle: while its transform runs, it is shown as the script draws it for the moment.
 * With the release the last look stays.
 */
import type { Cu, Item } from '#/native-package/engineTypes';
import type { Context } from '../context.ts';
import { valueChange } from '../history/history.ts';
import type { ImageNode, Node } from '../model.ts';

type Look = Pick<ImageNode, 'svg' | 'x' | 'y' | 'width' | 'height'>;

const lookOf = ({ svg, x, y, width, height }: ImageNode): Look => ({ svg, x, y, width, height });

export type LiveLooks = ReturnType<typeof createLiveLooks>;

export function createLiveLooks({ drawing, history }: Context) {
  /** How the items looked when the transform began. */
  const before = new Map<Item, Look>();

  const put = (id: Item, look: Look) => {
    const node = drawing.get(id);
    if (node?.kind !== 'image') return false;
    drawing.reshape(node, look);
    return true;
  };

  return {
    /** The item as it stood then. */
    atRest<N extends Node>(node: N): N {
      const look = before.get(node.id);
      return look ? { ...node, ...look } : node;
    },
    show(node: ImageNode, svg: string, frame: { x: Cu; y: Cu; width: Cu; height: Cu }) {
      if (!before.has(node.id)) before.set(node.id, lookOf(node));
      drawing.reshape(node, { svg, ...frame });
    },
    /** In the step that is being made. */
    keep() {
      for (const [id, look] of before) {
        const node = drawing.get(id);
        if (node?.kind === 'image') history.record(valueChange(id, 'look', look, lookOf(node), (to) => put(id, to)));
      }
      before.clear();
    },
    drop() {
      for (const [id, look] of before) put(id, look);
      before.clear();
    },
  };
}
