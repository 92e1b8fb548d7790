/** Which layers a room has, and which items lie on them in which order. */

export type ItemKind = 'stroke' | 'group' | 'other';

interface Place {
  kind: ItemKind;
  /** The layer or group that holds it. */
  parent: string;
  /** It was there before the room was. */
  isOld: boolean;
}

/** All by their wire ids, back first. A fork reads what it has not changed from the tree it was made of. */
export class RoomTree {
  layers: string[];
  private readonly lists = new Map<string, string[]>();
  /** Null: gone since the fork. */
  private readonly places = new Map<string, Place | null>();
  /** Items, groups and layers that have changed, or whose members have. */
  touched = new Set<string>();

  constructor(private readonly base?: RoomTree) {
    this.layers = [...(base?.layers ?? [])];
  }

  fork = () => new RoomTree(this);

  private place(id: string): Place | null {
    const own = this.places.get(id);
    return own === undefined ? (this.base?.place(id) ?? null) : own;
  }
  has = (id: string) => this.place(id) !== null;
  isGroup = (id: string) => this.place(id)?.kind === 'group';
  parentOf = (id: string) => this.place(id)?.parent;
  members = (parent: string): readonly string[] => this.lists.get(parent) ?? this.base?.members(parent) ?? [];

  private edit(parent: string): string[] {
    const known = this.lists.get(parent);
    if (known) return known;
    const list = [...this.members(parent)];
    this.lists.set(parent, list);
    return list;
  }

  /** Without groups: what can be seen of these items. */
  leaves(ids: readonly string[]): string[] {
    return ids.flatMap((id) => (this.isGroup(id) ? this.leaves(this.members(id)) : [id]));
  }

  /** Everything on a layer or in a group, groups before their members. */
  within = (parent: string): string[] => this.members(parent).flatMap((id) => [id, ...this.within(id)]);

  private isInside(id: string, group: string): boolean {
    for (let at: string | undefined = id; at; at = this.parentOf(at)) if (at === group) return true;
    return false;
  }

  /** From the layer's rank down: which of two is painted first. */
  private path(id: string): number[] {
    const parent = this.parentOf(id);
    return parent === undefined ? [this.layers.indexOf(id)] : [...this.path(parent), this.members(parent).indexOf(id)];
  }

  /** As they are painted, the lowest first. */
  inPaintingOrder(ids: readonly string[]): string[] {
    const paths = new Map(ids.map((id) => [id, this.path(id)]));
    return [...ids].sort((a, b) => (isBelow(paths.get(a)!, paths.get(b)!) ? -1 : 1));
  }

  private insert(id: string, parent: string, index: number) {
    this.edit(parent).splice(index, 0, id);
    this.touched.add(id).add(parent);
  }

  private detach(id: string) {
    const parent = this.parentOf(id)!;
    const list = this.edit(parent);
    // What goes has mostly come last.
    list.splice(list.lastIndexOf(id), 1);
    this.touched.add(id).add(parent);
    return parent;
  }

  /** A group that has lost its last member goes by itself. */
  private dropEmptied(parent: string) {
    if (this.isGroup(parent) && this.members(parent).length === 0) this.forget(parent);
  }

  private forget(id: string) {
    const parent = this.detach(id);
    this.places.set(id, null);
    this.dropEmptied(parent);
  }

  /** Where items go whose layer the room does not have. */
  private home = (layer: string | undefined) =>
    layer !== undefined && this.layers.includes(layer) ? layer : (this.layers.at(-1) ?? '');

  /** On top of its layer; one that was there before the room goes beneath all that was drawn since. */
  add(id: string, kind: ItemKind, layer?: string, isOld = false) {
    if (this.has(id)) return;
    const parent = this.home(layer);
    const members = this.members(parent);
    const index = isOld ? members.findLastIndex((each) => this.place(each)!.isOld) + 1 : members.length;
    this.places.set(id, { kind, parent, isOld });
    this.insert(id, parent, index);
  }

  /** As it stands on a canvas that is read item by item. */
  append(id: string, kind: ItemKind, parent: string, isOld = false) {
    this.places.set(id, { kind, parent, isOld });
    this.edit(parent).push(id);
  }

