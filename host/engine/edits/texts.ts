/** Texts: added, typed on, and sent by peers. */

import type { Item, Paragraph, Wire } from '#/native-package/engineTypes';
import { reduceHtml } from '#/native-package/reduceHtml';
import { type Context, isUndoable, mayChange } from '../context.ts';
import type { TextFields } from '../document/maker.ts';
import { valueChange } from '../history/history.ts';
import type { RichTextNode, TextNode } from '../model.ts';
import { addOnTop, removeNodes } from './presence.ts';
import { reportTouched } from './reports.ts';

type AnyText = TextNode | RichTextNode;

/** Where a box of another size goes so that its turned top left corner stays. */
function anchored(node: AnyText, size: { width: number; height: number }) {
  // The text turns about its centre, so a new size moves the turned corner unless x and y make up
  // for it. Widening from 100 to 200 at a quarter turn gives dx 50, cos 0 and sin 1, so x falls by
  // 50 and y grows by 50. Without rotation the terms cancel out and x and y stay.
  const dx = (size.width - node.width) / 2;
  const dy = (size.height - node.height) / 2;
  const cos = Math.cos(node.rotation);
  const sin = Math.sin(node.rotation);
  return { ...size, x: node.x + dx * cos - dy * sin - dx, y: node.y + dx * sin + dy * cos - dy };
}

export type Texts = ReturnType<typeof createTexts>;

export function createTexts(context: Context) {
  const { drawing, maker, measurer, history } = context;

  const textOf = (id: Item): AnyText | null => {
    const node = drawing.get(id);
    return node?.kind === 'text' || node?.kind === 'richtext' ? node : null;
  };

  function rewrite(node: AnyText, fields: Partial<TextNode> | Partial<RichTextNode>) {
    // Measured with the new fields already in place, as the size depends on them. If the caller
    // brings its own x, that position counts and no corner is held. The fields are spread last, so
    // they win over anything measured.
    const size = measurer.measure({ ...node, ...fields } as AnyText);
    drawing.reshape(node, { ...('x' in fields ? size : anchored(node, size)), ...fields });
    reportTouched(context, [node]);
  }

  // Undo and redo use this; false tells the history that the text is gone. `html` may be
  // undefined, as a text need not have had any before.
  function retype(id: Item, html: string | undefined) {
    const node = textOf(id);
    if (node) rewrite(node, { html });
    return node !== null;
  }

  return {
    add(fields: TextFields): Item {
      const node = maker.text(fields);
      addOnTop(context, node);
      return node.id;
    },

    update(id: Item, given: string) {
      const node = textOf(id);
      const html = reduceHtml(given);
      if (!node || !mayChange(context, node)) return;
      // Has to be read before `rewrite`, which changes the node itself.
      const before = node.html;
      rewrite(node, { html });
      // Compared in reduced form, so markup that reduces to what was there already makes no step.
      if (before === html || !isUndoable(context)) return;
      history.recordAlone(valueChange(id, 'html', before, html, (next) => retype(id, next)));
    },

    /** Adds the text of that wire id, or changes it. */
    applyPeer(wire: Wire, fields: TextFields): Item {
      // Without a wire id there is nothing to look up, and a new text is added. The same happens
      // when the id belongs to an item of another kind.
      const known = wire ? drawing.byWire(wire) : undefined;
      if (known?.kind === 'text') {
        // A text that is already here keeps its rotation, whatever the peer's fields say.
        const { rotation: _, ...look } = fields;
        rewrite(known, { ...look, html: reduceHtml(fields.html) });
        return known.id;
      }
      const node = maker.text(fields);
      node.wire = wire;
      addOnTop(context, node);
      return node.id;
    },

    applyPeerParagraph(wire: Wire, paragraph: Paragraph, x: number, y: number): Item {
      const known = wire ? drawing.byWire(wire) : undefined;
      if (known?.kind === 'richtext') {
        // Comes with its own x and y, so the box goes right there and its turned corner is not
        // held in place.
        rewrite(known, { paragraph, x, y });
        return known.id;
      }
      const node = maker.richText(paragraph, undefined, x, y, 0);
      node.wire = wire;
      addOnTop(context, node);
      return node.id;
    },

    removePeer(wire: Wire) {
      const node = drawing.byWire(wire);
      // A wire id can also belong to a stroke or another kind of item, which must not go this way.
      if (node && textOf(node.id)) removeNodes(context, [node]);
    },

    /** Fonts have arrived: all texts take the room that they now need. */
    measureAgain() {
      for (const node of drawing.nodes()) {
        if (node.kind !== 'text' && node.kind !== 'richtext') continue;
        const size = measurer.measure(node);
        // The corner stays put when the size changes. With an equal size the area is still
        // reported as damaged, because the letters may look different in the font that has come.
        if (size.width !== node.width || size.height !== node.height) drawing.reshape(node, anchored(node, size));
        else drawing.tell({ type: 'damaged', layer: node.layer, box: node.bounds });
      }
    },
  };
}
