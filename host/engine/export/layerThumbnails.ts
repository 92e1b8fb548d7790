/** Small pictures of single layers, each as large as fits. A layer that only gained ink gets just that ink. */
import type { Layer } from '#/native-package/engineTypes';
import { join, NO_BOX } from '../document/geometry.ts';
import { leavesOf } from '../document/order.ts';
import { setLayerPicture } from '../madePictures.ts';
import type { Box, Change, Content, LayerNode, Leaf, View } from '../model.ts';
import type { Pictures } from '../render/decodedPictures.ts';
import { applyFrame, boxToPixels, createPicture, type Frame } from '../render/frame.ts';
import type { PaintLeaf } from '../render/paintItem.ts';
import { nextTurn } from './paint.ts';

/**
 * The frame is set once in begin and stays for the life of the picture, so ink added later lands
 * in the right place beside what is already painted.
 */
interface Thumbnail {
  picture: CanvasRenderingContext2D;
  frame: Frame;
  /** Not painted yet, in painting order. */
  missing: Leaf[];
}

/** Space around the content. Later ink may lie in it. */
const FILLED = 0.92;
/**
 * Milliseconds of painting before the page gets a turn.
 */
const SLICE = 8;

export function createLayerThumbnails(content: Content, view: View, paintLeaf: PaintLeaf, pictures: Pictures) {
  const made = new Map<Layer, Thumbnail>();
  /** The last one for each layer: an earlier one may be ready later. */
  const requests = new Map<Layer, symbol>();
  const addresses = new Map<Layer, string>();

  function begin(layer: LayerNode, box: Box, width: number, height: number): Thumbnail {
    // The tighter side decides, and dpr is the ceiling, so tiny content is not blown up. A box of
    // 400 by 100 in a picture of 200 by 200 with dpr 2 gives min(0.5, 2, 2) * 0.92 = 0.46: 184
    // pixels wide, with 8 free on either side.
    const scale = Math.min(width / (box.maxX - box.minX), height / (box.maxY - box.minY), view.dpr) * FILLED;
    const frame = {
      x: width / 2 - ((box.minX + box.maxX) / 2) * scale,
      y: height / 2 - ((box.minY + box.maxY) / 2) * scale,
      scale,
      rotation: 0,
    };
    return {
      picture: createPicture(width, height),
      frame,
      missing: layer.children.flatMap((node) => [...leavesOf(node)]),
    };
  }

  function isInside({ frame, picture }: Thumbnail, box: Box) {
    const { minX, minY, maxX, maxY } = boxToPixels(frame, box);
    const { width, height } = picture.canvas;
    return minX >= 0 && minY >= 0 && maxX <= width && maxY <= height;
  }

  // Takes each leaf out of the queue before painting it, so two runs over the same thumbnail share
  // the work and no leaf is painted twice. Ink pushed during a pause is picked up too, because
  // contentChanged adds to this same array.
  async function paint({ picture, frame, missing }: Thumbnail) {
    let sliceEnd = performance.now() + SLICE;
    for (let leaf = missing.shift(); leaf; leaf = missing.shift()) {
      applyFrame(picture, frame);
      paintLeaf(picture, leaf, frame.scale);
      if (performance.now() < sliceEnd) continue;
      await nextTurn();
      sliceEnd = performance.now() + SLICE;
    }
  }

  // Keeps the known picture while its size is unchanged and the content's bounds still fit in it;
  // then only the queue is left to paint. Otherwise a new one starts with every leaf of the layer
  // missing.
  function thumbnailOf(layer: LayerNode, width: number, height: number): Thumbnail {
    const box = layer.children.map((node) => node.bounds).reduce(join, NO_BOX);
    const known = made.get(layer.id);
    const { canvas } = known?.picture ?? {};
    if (known && canvas?.width === width && canvas.height === height && isInside(known, box)) return known;
    const thumbnail = begin(layer, box, width, height);
    made.set(layer.id, thumbnail);
    return thumbnail;
  }

  /** With a drawing that is closed its layers are gone for good. */
  function forgetGone() {
    // Without its entry in requests, a picture still being encoded for a gone layer fails the
    // check in make and is dropped.
    for (const id of [...requests.keys()]) {
      if (content.layers.some((layer) => layer.id === id)) continue;
      requests.delete(id);
      setLayerPicture(String(id), undefined);
      URL.revokeObjectURL(addresses.get(id) ?? '');
      addresses.delete(id);
    }
  }

  return {
    async make(id: Layer, width: number, height: number) {
      const layer = content.layers.find((each) => each.id === id);
      // Written as a negation so that NaN is turned away as well.
      if (!layer || !(width >= 1 && height >= 1)) return;
      const request = Symbol();
      requests.set(id, request);
      const images = layer.children.flatMap((node) => [...leavesOf(node)]).filter((leaf) => leaf.kind === 'image');
      if (images.length > 0) {
        // Painting has to wait for the images: a leaf leaves the queue once, so one painted too
        // early would stay that way in a kept thumbnail.
        for (const image of images) pictures.of(image, view.dpr);
        await pictures.settled();
      }
      // A canvas has whole pixels. Unrounded, a width of 120.4 would never equal the canvas's 120,
      // and each call would start afresh.
      const thumbnail = thumbnailOf(layer, Math.round(width), Math.round(height));
      await paint(thumbnail);
      thumbnail.picture.canvas.toBlob((blob) => {
        // Encoding ends later, perhaps after a newer request for this layer; only the latest may
        // set the picture.
        if (!blob || requests.get(id) !== request) return;
        const before = addresses.get(id);
        addresses.set(id, URL.createObjectURL(blob));
        setLayerPicture(String(id), addresses.get(id));
        // The old address goes only after the new one is set, so the layer's picture never points
        // to a revoked one.
        if (before) URL.revokeObjectURL(before);
      });
    },
    // Appended ink is queued and waits for the next make. Damage can't be painted over, so that
    // layer's thumbnail is dropped.
    contentChanged(change: Change) {
      if (change.type === 'appended') made.get(change.node.layer.id)?.missing.push(...leavesOf(change.node));
      else if (change.type === 'damaged') made.delete(change.layer.id);
      else if (change.type === 'reset') {
        made.clear();
        forgetGone();
      }
    },
  };
}
