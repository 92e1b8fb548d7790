/** One history for everything. A step holds changes that know their own way back. */
import type { Item } from '#/native-package/engineTypes';

export interface Change {
  /** The items it is about. An open edit of one of them takes the change. */
  items: readonly Item[];
  /** What of them it is about. */
  name?: string;
  /** Both work on the items as they are now, and give false when one of them is gone since. */
  undo(): boolean;
  redo(): boolean;
  /** One change for this and the one that follows at once, or null. */
  join?(next: Change): Change | null;
}

interface ValueChange<T> extends Change {
  after: T;
}

/** One value of an item. The many values of a slider or of somebody typing are one change. */
export function valueChange<T>(
  item: Item,
  name: string,
  before: T,
  after: T,
  put: (value: T) => boolean,
): ValueChange<T> {
  return {
    items: [item],
    name,
    after,
    undo: () => put(before),
    redo: () => put(after),
    join: (next) =>
      next.name === name && next.items[0] === item
        ? valueChange(item, name, before, (next as ValueChange<T>).after, put)
        : null,
  };
}

interface Step {
  changes: Change[];
  /** The items that came with it. */
  added: Item[];
  /** It began with the edit of an item: nothing in it is older. */
  isWholeEdit?: boolean;
}

const newStep = (): Step => ({ changes: [], added: [] });

/** Enough for any memory of a sitting; what lies further back lets go of its items. */
const MOST_STEPS = 1000;

export type History = ReturnType<typeof createHistory>;

export function createHistory() {
  let done: Step[] = [];
  let undone: Step[] = [];
  /** What the calls of the running script turn change is one step. */
  let turn: Step | null = null;
  const edits = new Map<Item, Step>();
  /** The next edit of this item belongs to that step, if nothing comes between. */
  let open: { item: Item; step: Step | undefined } | null = null;
  let pauses = 0;

  function begin(): Step {
    const step = newStep();
    done.push(step);
    if (done.length > MOST_STEPS) done.shift();
    return step;
  }

  function stepFor(change: Change): Step {
    for (const item of change.items) {
      const edit = edits.get(item);
      if (!edit) continue;
      if (!done.includes(edit)) done.push(edit);
      return edit;
    }
    if (!turn) {
      const step = begin();
      turn = step;
      queueMicrotask(() => {
        if (turn === step) turn = null;
      });
    }
    return turn;
  }

  function add(step: Step, change: Change) {
    const joined = step.changes.at(-1)?.join?.(change);
    if (joined) step.changes[step.changes.length - 1] = joined;
    else step.changes.push(change);
    if (change.name === 'addition') step.added.push(...change.items);
    undone = [];
  }

  /** Nothing more joins what was done before. */
  function seal() {
    turn = null;
    for (const item of edits.keys()) edits.set(item, newStep());
  }

  function run(from: Step[], to: Step[], back: boolean): 'none' | 'whole' | 'partly' {
    seal();
    const step = from.pop();
    if (!step) return 'none';
    to.push(step);
    let whole = true;
    pauses++;
    try {
      const changes = back ? step.changes.toReversed() : step.changes;
      for (const change of changes) whole = (back ? change.undo() : change.redo()) && whole;
    } finally {
      pauses--;
    }
    return whole ? 'whole' : 'partly';
  }

  return {
    record(change: Change) {
      if (pauses === 0) add(stepFor(change), change);
    },
    /** As a step of its own, unless an edit is open that takes it. */
    recordAlone(change: Change) {
      if (pauses > 0) return;
      const isTaken = change.items.some((item) => edits.has(item));
      if (!isTaken) turn = null;
      add(isTaken ? stepFor(change) : begin(), change);
    },
    /** Joins the last step when that changed the same item, or a group around it; tells whether it did. */
    amend(change: Change, groups: readonly Item[] = []): boolean {
      if (pauses > 0) return true;
      const last = done.at(-1);
      const about = [...change.items, ...groups];
      const joins = last?.changes.some((earlier) => about.some((item) => earlier.items.includes(item))) ?? false;
      const redoable = undone;
      if (joins) add(last!, change);
      // It only shows anew what is there: what was taken back can still be made again.
      undone = redoable;
      return joins;
    },
    /** An item that has come in this turn comes with the edit. */
    beginEdit(item: Item) {
      const isNew = turn?.added.includes(item);
      const goesOn = open?.item === item && open.step === done.at(-1) ? open.step : undefined;
      open = null;
      edits.set(item, turn && isNew ? turn : (goesOn ?? { ...newStep(), isWholeEdit: true }));
    },
    /** What the script now makes of the item's last change joins it. */
    leaveOpen(item: Item) {
      open = { item, step: done.at(-1) };
    },
    /** `isAsBefore`: the item stands as it did when the edit began. */
    endEdit(item: Item, isAsBefore: boolean) {
      const step = edits.get(item);
      edits.delete(item);
      if (!step) return;
      const hasComeAndGone = step.changes[0]?.name === 'addition' && step.changes.at(-1)?.name === 'removal';
      const isAbout = (change: Change) => change.items.every((each) => each === item);
      // Then there is nothing to take back.
      if ((hasComeAndGone || (isAsBefore && step.isWholeEdit)) && step.changes.every(isAbout)) {
        done = done.filter((each) => each !== step);
      }
    },
    addedThisTurn: (): readonly Item[] => turn?.added ?? [],
    isEditing: (item: Item) => edits.has(item),
    undo: () => run(done, undone, true),
    redo: () => run(undone, done, false),
    clear() {
      done = [];
      undone = [];
      turn = null;
      edits.clear();
    },
  };
}
