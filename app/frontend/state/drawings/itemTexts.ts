import { splitTopLevelElements } from '#/lib/drawingDocument/elements';

const MARK = '"lid":';

/** The engine's id of the item, which it writes before anything else; NaN without one. */
function idOf(element: string): number {
  const at = element.indexOf(MARK);
  return at < 0 ? Number.NaN : Number.parseInt(element.slice(at + MARK.length, at + MARK.length + 16), 10);
}

/**
 * The texts of all items on the canvas. They are kept as the engine gave them, the whole list and then single items, and
 * joined only when somebody reads them: an edit costs the same however full the canvas is.
 */
export class ItemTexts {
  private whole = '';
  /** What has changed since the whole was read: the item's newer text, or null when it is gone. */
  private readonly since = new Map<number, string | null>();
  private unnamed = -1;

  takeAll(list: string) {
    this.whole = list;
    this.since.clear();
  }

  /** Adds or replaces the items of a list without brackets, and gives their ids. */
  take(items: string): Set<number> {
    const taken = new Set<number>();
    for (const element of splitTopLevelElements(items)) {
      const id = idOf(element) || this.unnamed--;
      this.since.set(id, element);
      taken.add(id);
    }
    return taken;
  }

  drop(id: number) {
    this.since.set(id, null);
  }

  private join() {
    const texts = new Map<number, string>();
    for (const element of splitTopLevelElements(this.whole.slice(1, -1))) {
      texts.set(idOf(element) || this.unnamed--, element);
    }
    for (const [id, text] of this.since) {
      if (text === null) texts.delete(id);
      else texts.set(id, text);
    }
    this.whole = `[${[...texts.values()].join(',')}]`;
    this.since.clear();
  }

  /** A JSON list; "" before anything was read. */
  text(): string {
    if (this.since.size > 0) this.join();
    return this.whole;
  }

  hasAny = () => this.text().length > 2;

  /** The wire ids of those of the given items that are there, in the given order. */
  wiresOf(ids: readonly number[]): string[] {
    if (ids.length === 0) return [];
    const wires = new Map<number, string>();
    for (const element of splitTopLevelElements(this.text().slice(1, -1))) {
      const id = idOf(element);
      if (ids.includes(id)) wires.set(id, JSON.parse(element).id);
    }
    return ids.flatMap((id) => wires.get(id) ?? []);
  }
}
