/** Pictures and SVG items. */
import type { Cu, Frac, Item, Rad } from '#/native-package/engineTypes';
import { readFile } from '../../files.ts';
import { type Context, isUndoable, mayChange } from '../context.ts';
import { pictureSize } from '../document/bearablePicture.ts';
import { valueChange } from '../history/history.ts';
import type { LiveLooks } from '../labs/liveLooks.ts';
import type { ImageNode, Node } from '../model.ts';
import type { Moves } from './moves.ts';
import { addOnTop } from './presence.ts';
import { reportTouched } from './reports.ts';

/** A piece of apparatus. Its SVG is always drawn on this device, from the source: none is read from a file or a peer. */
export const isLab = (src: string) => src.startsWith('lab://');

interface Frame {
  x: Cu;
  y: Cu;
  width: Cu;
  height: Cu;
}
/** A point of a box, as fractions of its sides. */
type Anchor = [x: Frac, y: Frac];

/** The box of a new size whose `to` point lies where the `from` point of the node lies now. */
function reframed(node: ImageNode, width: Cu, height: Cu, from: Anchor, to: Anchor): Frame {
  const cos = Math.cos(node.rotation);
  const sin = Math.sin(node.rotation);
  const mirror = node.mirrorY ? -1 : 1;
  const offset = ([ax, ay]: Anchor, w: Cu, h: Cu) => {
    const x = (ax - 0.5) * w;
    const y = (ay - 0.5) * h * mirror;
    return { x: x * cos - y * sin, y: x * sin + y * cos };
  };
  const held = offset(from, node.width, node.height);
  const next = offset(to, width, height);
  return {
    x: node.x + node.width / 2 + held.x - next.x - width / 2,
    y: node.y + node.height / 2 + held.y - next.y - height / 2,
    width,
    height,
  };
}

function groupsAround({ parent }: Pick<Node, 'parent'>): Item[] {
  return parent ? [parent.id, ...groupsAround(parent)] : [];
}

export function createImages(context: Context, looks: LiveLooks, moves: Pick<Moves, 'touched'>) {
  const { drawing, maker, history, events, pictures, view, mode } = context;
  /** Lab items that were made while nobody listened. */
  let unheard: { src: string; itemId: Item }[] = [];

  const imageOf = (id: Item): ImageNode | null => {
    const node = drawing.get(id);
    return node?.kind === 'image' && mayChange(context, node) ? node : null;
  };

  function askForSvg(node: ImageNode) {
    if (!isLab(node.src) || node.svg) return;
    const request = { src: node.src, itemId: node.id };
    if (events.hasListener()) events.emit('labSvgRequested', request);
    else unheard.push(request);
  }

  /** Apparatus is drawn anew after an edit of it: that joins the edit, and is no step of its own. */
  function refine(node: ImageNode, fields: Partial<ImageNode>) {
    const id = node.id;
    const before = Object.fromEntries(Object.keys(fields).map((name) => [name, node[name as keyof ImageNode]]));
    const put = (values: object) => {
      const image = drawing.get(id);
      if (image?.kind !== 'image') return false;
      drawing.reshape(image, values);
      reportTouched(context, [image]);
      return true;
    };
    drawing.reshape(node, fields);
    if (!isUndoable(context)) return;
    const change = valueChange<object>(id, Object.keys(fields).join(), before, fields, put);
    if (history.isEditing(id)) history.record(change);
    else history.amend(change, groupsAround(node));
  }

  function add(fields: Parameters<typeof maker.image>[0]): Item {
    const node = maker.image(fields);
    addOnTop(context, node);
    askForSvg(node);
    return node.id;
  }

  return {
    askForSvg,
    takeUnheard() {
      const requests = unheard.filter(({ itemId }) => drawing.get(itemId));
      unheard = [];
      return requests;
    },

    /** Centred on a surface point, as large as it is or half the view. */
    addFile(path: string, surfX: number, surfY: number): Item {
      const bytes = readFile(path);
      const size = bytes && pictureSize(bytes);
      if (!size) return 0;
      pictures.keep(path, bytes, path);
      const { width: viewWidth, height: viewHeight, zoom, dpr } = view;
      const room = Math.min(1, viewWidth / 2 / size.width || 1, viewHeight / 2 / size.height || 1);
      const scale = room / (zoom * dpr);
      const [width, height] = [size.width * scale, size.height * scale];
      const middle = view.toCanvas(surfX, surfY);
      return add({ src: path, x: middle.x - width / 2, y: middle.y - height / 2, width, height, rotation: 0 });
    },

    /** Gives an item its picture; box and source stay. */
    loadFile(id: Item, path: string): number {
      const node = drawing.get(id);
      const bytes = readFile(path);
      if (node?.kind !== 'image' || !bytes || !pictureSize(bytes)) return 0;
      pictures.keep(node.src, bytes, path);
      drawing.reshape(node, { placeholder: false });
      reportTouched(context, [node]);
      return 1;
    },

    setSource(id: Item, src: string) {
      const node = imageOf(id);
      if (!node) return;
      // A peer has changed the apparatus: its picture is to be drawn anew, by whoever may look at it.
      const isForeign = mode.remote && isLab(src) && src !== node.src;
      refine(node, isForeign ? { src, svg: undefined } : { src });
      moves.touched(node);
      askForSvg(node);
    },

    addSvg(svg: string, cx: Cu, cy: Cu, width: Cu, height: Cu, src: string): Item {
      if (!(width > 0) || !(height > 0) || !Number.isFinite(cx + cy + width + height)) return 0;
      return add({ src, svg, x: cx - width / 2, y: cy - height / 2, width, height, rotation: 0 });
    },

    updateSvg(id: Item, svg: string, width: Cu, height: Cu, from: Anchor, to: Anchor): number {
      const item = drawing.get(id);
      // A first picture is no change of the item: everybody's apparatus is drawn here.
      const node = item?.kind === 'image' && !item.svg ? item : imageOf(id);
      if (!node || !(width > 0) || !(height > 0) || !svg) return 0;
      const frame = reframed(node, width, height, from, to);
      const near = (name: keyof Frame) => Math.abs(frame[name] - node[name]) < 1e-6;
      const same = node.svg === svg && near('x') && near('y') && near('width') && near('height');
      if (same) return 1;
      const isFirst = node.svg === undefined;
      if (isFirst) drawing.reshape(node, { svg, ...frame });
      else refine(node, { svg, ...frame });
      if (!isFirst) moves.touched(node);
      return 1;
    },

    /** Of an item under a running transform. */
    showLive(id: Item, svg: string, width: Cu, height: Cu, from: Anchor, to: Anchor): number {
      const node = imageOf(id);
      if (!node || !(width > 0) || !(height > 0) || !svg) return 0;
      looks.show(node, svg, reframed(looks.atRest(node), width, height, from, to));
      return 1;
    },

    applyPeer(src: string, frame: Frame, rotation: Rad, opacity: Frac): Item {
      // A peer must not name files of this device.
      if (mode.remote && !/^(lab|https?|collab):\/\/|^data:/i.test(src)) return 0;
      return add({ src, ...frame, rotation, opacity });
    },

    addPlaceholder(src: string, frame: Frame, rotation: Rad, opacity: Frac): Item {
      return add({ src, ...frame, rotation, opacity, placeholder: true });
    },
  };
}
