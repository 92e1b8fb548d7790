/** What other devices do in a room, and what they may see of the pen here. */
import type { VynEngine } from '#/native-package/engineTypes';
import type { Modules } from '../assemble.ts';
import { readParagraph } from '../document/maker.ts';
import { listPoints, readPoints } from '../document/points.ts';
import { isOn, parse } from './convert.ts';

export function peerCalls(modules: Modules) {
  const { context, strokes, texts, images, moves, screen } = modules;
  const { drawing, mode } = context;
  const pointsOf = (text: string) => readPoints(parse(text));

  /** Peers and documents write colours in two ways. */
  function colorOf(r: number, g: number, b: number, a: number): [number, number, number, number] {
    const channels = [r, g, b].map((part) => Math.max(0, part) || 0);
    const most = channels.some((part) => part > 1) ? 255 : 1;
    const [red, green, blue] = channels.map((part) => Math.min(1, part / most));
    return [red, green, blue, Math.max(0, Math.min(1, a)) || 0];
  }

  return {
    setRemoteApply(on) {
      mode.remote = on;
    },
    setCollabOwnership(user, _host, enforce) {
      mode.user = user;
      mode.enforced = isOn(enforce);
    },

    getActiveStrokePayload() {
      const ink = screen.display?.activeStroke;
      if (!ink) return '';
      return JSON.stringify({ brushId: ink.brushId, brushState: ink.state, points: listPoints(ink.points) });
    },
    getActiveStrokePointsFrom(index) {
      const ink = screen.display?.activeStroke;
      const points = ink ? listPoints(ink.points, index) : [];
      return points.length ? JSON.stringify(points) : '';
    },

    peerStrokeBegin: (wire, brushId, state, points) => strokes.apply(brushId, parse(state), pointsOf(points), wire),
    peerStrokeAddPoints: (wire, points) => strokes.grow(wire, pointsOf(points)),
    peerStrokeEnd(wire, points) {
      const stroke = drawing.byWire(wire);
      // Whoever came in the middle of a stroke gets it now.
      if (!stroke) return points ? strokes.apply('', {}, pointsOf(points), wire) : 0;
      strokes.finish(stroke.id, null, points ? pointsOf(points) : null);
      return stroke.id;
    },
    peerStrokeFinalize(id, state, points) {
      strokes.finish(id, parse(state), pointsOf(points));
    },
    peerStrokeReshape: (id, start, all, points) => strokes.reshape(id, isOn(all) ? 0 : start, pointsOf(points)),
    applyCollabStroke: (brushId, state, points) => strokes.apply(brushId, parse(state), pointsOf(points)),

    peerTextApply: (wire, html, x, y, fontSize, r, g, b, a, fontFamily) =>
      texts.applyPeer(wire, { html, x, y, rotation: 0, fontSize, color: colorOf(r, g, b, a), fontFamily }),
    peerTextRemove: texts.removePeer,
    peerRichTextApply(wire, text, x, y) {
      const paragraph = readParagraph(parse(text));
      return paragraph ? texts.applyPeerParagraph(wire, paragraph, x, y) : 0;
    },
    peerImageApply: (src, x, y, width, height, rotation, opacity) =>
      images.applyPeer(src, { x, y, width, height }, rotation, opacity),
    peerImagePlaceholder: (src, x, y, width, height, rotation, opacity) =>
      images.addPlaceholder(src, { x, y, width, height }, rotation, opacity),

    applyItemTransform: (id, cx, cy, tx, ty, sx, sy, rotation) =>
      moves.transformItem(id, { cx, cy, tx, ty, sx, sy, rotation }),
    applyPeerLiveTransform(ids, cx, cy, tx, ty, sx, sy, rotation) {
      const list = parse(ids);
      if (Array.isArray(list)) moves.previewPeer(list, { cx, cy, tx, ty, sx, sy, rotation });
    },
    endPeerLiveTransform: () => moves.endPeerPreview(),
  } satisfies Partial<VynEngine>;
}
