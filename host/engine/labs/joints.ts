/** Where apparatus fits together: a foot on a surface, tube to tube, a stopper in a neck, a clamp on a rod. */
import type { Cu, Item, LabSnap, LabSnapping, Rad } from '#/native-package/engineTypes';
import type { Context } from '../context.ts';
import { IDENTITY, transformPoint, type Vec } from '../document/geometry.ts';
import { parse } from '../handle/convert.ts';
import type { ImageNode, Transform } from '../model.ts';

/** CSS pixels on the screen. */
const REACH = 12;
/** Bores that differ more don't fit. */
const LIKE = 0.25;
/** Ends further askew are joined as they lie. */
const MOST_ASKEW = Math.PI / 6;
/** Bores of electric leads, in the drawing's own units: a part of a circuit stays level, whichever way the wire comes. */
const LEAD = 3;

/** A joint as it lies on the canvas. */
interface Joint extends Vec {
  kind: string;
  /** The way it faces; 0 = up. */
  facing: Rad;
  bore: Cu;
  /** Of a surface or rod, to both sides. */
  half: Cu;
  plug: boolean;
  isLead: boolean;
}

interface Meeting {
  /** Of the dragged item, where it began. */
  own: Joint;
  other: Joint;
  /** Where the dragged one's joint comes to lie. */
  at: Vec;
  away: Cu;
}

const alike = (a: Joint, b: Joint) => Math.abs(a.bore - b.bore) <= LIKE * Math.max(a.bore, b.bore);

function fits(a: Joint, b: Joint): boolean {
  switch ([a.kind, b.kind].sort().join(' ')) {
    case 'placeable placeable_surface':
      return true;
    case 'connectable connectable':
      return alike(a, b) && !(a.plug && b.plug);
    case 'connectable neck': {
      // A ground cone goes into an open mouth.
      const [cone, mouth] = a.kind === 'neck' ? [b, a] : [a, b];
      return alike(a, b) && cone.plug && !mouth.plug;
    }
    case 'neck neck':
    case 'attachable_on attachable_on':
      return a.plug !== b.plug;
    default:
      return false;
  }
}

const direction = (facing: Rad): Vec => ({ x: Math.sin(facing), y: -Math.cos(facing) });
const halfTurned = (angle: Rad) => Math.atan2(Math.sin(angle), Math.cos(angle));

/** The place on a joint next to a point: a surface or a rod takes it anywhere along its length. */
function nearest(joint: Joint, { x, y }: Vec): Vec {
  // A rod runs the way it faces, a surface across.
  const along = direction(joint.facing + (joint.kind === 'attachable_on' ? 0 : Math.PI / 2));
  const way = (x - joint.x) * along.x + (y - joint.y) * along.y;
  const held = Math.max(-joint.half, Math.min(joint.half, way));
  return { x: joint.x + along.x * held, y: joint.y + along.y * held };
}

const isPoint = (at: unknown): at is Vec =>
  typeof at === 'object' && at !== null && Number.isFinite((at as Vec).x) && Number.isFinite((at as Vec).y);

export type Joints = ReturnType<typeof createJoints>;

