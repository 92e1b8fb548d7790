/** What the modules that change the drawing share. */
import type { Drawing } from './document/drawing.ts';
import type { Maker } from './document/maker.ts';
import type { Events } from './events.ts';
import type { History } from './history/history.ts';
import type { BrushShelf, Node, PictureShelf, TextMeasurer } from './model.ts';
import type { Selection } from './selection/selection.ts';
import type { ViewState } from './view/view.ts';

/** In whose name changes are made just now. */
export interface Mode {
  /** They come from a peer: not undoable, refused by nobody. */
  remote: boolean;
  /** A document is being applied: the same, and nobody owns what appears. */
  filling: boolean;
  user: string;
  /** Hands and calls touch only what is the user's own. */
  enforced: boolean;
}

export interface Context {
  drawing: Drawing;
  maker: Maker;
  measurer: TextMeasurer;
  history: History;
  events: Events;
  selection: Selection;
  view: ViewState;
  shelf: BrushShelf;
  pictures: PictureShelf;
  mode: Mode;
}

/** Whether the present caller may change the item. */
export const mayChange = ({ mode }: Context, node: Node) =>
  !mode.enforced || mode.remote || mode.filling || node.owner === mode.user;

export const isUndoable = ({ mode }: Context) => !mode.remote && !mode.filling;
