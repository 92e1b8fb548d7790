/*
 * Turns pen points into ink: a `Trail` makes nodes of the points, and a layer chosen by the
 * brush's render type draws them. Finished strokes share one trail and a kept layer per brush, so
 * each call starts these anew before using them. A live stroke from `begin` has a trail and layer
 * of its own, since its state must last from call to call while other strokes are painted.
 */
import type { BrushState, Cu, Frac } from '#/native-package/engineTypes';
import { meet } from '../document/geometry.ts';
import { type Box, type BrushShelf, type Inker, type LiveInk, POINT_SIZE } from '../model.ts';
import { type Brush, plainBrush, roomOf } from './brush.ts';
import { Fill } from './fill.ts';
import { Film } from './film.ts';
import { dry, screen, wet } from './media.ts';
import { Doses, mist } from './mist.ts';
import { Motifs } from './motifs.ts';
import { Outline } from './outline.ts';
import { Layers, Passes } from './passes.ts';
import { Pattern } from './pattern.ts';
import type { Layer } from './renderer.ts';
import { Stamps } from './stamps.ts';
import { forgetTextures } from './textures.ts';
import { boxOf, dynamicsOf, NODE_SIZE, R, Trail } from './trail.ts';

/**
 * A stroke under the pen. `extend` settles ink that no later point can change, so it ends shortly behind the pen. `tip`
 * draws the rest, with its round end, onto a second transparent canvas that is cleared before each call and lies on top in
 * the same way.
 */
export interface TippedInk extends LiveInk {
  /** `ahead` = points that are only expected: they show now and count for nothing. */
  tip(context: CanvasRenderingContext2D, ahead?: Float64Array): Box | null;
}

export interface TippedInker extends Inker {
  begin(brushId: string, state: BrushState, scale: number): TippedInk;
}

/**
 * Unlisted types, 'None' among them, end in the default: motifs or a pattern with grain, else a
 * plain outline. `begin` makes a layer even for a brush that draws nothing.
 */
function layerFor(brush: Brush): Layer {
  switch (brush.renderTypeName) {
    case 'Stamps':
      return new Stamps(brush);
    case 'Pencil':
      return new Film(brush, dry, Passes);
    case 'Wash':
      return new Film(brush, wet, Layers);
    case 'Screen':
      return new Film(brush, screen);
    case 'Mist':
      return new Film(brush, mist, Doses);
    case 'Fill':
      return new Fill();
    default:
      if (brush.grainTexture) return brush.motifs > 0 ? new Motifs(brush) : new Pattern(brush);
      return new Outline(brush);
  }
}

/**
 * Anything outside 0 to 1 counts as fully opaque, also -0.2; NaN fails both comparisons and ends
 * there too.
 */
function clampOpacity(state: BrushState): Frac {
  const opacity = Number(state.opacity);
  return opacity >= 0 && opacity <= 1 ? opacity : 1;
}

/**
 * Zero, negative and NaN widths become 1.
 */
const widthOf = (state: BrushState): Cu => (state.width > 0 ? Math.min(state.width, 10_000) : 1);
const smoothnessOf = (state: BrushState): Frac => Number(state.smoothness) || 0;

export function createInker(shelf: BrushShelf): TippedInker {
  /** Finished strokes are drawn one at a time: they share one trail, and one layer per brush. */
  const trail = new Trail();
  const layers = new Map<Brush, Layer>();
  // Kept layers belong to brush objects that the shelf may have replaced. Strokes already begun
  // hold on to theirs.
  shelf.onChange(() => {
    layers.clear();
    forgetTextures();
  });

  const brushOf = (id: string): Brush => (shelf.get(id) as Brush | undefined) ?? plainBrush;

  return {
    reach({ brushId, state }) {
      const brush = brushOf(brushId);
      // Half the width at its largest swelling, plus one unit: a width of 20 with a top of 1.5 and
      // a room of 1 reaches 16.
      return (widthOf(state) / 2) * dynamicsOf(brush).size.top * roomOf(brush) + 1;
    },

    thickness({ brushId, state, points }, box) {
      trail.start(brushOf(brushId), widthOf(state), smoothnessOf(state));
      trail.add(points, points.length / POINT_SIZE);
      const last = trail.settle(true) - 1;
      const { nodes } = trail;
      let most = 0;
      for (let i = 0; i <= last; i++) {
        // The last node is paired with itself, so a stroke of one node counts as well; without
        // nodes `last` is -1 and the result 0.
        const next = Math.min(i + 1, last);
        const r = Math.max(nodes[i * NODE_SIZE + R], nodes[next * NODE_SIZE + R]);
        if (r > most && meet(boxOf(nodes, i, next, 1), box)) most = r;
      }
      return most;
    },

    paint(context, { brushId, state, points }, scale) {
      const brush = brushOf(brushId);
      if (brush.renderTypeName === 'None') return;
      let layer = layers.get(brush);
      if (!layer) {
        layer = layerFor(brush);
        layers.set(brush, layer);
      }
      trail.start(brush, widthOf(state), smoothnessOf(state));
      trail.add(points, points.length / POINT_SIZE);
      const count = trail.settle(true);
      if (count === 0) return;
      layer.start(trail, state, scale);
      layer.whole(context, count, clampOpacity(state), brush.isEraser);
    },

    begin(brushId, state, scale) {
      const brush = brushOf(brushId);
      const layer = layerFor(brush);
      const grown = new Trail();
      grown.start(brush, widthOf(state), smoothnessOf(state));
      layer.start(grown, state, scale);
      const silent = brush.renderTypeName === 'None';
      return {
        opacity: clampOpacity(state),
        erases: brush.isEraser,
        redraws: layer.redraws,
        extend(context, points, count) {
          grown.add(points, count);
          // A layer that redraws has no tip, so its trail is settled right up to the pen each
          // time.
          return silent ? null : layer.grow(context, grown.settle(layer.redraws));
        },
        tip(context, ahead) {
          const { count } = grown;
          if (silent || layer.redraws || count === 0) return null;
          if (ahead) grown.add(ahead, ahead.length / POINT_SIZE);
          const box = layer.tip(context, grown.settle(true));
          // Takes the expected points back once they are drawn, so the next `extend` goes on from
          // the last real one.
          grown.count = count;
          return box;
        },
      };
    },
  };
}