export function createJoints({ drawing, view, events, history }: Context) {
  const known = new Map<Item, LabSnapping>();
  /** The neck in which the dragged item sits just now. */
  let seat: { id: Item; neck: Joint } | null = null;

  function jointsOf(node: ImageNode): Joint[] {
    const { box, snaps } = known.get(node.id) ?? { box: { x0: 0, y0: 0, w: 1, h: 1 }, snaps: [] };
    const scale = node.width / box.w;
    const mirror = node.mirrorY ? -1 : 1;
    const cos = Math.cos(node.rotation);
    const sin = Math.sin(node.rotation);
    const turned = (x: Cu, y: Cu): Vec => ({ x: x * cos - y * mirror * sin, y: x * sin + y * mirror * cos });
    return snaps.map(({ kind, at, angle, d = 0, length = 0, plug = false }: LabSnap) => {
      const place = turned(
        (at.x - box.x0) * scale - node.width / 2,
        ((at.y - box.y0) * node.height) / box.h - node.height / 2,
      );
      const face = direction((angle * Math.PI) / 180);
      const way = turned(face.x, face.y);
      return {
        kind,
        x: node.x + node.width / 2 + place.x,
        y: node.y + node.height / 2 + place.y,
        facing: Math.atan2(way.x, -way.y),
        bore: d * scale,
        half: (length * scale) / 2,
        plug,
        isLead: d <= LEAD,
      };
    });
  }

  /** Joints of the other pieces that can be seen near a point, or so far from it. */
  function around({ x, y }: Vec, id: Item, far = 0): Joint[] {
    const reach = far + REACH / view.zoom;
    const box = { minX: x - reach, minY: y - reach, maxX: x + reach, maxY: y + reach };
    return drawing
      .search(box)
      .flatMap((leaf) =>
        leaf.kind === 'image' && leaf.id !== id && known.has(leaf.id) && leaf.visible && leaf.layer.visible
          ? jointsOf(leaf)
          : [],
      );
  }

  const away = (a: Vec, b: Vec) => Math.hypot(a.x - b.x, a.y - b.y);

  function findMeeting(node: ImageNode, transform: Transform): Meeting | null {
    let best: Meeting | null = null;
    for (const own of jointsOf(node)) {
      const moved = transformPoint(transform, own.x, own.y);
      for (const other of around(moved, node.id, own.half)) {
        if (!fits(own, other)) continue;
        // Whichever of them is the longer takes the other anywhere along it.
        const isLonger = own.half > other.half;
        const from = isLonger ? nearest({ ...own, ...moved }, other) : moved;
        const to = isLonger ? other : nearest(other, moved);
        const distance = away(from, to);
        if (distance > REACH / view.zoom) continue;
        const at = { x: moved.x + to.x - from.x, y: moved.y + to.y - from.y };
        // Where one surface lies on another, as a gauze on its tripod, a foot rests on the upper one.
        const isStacked = own.kind === 'placeable' && best?.own === own && Math.abs(best.at.x - at.x) < 1;
        if (best && (isStacked ? best.at.y < at.y : best.away <= distance)) continue;
        best = { own, other, at, away: distance };
      }
    }
    return best;
  }

  return {
    set(id: Item, text: string) {
      const snapping = parse(text) as LabSnapping | undefined;
      const isWhole = snapping?.box && snapping.box.w > 0 && snapping.box.h > 0 && Array.isArray(snapping.snaps);
      const snaps = isWhole ? snapping.snaps.filter(({ at }) => isPoint(at)) : [];
      if (isWhole && snaps.length > 0) known.set(id, { ...snapping, snaps });
      else known.delete(id);
    },

    /** A dragged piece, joined to what it is near; elsewhere it follows the finger. */
    join(id: Item, transform: Transform): Transform {
      seat = null;
      const node = drawing.get(id);
      if (node?.kind !== 'image' || !known.has(id)) return transform;
      const meeting = findMeeting(node, transform);
      if (!meeting) return transform;
      const { own, other, at } = meeting;
      const isInNeck = own.kind === 'neck' && own.plug;
      if (isInNeck) seat = { id, neck: other };
      const askew = halfTurned(other.facing + Math.PI - own.facing);
      const isEnd = !own.isLead && (own.kind === 'connectable' || other.kind === 'connectable');
      const turns = isInNeck || (isEnd && Math.abs(askew) < MOST_ASKEW);
      return {
        ...IDENTITY,
        cx: own.x,
        cy: own.y,
        tx: at.x - own.x,
        ty: at.y - own.y,
        rotation: turns ? askew : 0,
      };
    },

    /** The finger has let go: what sits in a neck may be fitted to it, in the same undo step. */
    dropped() {
      const node = seat && drawing.get(seat.id);
      if (seat && node?.kind === 'image') {
        history.leaveOpen(node.id);
        const rotation = (node.rotation * 180) / Math.PI - (node.mirrorY ? 180 : 0);
        events.emit('labSnapped', { itemId: node.id, diameter: seat.neck.bore * view.dpr, rotation });
      }
      seat = null;
    },

    /** For a handle: the next joint of that kind, in canvas units. */
    near(id: Item, kind: string, at: Vec): Vec | null {
      const places = around(at, id).flatMap((joint) => (joint.kind === kind ? [nearest(joint, at)] : []));
      const sorted = places.sort((a, b) => away(a, at) - away(b, at));
      return sorted[0] && away(sorted[0], at) <= REACH / view.zoom ? sorted[0] : null;
    },
  };
}
