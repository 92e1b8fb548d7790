/*
 * Checks the drag logic without a slider. Scripted values are fed to `follow`, and the effects
 * write to one log, so the tests compare the order of calls as well as the calls themselves.
 */
import { expect, test, vi } from 'vitest';
import { createSpeakDrag, type Speaker } from './speakDrag';

/**
 * `now` is the object `read` returns, so a test can change the speaker in mid-drag. A granted
 * floor does not set `isHolding` by itself, and ticks and heavy feedback stay out of the log.
 */
function hold(speaker: Partial<Speaker> = {}) {
  const now = { isFree: false, isMicOn: false, isHolding: false, isVoiceDown: false, isBlocked: false, ...speaker };
  const log: string[] = [];
  const grant = vi.fn(async () => true);
  const drag = createSpeakDrag({
    read: () => now,
    place: (value) => log.push(`knob ${value}`),
    requestFloor() {
      log.push('ask');
      return grant();
    },
    releaseFloor: () => log.push('give back'),
    toggleMic: () => log.push('toggle'),
    feel: { tick: () => {}, denied: () => log.push('denied'), heavy: () => {} },
  });
  // The first value begins the drag and the last one is repeated as its end. A single value such
  // as [0.4] is therefore a tap: begun and ended in the same place.
  const slide = (...values: number[]) => {
    drag.follow(values[0], 'begin');
    for (const value of values.slice(1)) drag.follow(value, 'change');
    drag.follow(values.at(-1)!, 'end');
  };
  return { now, log, grant, drag, slide };
}

// Each row gives the speaker's differences from a silent one, the knob's values and the expected
// log. In [0, 0.95, 0.8, 0.95] the step to 0.8 gives the floor back, so the second 0.95 asks
// again.
test.each<[string, Partial<Speaker>, number[], string[]]>([
  ['held at the end', {}, [0, 0.95], ['ask', 'give back', 'knob 0']],
  ['there and back and there', {}, [0, 0.95, 0.8, 0.95], ['ask', 'give back', 'ask', 'give back', 'knob 0']],
  ['begun in the middle', {}, [0.5, 1], ['knob 0']],
  ['while another speaks', { isBlocked: true }, [0, 1], ['denied', 'give back', 'knob 0']],
  ['a free microphone, off', { isFree: true }, [0.2, 0.95], ['toggle']],
  ['free, begun in the middle', { isFree: true }, [0.5, 1], ['knob 0']],
  ['free, tapped', { isFree: true }, [0.3, 0.33], ['knob 0']],
  ['free without voice', { isFree: true, isVoiceDown: true }, [0, 1], ['denied', 'knob 0']],
  ['a free microphone, on, tapped', { isFree: true, isMicOn: true }, [0.4], ['toggle']],
  ['on, moved and left at the end', { isFree: true, isMicOn: true }, [0.5, 1], ['knob 1']],
  ['on, slid back', { isFree: true, isMicOn: true }, [1, 0.3], ['toggle']],
])('the knob %s', (_, speaker, values, expected) => {
  const { slide, log } = hold(speaker);
  slide(...values);
  expect(log).toEqual(expected);
});

test('a floor that is granted after the knob was let go is given back', async () => {
  const { slide, log, grant } = hold();
  let answer = (_granted: boolean) => {};
  // The promise stays open until `answer` is called, so the whole slide is over before the floor
  // is granted.
  grant.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  slide(0, 1);
  // Drops what the slide itself logged, its own 'give back' included. What follows can only come
  // from the late answer.
  log.length = 0;
  answer(true);
  await expect.poll(() => log).toEqual(['give back']);
});

test('leaving the app, or getting an open microphone in the middle, keeps no floor', () => {
  const gone = hold();
  gone.drag.follow(0, 'begin');
  gone.drag.follow(1, 'change');
  gone.drag.leave();
  expect(gone.log).toEqual(['ask', 'give back', 'knob 0']);

  const opened = hold();
  opened.drag.follow(0, 'begin');
  opened.drag.follow(1, 'change');
  // The right to speak freely arrives while the floor is requested. The end must still give the
  // floor back before it treats the microphone as free.
  opened.now.isFree = true;
  opened.drag.follow(0.5, 'end');
  expect(opened.log).toEqual(['ask', 'give back', 'knob 0']);
});
