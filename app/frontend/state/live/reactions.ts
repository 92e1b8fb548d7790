/** The reactions that float over the canvas. However fast they arrive, a few at a time are let go. */
import { createVynStore } from '#/native-package';

export interface FloatingReaction {
  id: string;
  /** As sent, skin tone included. */
  emoji: string;
  senderId: string;
  senderName: string;
  self: boolean;
  /** How many became this one. */
  count: number;
  /** Milliseconds since the epoch. */
  bornAt: number;
  durMs: number;
  /** 0 to 1 across the layer. */
  lane: number;
  /** One of the small pieces of a burst. */
  shard?: true;
}

type Reaction = Pick<FloatingReaction, 'emoji' | 'senderId' | 'senderName' | 'self' | 'count'>;

/** The least time between two releases. */
export const TICK_MS = 500;
/** So many at once burst into pieces. */
export const BURST_AT = 6;
export const FLOAT_MIN_MS = 2250;
export const FLOAT_MAX_MS = 3000;
export const SHARD_MS = 1000;
const PER_TICK = 2;
const MOST_WAITING = 6;
const SHARDS = 6;
const LANE_MEMORY_MS = 2200;
const LANE_GAP = 0.28;
const LANE_TRIES = 10;

export const reactionsStore = createVynStore('reactions', { floating: [] as FloatingReaction[] });

let waiting: Reaction[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;
let releasedAt = 0;
let made = 0;
let lanes: { lane: number; at: number }[] = [];

/** While too many wait, a further one joins the newest of its kind, or is dropped. */
export function addFloatingReaction({
  self = false,
  ...reaction
}: Omit<Reaction, 'count' | 'self'> & { self?: boolean }) {
  if (waiting.length < MOST_WAITING) {
    waiting.push({ ...reaction, self, count: 1 });
    schedule();
    return;
  }
  const same = waiting.findLast(({ emoji }) => emoji === reaction.emoji);
  if (!same) return;
  same.count += 1;
  same.senderName = reaction.senderName;
}

function schedule() {
  timer ??= setTimeout(release, Math.max(0, releasedAt + TICK_MS - Date.now()));
}

function release() {
  timer = undefined;
  if (waiting.length === 0) return;
  releasedAt = Date.now();
  const floats = waiting.splice(0, PER_TICK).flatMap((reaction) => makeFloats(reaction, releasedAt));
  reactionsStore.set('floating', [...reactionsStore.get('floating'), ...floats]);
  if (waiting.length > 0) schedule();
}

function makeFloats(reaction: Reaction, bornAt: number): FloatingReaction[] {
  const nextId = () => `r${bornAt.toString(36)}-${++made}`;
  if (reaction.count < BURST_AT) {
    const durMs = FLOAT_MIN_MS + Math.random() * (FLOAT_MAX_MS - FLOAT_MIN_MS);
    return [{ ...reaction, id: nextId(), bornAt, durMs, lane: pickLane(bornAt) }];
  }
  return Array.from({ length: SHARDS }, () => ({
    ...reaction,
    id: nextId(),
    senderName: '',
    count: 1,
    bornAt,
    durMs: SHARD_MS,
    lane: Math.random(),
    shard: true,
  }));
}

/** Away from the lanes in use, or as far from them as a few tries find. */
function pickLane(at: number): number {
  lanes = lanes.filter((recent) => at - recent.at <= LANE_MEMORY_MS);
  const distance = (lane: number) => Math.min(1, ...lanes.map((recent) => Math.abs(recent.lane - lane)));
  let best = Math.random();
  for (let tries = 1; tries < LANE_TRIES && distance(best) < LANE_GAP; tries++) {
    const other = Math.random();
    if (distance(other) > distance(best)) best = other;
  }
  lanes.push({ lane: best, at });
  return best;
}

export function removeFloatingReaction(id: string) {
  const floating = reactionsStore.get('floating');
  const others = floating.filter((float) => float.id !== id);
  if (others.length < floating.length) reactionsStore.set('floating', others);
}

export function clearFloatingReactions() {
  waiting = [];
  clearTimeout(timer);
  timer = undefined;
  reactionsStore.set('floating', []);
}
