/** What other devices do in a room, and what they may see of the pen here. */
import { isBearable } from '#/native-package/bearable';
import type { Item, VynEngine } from '#/native-package/engineTypes';
import type { Modules } from '../assemble.ts';
import { readParagraph } from '../document/maker.ts';
import { listPoints, readPoints } from '../document/points.ts';
import { isOn, parse } from './convert.ts';

/**
 * Nothing is remembered here: the calls read what came over the wire and hand it to the shared
 * modules. Those that make an item answer 0 when it is refused.
 */
export function peerCalls(modules: Modules) {
  const { context, strokes, texts, images, moves, screen } = modules;
  const { drawing, mode } = context;

  /** Everything that comes from a peer passes here; what no canvas could bear is refused. */
  function isWelcome(given: object): boolean {
    if (isBearable(given)) return true;
    console.warn('Refused what a peer sent: it is more than the canvas can bear');
    return false;
  }

  // The parsed values are checked before readPoints converts them, so no array is built for a path
  // that is refused.
  function addStroke(brushId: string, stateText: string, pointsText: string, wire = ''): Item {
    const [state, points] = [parse(stateText), parse(pointsText)];
    return isWelcome([state, points]) ? strokes.apply(brushId, state, readPoints(points), wire) : 0;
  }
  // `use` runs only for points that have passed; otherwise the stroke stays as it is and the
  // caller is not told.
  function receivePoints(text: string, use: (points: Float64Array) => void) {
    const points = parse(text);
    if (isWelcome([points])) use(readPoints(points));
  }

  /** Peers and documents write colours in two ways. */
  function colorOf(r: number, g: number, b: number, a: number): [number, number, number, number] {
    // Math.max passes NaN on, and the `|| 0` turns it into 0.
    const channels = [r, g, b].map((part) => Math.max(0, part) || 0);
    // One part above 1 is enough to read the whole colour as 0 to 255: 255, 51, 0 becomes 1, 0.2,
    // 0.
    const most = channels.some((part) => part > 1) ? 255 : 1;
    const [red, green, blue] = channels.map((part) => Math.min(1, part / most));
    // Alpha is a fraction in both ways of writing, so it is held between 0 and 1 but never
    // divided.
    return [red, green, blue, Math.max(0, Math.min(1, a)) || 0];
  }

  return {
    setRemoteApply(on) {
      // This holds for all calls that follow until it is set again, not just for the next one.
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
    // An empty text stands for no stroke as well as for no points from this index on, so the
    // caller need not parse an empty list.
    getActiveStrokePointsFrom(index) {
      const ink = screen.display?.activeStroke;
      const points = ink ? listPoints(ink.points, index) : [];
      return points.length ? JSON.stringify(points) : '';
    },

    // The wire id given here is what later pieces and the end find the stroke by.
    peerStrokeBegin: (wire, brushId, state, points) => addStroke(brushId, state, points, wire),
    peerStrokeAddPoints: (wire, text) => receivePoints(text, (points) => strokes.grow(wire, points)),
    peerStrokeEnd(wire, points) {
      const stroke = drawing.byWire(wire);
      // Whoever came in the middle of a stroke gets it now.
      if (!stroke) return points ? addStroke('', '{}', points, wire) : 0;
      // The path that comes with the end is the whole one and takes the place of the pieces. A
      // look comes only with peerStrokeFinalize, hence the null.
      if (points) receivePoints(points, (path) => strokes.finish(stroke.id, null, path));
      else strokes.finish(stroke.id, null, null);
      return stroke.id;
    },
    peerStrokeFinalize(id, state, points) {
      // Look and path are checked together, so a path that is refused holds back the look as well.
      const [look, path] = [parse(state), parse(points)];
      if (isWelcome([look, path])) strokes.finish(id, look, readPoints(path));
    },
    // With `all` on, the start that was sent is ignored and the path is replaced from its first
    // point.
    peerStrokeReshape: (id, start, all, text) =>
      receivePoints(text, (points) => strokes.reshape(id, isOn(all) ? 0 : start, points)),
    applyCollabStroke: (brushId, state, points) => addStroke(brushId, state, points),

    peerTextApply(wire, html, x, y, fontSize, r, g, b, a, fontFamily) {
      // The colour is already within 0 to 1 when the fields are checked, so a strange colour is no
      // ground for refusing a text.
      const fields = { html, x, y, rotation: 0, fontSize, color: colorOf(r, g, b, a), fontFamily };
      return isWelcome(fields) ? texts.applyPeer(wire, fields) : 0;
    },
    peerTextRemove: texts.removePeer,
    peerRichTextApply(wire, text, x, y) {
      // A text that gives no paragraph ends in 0 before the check, and so without the warning.
      const paragraph = readParagraph(parse(text));
      return paragraph && isWelcome({ paragraph, x, y }) ? texts.applyPeerParagraph(wire, paragraph, x, y) : 0;
    },
    peerImageApply(src, x, y, width, height, rotation, opacity) {
      const frame = { x, y, width, height };
      return isWelcome({ src, frame }) ? images.applyPeer(src, frame, rotation, opacity) : 0;
    },
    peerImagePlaceholder(src, x, y, width, height, rotation, opacity) {
      const frame = { x, y, width, height };
      return isWelcome({ src, frame }) ? images.addPlaceholder(src, frame, rotation, opacity) : 0;
    },

    applyItemTransform: (id, cx, cy, tx, ty, sx, sy, rotation) =>
      moves.transformItem(id, { cx, cy, tx, ty, sx, sy, rotation }),
    applyPeerLiveTransform(ids, cx, cy, tx, ty, sx, sy, rotation) {
      // The ids come as JSON text such as "[3]"; anything that is not a list is ignored.
      const list = parse(ids);
      if (Array.isArray(list)) moves.previewPeer(list, { cx, cy, tx, ty, sx, sy, rotation });
    },
    // No peer is named, so the previews of all of them end at once.
    endPeerLiveTransform: () => moves.endPeerPreviews(),
  } satisfies Partial<VynEngine>;
}
