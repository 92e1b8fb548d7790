/**
 * Start-up in stages: the splash screen stays until the first screen has something to show, the canvas chrome follows
 * one frame later, the heavier extras after that. Each stage is a gate: a named switch in a slot, opened once.
 */
import type { ReactNode } from 'react';
import { getVynValue, hideSplashScreen, setVynValue, useVynValueState } from '#/native-package';

const SPLASH_DELAY_MS = 900;
/** A splash screen that never says it is gone must not keep the canvas without its tools. */
const SPLASH_HIDE_LIMIT_MS = 2000;
const EXTRAS_DELAY_MS = 600;
const CHROME_FALLBACK_MS = 2500;

const slotOf = (gate: string) => `boot:${gate}`;
const waiters = new Map<string, (() => void)[]>();
let splashReleased = false;

const delay = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
const nextFrame = () => new Promise<void>((resolve) => requestAnimationFrame(() => resolve()));

export const isGateOpen = (gate: string): boolean => getVynValue(slotOf(gate)) >= 1;

export function openGate(gate: string) {
  if (isGateOpen(gate)) return;
  setVynValue(slotOf(gate), 1);
  const waiting = waiters.get(gate) ?? [];
  waiters.delete(gate);
  for (const resolve of waiting) resolve();
}

export function whenGate(gate: string): Promise<void> {
  if (isGateOpen(gate)) return Promise.resolve();
  return new Promise((resolve) => waiters.set(gate, [...(waiters.get(gate) ?? []), resolve]));
}

export function resetGate(gate: string) {
  setVynValue(slotOf(gate), 0);
}

export const useGate = (gate: string): boolean => useVynValueState(slotOf(gate)) >= 1;

/** Mounts its children once the gate is open. */
export function BootMount({ gate, children }: { gate: string; children?: ReactNode }) {
  return useGate(gate) ? children : null;
}

/** Takes the splash screen away, once per process; resolves when it is gone. */
export async function releaseSplash(): Promise<void> {
  if (splashReleased) return whenGate('splash');
  splashReleased = true;
  await nextFrame();
  await delay(SPLASH_DELAY_MS);
  await Promise.race([hideSplashScreen({ policy: 'finish' }), delay(SPLASH_HIDE_LIMIT_MS)]);
  openGate('splash');
}

async function openChromeThenExtras() {
  openGate('chrome');
  await delay(EXTRAS_DELAY_MS);
  openGate('extras');
}

/** The canvas shows its drawing: off with the splash, then bring the tools. */
export async function openCanvasRestored() {
  if (isGateOpen('restored')) return;
  openGate('restored');
  await releaseSplash();
  await nextFrame();
  await openChromeThenExtras();
}

/** Releases the splash after `ms`, whatever became of the screen that should; returns its canceller. */
export function armSplashFallback(ms: number): () => void {
  const timer = setTimeout(releaseSplash, ms);
  return () => clearTimeout(timer);
}

/** Brings the canvas its tools even when it never reports its drawing restored; returns its canceller. */
export function armCanvasChromeFallback(): () => void {
  const timer = setTimeout(async () => {
    if (isGateOpen('chrome')) return;
    await releaseSplash();
    if (!isGateOpen('chrome')) await openChromeThenExtras();
  }, CHROME_FALLBACK_MS);
  return () => clearTimeout(timer);
}
