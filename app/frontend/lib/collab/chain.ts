/** The room's lasting changes form one chain: who has the same head as the server has seen the same changes. */
import { type Clock, systemClock } from '#/lib/time/clock';
import type { ChainStamp, RecordStamp } from './wire';

export const CHAIN_GENESIS = '0000000000000000';

const OFFSET_BASIS = 14695981039346656037n;
const PRIME = 1099511628211n;

/** FNV-1a, 64 bits, as 16 hexadecimal digits. */
export function fnv1a64Hex(text: string): string {
  let hash = OFFSET_BASIS;
  for (const byte of new TextEncoder().encode(text)) hash = BigInt.asUintN(64, (hash ^ BigInt(byte)) * PRIME);
  return hash.toString(16).padStart(16, '0');
}

/** The head after a record. */
export const chainNext = (head: string, seq: number, op = '', opItem = ''): string =>
  fnv1a64Hex(`${head}|${seq}|${op}|${opItem}`);

export type SyncState = 'ok' | 'syncing';
/** The heads differ, a record is missing, or nothing came although the server is ahead. */
export type DivergenceReason = 'head' | 'gap' | 'behind';

export interface ChainCallbacks {
  onDivergence(seq: number, reason: DivergenceReason): void;
  onSyncState(state: SyncState): void;
}

const GAP_MS = 2000;
const RESYNC_PAUSE_MS = 5000;

const isStamp = (stamp: Partial<RecordStamp> | null | undefined): stamp is RecordStamp =>
  typeof stamp?.seq === 'number' && !Number.isNaN(stamp.seq);

/** This device's place in the chain: takes stamps in any order, applies them in theirs, and notices what is missing. */
export class ChainTracker {
  private seq = 0;
  private head = CHAIN_GENESIS;
  /** Until a position was adopted, stamps only wait. */
  private ready = false;
  private readonly pending = new Map<number, RecordStamp>();
  private cancelGapTimer: (() => void) | null = null;
  private syncing = false;
  private lastResyncAt = 0;
  private callbacks: ChainCallbacks | null = null;

  constructor(private readonly clock: Clock = systemClock) {}

  setCallbacks(callbacks: ChainCallbacks) {
    this.callbacks = callbacks;
  }

  get position(): ChainStamp {
    return { seq: this.seq, chainHead: this.head };
  }

  get isSyncing() {
    return this.syncing;
  }

  get isReady() {
    return this.ready;
  }

  reset() {
    this.clearGapTimer();
    this.pending.clear();
    this.seq = 0;
    this.head = CHAIN_GENESIS;
    this.ready = false;
    this.syncing = false;
    this.lastResyncAt = 0;
  }

  /** The server says where this device stands. */
  adopt(stamp: Partial<ChainStamp> | null | undefined) {
    if (!isStamp(stamp)) return;
    this.seq = stamp.seq;
    this.head = stamp.chainHead || CHAIN_GENESIS;
    this.ready = true;
    for (const seq of [...this.pending.keys()]) if (seq <= this.seq) this.pending.delete(seq);
    this.clearGapTimer();
    this.endSync();
    this.drain();
  }

  /** A resynchronisation that failed: the next check asks again. */
  endSync() {
    if (!this.syncing) return;
    this.syncing = false;
    this.callbacks?.onSyncState('ok');
  }

  /** One record was applied here, or was made here and answered. */
  observe(stamp: Partial<RecordStamp> | null | undefined) {
    if (!isStamp(stamp) || !stamp.chainHead) return;
    if (this.ready && stamp.seq <= this.seq) return;
    this.pending.set(stamp.seq, stamp);
    if (this.ready) this.drain();
  }

  /** Compares with where the server stands. */
  check(server: Partial<ChainStamp> | null | undefined) {
    if (!isStamp(server) || !this.ready || this.syncing) return;
    if (server.seq === this.seq) {
      if (server.chainHead && server.chainHead !== this.head) this.diverge('head');
    } else if (server.seq > this.seq) {
      if (this.pending.has(this.seq + 1)) this.drain();
      else this.armGapTimer();
    }
  }

  private drain() {
    for (let next = this.take(); next; next = this.take()) {
      if (chainNext(this.head, next.seq, next.op, next.opItem) !== next.chainHead) return this.diverge('head');
      this.seq = next.seq;
      this.head = next.chainHead;
    }
    if (this.pending.size > 0) this.armGapTimer();
    else this.clearGapTimer();
  }

  private take() {
    const next = this.pending.get(this.seq + 1);
    this.pending.delete(this.seq + 1);
    return next;
  }

  private armGapTimer() {
    if (this.cancelGapTimer || this.syncing) return;
    this.cancelGapTimer = this.clock.after(GAP_MS, () => {
      this.cancelGapTimer = null;
      if (this.pending.size === 0) this.diverge('behind');
      else if (this.pending.has(this.seq + 1)) this.drain();
      else this.diverge('gap');
    });
  }

  private clearGapTimer() {
    this.cancelGapTimer?.();
    this.cancelGapTimer = null;
  }

  private diverge(reason: DivergenceReason) {
    const now = this.clock.now();
    if (this.syncing || now - this.lastResyncAt < RESYNC_PAUSE_MS) return;
    this.syncing = true;
    this.lastResyncAt = now;
    this.clearGapTimer();
    this.pending.clear();
    this.callbacks?.onSyncState('syncing');
    this.callbacks?.onDivergence(this.seq, reason);
  }
}