  /** Puts items into a new group where the topmost of them stood. False when fewer than two are there. */
  group(id: string, children: readonly string[]): boolean {
    const members = children.filter((child, index) => this.has(child) && children.indexOf(child) === index);
    // Whoever made it may still show it.
    this.touched.add(id);
    if (members.length < 2 || this.has(id)) return false;
    const outermost = members.filter((each) => !members.some((other) => other !== each && this.isInside(each, other)));
    const top = this.inPaintingOrder(outermost).at(-1)!;
    const { parent, isOld } = this.place(top)!;
    this.places.set(id, { kind: 'group', parent, isOld });
    this.insert(id, parent, this.members(parent).indexOf(top) + 1);
    for (const member of members) {
      const from = this.detach(member);
      this.places.set(member, { ...this.place(member)!, parent: id });
      this.insert(member, id, this.members(id).length);
      this.dropEmptied(from);
    }
    return true;
  }

  /** Of a group only itself goes: its members take its place. */
  remove(id: string) {
    if (!this.has(id)) return;
    const parent = this.parentOf(id)!;
    const members = this.isGroup(id) ? [...this.members(id)] : [];
    const index = this.members(parent).indexOf(id);
    this.edit(parent).splice(index, 0, ...members);
    for (const member of members) {
      this.places.set(member, { ...this.place(member)!, parent });
      this.touched.add(member);
    }
    if (members.length > 0) this.lists.set(id, []);
    this.forget(id);
  }

  /** `index` counts the members as they stand now, the item itself included. */
  move(id: string, parent: string, index: number) {
    if (!this.has(id) || this.isInside(parent, id)) return;
    const to = this.isGroup(parent) ? parent : this.home(parent);
    const above = this.members(to)[Math.max(0, index)];
    if (above === id) return;
    const from = this.detach(id);
    this.places.set(id, { ...this.place(id)!, parent: to });
    this.insert(id, to, above === undefined ? this.members(to).length : this.members(to).indexOf(above));
    if (from !== to) this.dropEmptied(from);
  }

  clearStrokes() {
    const strokes = this.layers.flatMap(this.within).filter((id) => this.place(id)!.kind === 'stroke');
    for (const id of strokes.reverse()) this.remove(id);
  }

  addLayer(layer: string, index: number) {
    if (this.layers.includes(layer)) return;
    this.layers.splice(index, 0, layer);
    this.touched.add(layer);
  }

  moveLayer(layer: string, index: number) {
    const from = this.layers.indexOf(layer);
    if (from < 0) return;
    this.layers.splice(from, 1);
    this.layers.splice(index, 0, layer);
    this.touched.add(layer);
  }

  /** With all that lies on it. The last one stays. */
  removeLayer(layer: string) {
    if (!this.layers.includes(layer) || this.layers.length === 1) return;
    for (const id of this.within(layer)) {
      this.places.set(id, null);
      this.touched.add(id);
    }
    this.lists.set(layer, []);
    this.layers = this.layers.filter((each) => each !== layer);
    this.touched.add(layer);
  }
}

function isBelow(a: readonly number[], b: readonly number[]): boolean {
  const at = a.findIndex((step, index) => step !== b[index]);
  return at >= 0 && a[at]! < (b[at] ?? Number.POSITIVE_INFINITY);
}

interface Reordering {
  /** Stays where it is. */
  isAside(id: string): boolean;
  /** Default: all of them. */
  mayMove?(id: string): boolean;
  /** Must make the move in `have`. */
  move(id: string, parent: string, index: number): void;
}

/** Brings the members of `parent` in `have` into the order that they have in `want`. */
export function orderMembers(
  have: RoomTree,
  want: RoomTree,
  parent: string,
  { isAside, mayMove = () => true, move }: Reordering,
) {
  let at = 0;
  for (const id of want.members(parent)) {
    if (isAside(id) || !have.has(id)) continue;
    for (let tries = have.members(parent).length; tries >= 0; tries--) {
      const list = have.members(parent);
      while (at < list.length && isAside(list[at]!)) at++;
      const found = list[at];
      if (found === id) break;
      // One that stands before all the others goes away, rather than each of them past it.
      const isInTheWay = found !== undefined && mayMove(found) && (list[at + 1] === id || !mayMove(id));
      if (isInTheWay) move(found, parent, list.length);
      else if (mayMove(id)) move(id, parent, at);
      else return;
    }
    at++;
  }
}
