/** What an item is besides its shape: seen, locked, see-through, filtered, named, owned. */
import type { Frac, Item, Wire } from '#/native-package/engineTypes';
import { type Context, isUndoable, mayChange } from '../context.ts';
import { withMembers } from '../document/order.ts';
import { valueChange } from '../history/history.ts';
import type { ImageNode, Node } from '../model.ts';

interface Values {
  visible: boolean;
  locked: boolean;
  opacity: Frac;
  imageFilter: number;
}
type Property = keyof Values;

export function createProperties(context: Context) {
  const { drawing, history, events, selection } = context;

  // The filter is stored on an image as `filter`, but its events and history steps call it
  // `imageFilter`; reading and writing both translate the name.
  const read = <P extends Property>(node: Node, property: P) =>
    (property === 'imageFilter' ? (node as ImageNode).filter : node[property as 'visible']) as Values[P];

  // Undo and redo come back through here and not through `set`, so they neither ask for permission
  // again nor record a further step. False means that the item is gone and nothing was written.
  function write<P extends Property>(id: Item, property: P, value: Values[P]) {
    const node = drawing.get(id);
    if (!node) return false;
    drawing.alter(node, { [property === 'imageFilter' ? 'filter' : property]: value });
    events.emit('itemPropertyChanged', { itemId: id, property, value });
    return true;
  }

  function set<P extends Property>(id: Item, property: P, value: Values[P]) {
    const node = drawing.get(id);
    if (!node || !mayChange(context, node) || (property === 'imageFilter' && node.kind !== 'image')) return;
    const before = read(node, property);
    write(id, property, value);
    // The value has been written and told by now even if it is the same as before; an equal value
    // only spares the history a step that would do nothing.
    if (before === value || !isUndoable(context)) return;
    history.record(valueChange(id, property, before, value, (next) => write(id, property, next)));
  }

  const selectedImages = () =>
    selection.nodes().flatMap((node) => withMembers(node).filter((each) => each.kind === 'image'));

  return {
    setVisible: (id: Item, on: boolean) => set(id, 'visible', on),
    setLocked: (id: Item, on: boolean) => set(id, 'locked', on),
    // Clamped to 0..1, so 1.7 becomes 1 and -0.2 becomes 0. NaN has to be stopped first, because
    // `Math.min` and `Math.max` would hand it through.
    setOpacity: (id: Item, opacity: Frac) =>
      Number.isFinite(opacity) && set(id, 'opacity', Math.max(0, Math.min(1, opacity))),
    setImageFilter: (id: Item, code: number) => Number.isFinite(code) && set(id, 'imageFilter', code),

    // The first selected image speaks for all of them, members of selected groups included; -1
    // means that no image is selected.
    selectedFilter: () => (selectedImages()[0] as ImageNode | undefined)?.filter ?? -1,
    setSelectedFilter(code: number) {
      for (const { id } of selectedImages()) set(id, 'imageFilter', code);
    },

    setWire(id: Item, wire: Wire) {
      const node = drawing.get(id);
      if (node && node.wire !== wire) drawing.name(node, wire);
    },
    setOwner(id: Item, owner: string) {
      const node = drawing.get(id);
      if (node && node.owner !== owner) drawing.give(node, owner);
    },
  };
}
