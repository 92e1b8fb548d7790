/** Items: their texts, places, looks, groups and order; selection, clipboard and history. */
import type { Flag, ItemInfo, VynEngine } from '#/native-package/engineTypes';
import type { Modules } from '../assemble.ts';
import { center, IDENTITY, isEmpty, tidy } from '../document/geometry.ts';
import { itemIds } from '../document/ids.ts';
import { boxOf, coveredBox, ownBox, rotationOf } from '../document/nodes.ts';
import { membersFirst } from '../document/order.ts';
import { itemText, wireText } from '../document/record.ts';
import { svgHash } from '../document/svgHash.ts';
import { removeItems } from '../edits/presence.ts';
import { step } from '../edits/steps.ts';
import type { Node, TransformSession } from '../model.ts';
import { asFlag, isOn, parse } from './convert.ts';

/**
 * Builds the calls for items on top of the modules. Most positions and sizes from outside are
 * divided by `view.dpr` on the way in and multiplied by it on the way out, so the modules work in
 * units that don't depend on it. The calls share one piece of state of their own, the turn in
 * progress.
 */
export function itemCalls(modules: Modules) {
  const { context, core, moves, properties, ordering, grouping, copies, texts, images, documents } = modules;
  const { looks, joints, resizeCaps, screen } = modules;
  const { drawing, selection, view } = context;
  // The turn between its begin and end calls, null otherwise. The centre is stored with the
  // session because each update needs the same one.
  let turning: { session: TransformSession; cx: number; cy: number } | null = null;

  // `x` and `y` are the middle of the covered box, not a corner, while `w` and `h` come from the
  // item's own box. A box 50 wide at a dpr of 2 is reported with a `w` of 100.
  function infoOf(node: Node): ItemInfo {
    const box = ownBox(node);
    const middle = center(coveredBox(node));
    // An empty box has no meaningful extent, so it counts as 0 by 0 instead of the difference of
    // its edges.
    const [w, h] = isEmpty(box) ? [0, 0] : [box.maxX - box.minX, box.maxY - box.minY];
    const svg = node.kind === 'image' ? (node.svg ?? '') : '';
    return {
      id: node.id,
      kind: node.kind,
      src: node.kind === 'image' ? node.src : undefined,
      x: tidy(middle.x * view.dpr),
      y: tidy(middle.y * view.dpr),
      w: tidy(w * view.dpr),
      h: tidy(h * view.dpr),
      rotation: rotationOf(node),
      scale: 1,
      mirrorY: asFlag(node.mirrorY),
      opacity: node.opacity,
      visible: asFlag(node.visible),
      locked: asFlag(node.locked),
      layerId: node.layer.id,
      svg: asFlag(svg !== ''),
      svgHash: svgHash(svg),
      gid: moves.transformedGroup(node) || undefined,
    };
  }

  return {
    itemCount: () => drawing.size,
    peekNextItemId: itemIds.peek,
    getItemInfo(id) {
      const node = drawing.get(id);
      // An unknown id gives an empty text, not JSON, so callers must check before parsing. Fields
      // that are undefined, such as `src` for anything but an image, are left out of the JSON.
      return node ? JSON.stringify(infoOf(looks.atRest(node))) : '';
    },
    getItemWirePayload(id) {
      const node = drawing.get(id);
      return node ? wireText(node) : '';
    },
    getAllStrokesPayload: () => `[${documents.itemTexts().join(',')}]`,
    // Skips the first `position` nodes in the drawing's order: 0 gives all of them, and a position
    // past the end gives an empty text. The result has no brackets around it, unlike that of
    // `getAllStrokesPayload`.
    getItemsPayloadFrom(position) {
      const found: string[] = [];
      let place = 0;
      for (const node of drawing.nodes()) if (place++ >= position) found.push(itemText(node));
      return found.join(',');
    },
    getItemsPayloadByIds(ids) {
      const list = parse(ids);
      if (!Array.isArray(list)) return '';
      // Numbers are looked up as ids, everything else as wire names, so the text "7" is not the id
      // 7. Unknown ones drop out, since the empty list vanishes in `flatMap`.
      const named = list.flatMap((id) => (typeof id === 'number' ? drawing.get(id) : drawing.byWire(String(id))) ?? []);
      // The set writes a node once, at its first place, even if the list names it twice or reaches
      // it through another item.
      return [...new Set(named.flatMap(membersFirst))].map(itemText).join(',');
    },
    removeItem: (id) => removeItems(context, [id]),
    setItemPosition: (id, left, top) => moves.setPosition(id, left / view.dpr, top / view.dpr),
    setItemRotation: moves.setRotation,
    flipItem(id, vertical, cx, cy) {
      // In remote mode the centre is taken as it comes. Otherwise it is in pixels: 300 at a dpr of
      // 2 becomes 150.
      const unit = context.mode.remote ? 1 : view.dpr;
      moves.flipItem(id, isOn(vertical), cx / unit, cy / unit);
    },
    setItemVisible: (id, on) => properties.setVisible(id, isOn(on)),
    setItemLocked: (id, on) => properties.setLocked(id, isOn(on)),
    setItemOpacity: properties.setOpacity,
    itemEditBegin: (id) => moves.beginEdit(id),
    itemEditCommit: moves.endEdit,
    setItemCollabId: properties.setWire,
    // An unknown item and one without a wire name both give an empty text.
    getItemCollabId: (id) => drawing.get(id)?.wire ?? '',
    setItemOwner: properties.setOwner,

    addRichText: (html, x, y, fontSize, r, g, b, a, fontFamily) =>
      texts.add({ html, x: x / view.dpr, y: y / view.dpr, rotation: 0, fontSize, color: [r, g, b, a], fontFamily }),
    updateText: texts.update,

    addImageFromFile: images.addFile,
    loadItemImageFile: images.loadFile,
    setItemImageSrc: images.setSource,
    setItemImageFilter: properties.setImageFilter,
    // The centre and size are converted, and so is the size in `updateSvgItem`, but the two points
    // given there pass through unchanged.
    addSvgItem: (svg, cx, cy, width, height, src) =>
      images.addSvg(svg, cx / view.dpr, cy / view.dpr, width / view.dpr, height / view.dpr, src),
    updateSvgItem: (id, svg, width, height, ax, ay, bx, by) =>
      images.updateSvg(id, svg, width / view.dpr, height / view.dpr, [ax, ay], [bx, by]),
    getPendingLabSvgRequests: () => JSON.stringify(images.takeUnheard()),
    setItemLiveSvg(id, svg, width, height, ax, ay, bx, by) {
      const node = drawing.get(id);
      // A live picture is accepted only while its item is being moved; otherwise 0 comes back and
      // nothing is shown.
      if (!node || !moves.isMoving(node)) return 0;
      return images.showLive(id, svg, width / view.dpr, height / view.dpr, [ax, ay], [bx, by]);
    },
    setItemResizeCaps(id, caps) {
      resizeCaps.set(id, caps, view.dpr);
      modules.overlay.changed();
    },
    setItemSnapping: joints.set,
    // Answers "x,y,1" with the place found, or "x,y,0" with the point as given when there is none
    // or `kind` is empty. At a dpr of 2, the point 100,40 is searched for at 50,20, and a joint at
    // 52,20 gives "104,40,1".
    labSnapPoint(id, kind, x, y) {
      const place = kind ? joints.near(id, kind, { x: x / view.dpr, y: y / view.dpr }) : null;
      return place ? `${tidy(place.x * view.dpr)},${tidy(place.y * view.dpr)},1` : `${x},${y},0`;
    },

    groupSelectedItems: grouping.groupSelection,
    ungroupSelected: grouping.ungroupSelection,
    ungroupItem: grouping.ungroup,
    bringItemToFront: ordering.toFront,
    sendItemToBack: ordering.toBack,
    bringItemForward: ordering.forward,
    sendItemBackward: ordering.backward,
    selectionReorder: ordering.orderSelection,
    moveItemToParent: ordering.moveToParent,
    moveItemToLayer: ordering.moveToLayer,
    reorderItemInLayer: ordering.moveInLayer,

    selectionClear: selection.clear,
    selectionAddItem: selection.add,
    selectionSelectItem: (id) => selection.select([id]),
    selectItems: selection.select,
    // Counted on each call: a plain value would stay at what it was when the calls were built.
    selectionCount: () => selection.ids.length,
    selectionCopy: copies.copy,
    selectionDelete: () => removeItems(context, selection.ids),
    selectionDuplicate: copies.duplicate,
    selectionPasteAtScreen: copies.pasteAt,
    selectionPasteCenter: copies.pasteInMiddle,
    clipboardHasItems: () => asFlag(copies.hasCopies()),
    selectionFlipH: () => moves.flipSelection(false),
    selectionFlipV: () => moves.flipSelection(true),
    selectionGetImageFilter: properties.selectedFilter,
    selectionSetImageFilter: properties.setSelectedFilter,
    selectionRotateBegin() {
      // A turn that never got its end call is cancelled first, so that two sessions are never held
      // at once.
      turning?.session.cancel();
      turning = null;
      const nodes = selection.nodes();
      const { x: cx, y: cy } = center(boxOf(nodes));
      // With nothing selected no session begins and the answer is 0; the updates and the end that
      // follow then do nothing.
      if (nodes.length) turning = { session: moves.begin(selection.ids), cx, cy };
      return asFlag(turning !== null);
    },
    selectionRotateUpdate(rotation) {
      // Turns about the centre taken at the start. Computing it anew from the turned boxes could
      // make the selection drift.
      if (turning) turning.session.update({ ...IDENTITY, cx: turning.cx, cy: turning.cy, rotation });
    },
    selectionRotateEnd(keep: Flag) {
      if (isOn(keep)) turning?.session.commit();
      else turning?.session.cancel();
      // Cleared after a commit as well as a cancel, so a second end call can't touch a finished
      // session.
      turning = null;
    },
    setSelectionOverlayHidden(on) {
      core.tools.selectionOverlayHidden = isOn(on);
      modules.overlay.changed();
    },

    // Instead of the line in hand, the one before it would go for good.
    undoLayerOp: () => void (screen.display?.takeBack() || step(context, true)),
    redoLayerOp: () => step(context, false),
  } satisfies Partial<VynEngine>;
}
