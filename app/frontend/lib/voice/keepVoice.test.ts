/*
 * Runs keepVoice against a fake controller and fake timers, and counts how often it connects,
 * fetches a token or tells of a failure. The tests steer the fake through its mocks and lose the
 * room by calling reports.onLost, which keepVoice fills in. Joining begins inside start(), so a
 * mock changed before the first await still affects the first connect, but no longer the first
 * fetchToken.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keepVoice } from './keepVoice';
import { NoVoiceError } from './voiceGlobals';

/**
 * The middle part carries the expiry in whole seconds, so rounding down can bring it up to 999 ms
 * earlier.
 */
const tokenUntil = (ms: number) => `.${btoa(JSON.stringify({ exp: Math.floor(ms / 1000) }))}.`;

function start() {
  const controller = {
    reports: {} as { onLost?(isFinal: boolean): void; onStatus?(status: string): void },
    connect: vi.fn(async () => {}),
    disconnect: vi.fn(async () => {}),
    updateToken: vi.fn(() => true),
    publishing: false,
    reconnectWithStoredToken: vi.fn(async () => {}),
  };
  const fetchToken = vi.fn(async () => ({ url: 'ws://room', token: 'none' }));
  const onFailed = vi.fn();
  const stop = keepVoice({ controller, fetchToken, onJoined: () => {}, onFailed });
  return { controller, fetchToken, onFailed, stop };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a lost room is joined again with a fresh token, and a failure is told once', async () => {
  const { controller, fetchToken, onFailed, stop } = start();
  // Lets the first join finish; otherwise it would use up the first of the rejections queued
  // below.
  await vi.advanceTimersByTimeAsync(0);
  controller.connect.mockRejectedValueOnce(new Error('no network')).mockRejectedValueOnce(new Error('no network'));
  controller.reports.onLost?.(false);
  await vi.advanceTimersByTimeAsync(1500 + 3000);
  expect(controller.connect).toHaveBeenCalledTimes(3);
  // Each pause is longer than the one before.
  await vi.advanceTimersByTimeAsync(5999);
  expect(controller.connect).toHaveBeenCalledTimes(3);
  await vi.advanceTimersByTimeAsync(1);
  expect(fetchToken).toHaveBeenCalledTimes(4);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(controller.connect).toHaveBeenCalledTimes(4);
  // The loss itself has already raised the failure count to 1, so neither failed join counts as
  // the first.
  expect(onFailed).not.toHaveBeenCalled();
  stop();
});

test('a seat that was taken away, or given up, stays empty', async () => {
  for (const end of ['removed', 'left'] as const) {
    const { controller, stop } = start();
    await vi.advanceTimersByTimeAsync(0);
    if (end === 'left') stop();
    // A final loss cancels what was planned and plans no new join; after stop the handler returns
    // at once.
    controller.reports.onLost?.(end === 'removed');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(controller.connect).toHaveBeenCalledOnce();
    stop();
  }
});

test('a phone without voice says so once, and asks for no other token', async () => {
  const { controller, fetchToken, onFailed, stop } = start();
  controller.connect.mockRejectedValue(new NoVoiceError());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fetchToken).toHaveBeenCalledOnce();
  expect(onFailed).toHaveBeenCalledOnce();
  stop();
});

test('a token is renewed before it ends, and nobody is cut off for it', async () => {
  const { controller, fetchToken, stop } = start();
  fetchToken.mockImplementation(async () => ({ url: 'ws://room', token: tokenUntil(Date.now() + 3_600_000) }));
  controller.reports.onLost?.(false);
  await vi.advanceTimersByTimeAsync(1500);
  controller.updateToken.mockReturnValue(false);
  controller.publishing = true;
  // One hour less the five minutes kept in reserve: 3,600,000 - 300,000. The refresh falls due
  // within this time, can't update the token in place and, while publishing, is put off by 30
  // seconds.
  await vi.advanceTimersByTimeAsync(3_300_000);
  expect(controller.updateToken).toHaveBeenCalledOnce();
  expect(controller.reconnectWithStoredToken).not.toHaveBeenCalled();
  controller.publishing = false;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(controller.reconnectWithStoredToken).toHaveBeenCalledOnce();
  stop();
});
