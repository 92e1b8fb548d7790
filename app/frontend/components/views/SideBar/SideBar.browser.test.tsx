/*
 * Checks in a real browser where the side bar stands: its margins, its way above the keyboard, its
 * distance from the puck and its closing. Each test renders the same small panel and steers it
 * from outside, through shared Vyn values and a simulated keyboard. Since the panel moves over
 * time, positions are polled until they fit rather than read once. The expected numbers rest on a
 * window of 412 by 915 unless a test sets its own.
 */
import { TextInput, View } from 'react-native';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { getVynValue, setVynValue, useVynValueState, VynBind, VynKeyboardProvider } from '#/native-package';
import { PUCK_CORNER_CODE } from '#/state/canvas/chromeGeometry';
import { CHROME_RETRACT, PUCK_CORNER } from '#/state/canvas/uiSlots';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { SideBar, useSideBarBottomBind } from './SideBar';

/**
 * The slot that opens the panel: 1 is open, 0 is closed. Tests write it directly, and the close
 * button does so through onClose.
 */
const OPEN = 'test:open';

/**
 * Uses the bottom bind as a real composer would, so it has to be rendered inside SideBar.
 */
function Composer() {
  return (
    <VynBind testID="composer" bind={useSideBarBottomBind()} style={{ height: 40 }}>
      <TextInput testID="field" style={{ height: 40 }} />
    </VynBind>
  );
}

/**
 * With hug, the content asks for its own height and may shrink; without it, the content grows to
 * fill the panel.
 */
function Panel({ hug, content = 100 }: { hug: boolean; content?: number }) {
  const visible = useVynValueState(OPEN) >= 1;
  return (
    <SideBar hug={hug} visible={visible} onClose={() => setVynValue(OPEN, 0)}>
      <View testID="content" style={{ flexGrow: hug ? 0 : 1, flexShrink: 1, flexBasis: content }} />
      <Composer />
    </SideBar>
  );
}

/**
 * The field named "outside" lies beside the panel, for the test in which the keyboard belongs to
 * something else.
 */
const show = (hug: boolean, content?: number) =>
  render(
    <StyleProvider config={appStyleConfig}>
      <VynKeyboardProvider>
        <View style={{ flex: 1 }}>
          <TextInput testID="outside" style={{ height: 40 }} />
          <Panel hug={hug} content={content} />
        </View>
      </VynKeyboardProvider>
    </StyleProvider>,
  );
const box = (testID: string) => page.getByTestId(testID).element().getBoundingClientRect();

// Set before rendering, so each test begins with an open panel.
beforeEach(() => setVynValue(OPEN, 1));
// These values and the window outlive a test, so keyboard and size are put back for the next one.
afterEach(async () => {
  await cleanup();
  window.vynPhone.keyboard(0, 0);
  await page.viewport(412, 915);
});

// Without hug, the height decides, and the limit lies between 599 and 600. With hug, the content
// counts as well: at 599, a content of 100 leaves the chrome alone, but 900 covers it.
test.each([
  { height: 599, hug: false, content: 100, covers: 1 },
  { height: 600, hug: false, content: 100, covers: 0 },
  { height: 599, hug: true, content: 100, covers: 0 },
  { height: 599, hug: true, content: 900, covers: 1 },
])('a window $height high, hug $hug, content $content: covers the chrome $covers', async (given) => {
  await page.viewport(412, given.height);
  await show(given.hug, given.content);
  // The free space above and below the panel. It is 12 each when the chrome is covered and 60 each
  // when it stays.
  const margins = () => {
    const frame = box(given.hug ? 'kbtrace-band' : 'kbtrace-clip');
    return [frame.top, given.height - frame.bottom];
  };
  await expect.poll(margins).toEqual(given.covers ? [12, 12] : [60, 60]);
  await expect.poll(() => getVynValue(CHROME_RETRACT)).toBe(given.covers);
  // Closing must give the chrome back, also in the cases that had covered it.
  setVynValue(OPEN, 0);
  await expect.poll(() => getVynValue(CHROME_RETRACT)).toBe(0);
});

test.each([
  { hug: false, content: 100, visible: 'kbtrace-clip' },
  { hug: true, content: 300, visible: 'kbtrace-hug' },
  { hug: true, content: 900, visible: 'kbtrace-hug' },
])('the keyboard never covers what it writes into: hug $hug, content $content', async ({ hug, content, visible }) => {
  await show(hug, content);
  await userEvent.click(page.getByTestId('field'));
  // The panel begins to follow once the field is found.
  window.vynPhone.keyboard(100, 0);
  // The panel ends 8 above the keyboard: 915 - 100 - 8 = 807.
  await expect.poll(() => box(visible).bottom).toBe(915 - 100 - 8);
  window.vynPhone.keyboard(400, 400);
  // Deviations are collected instead of thrown: polling would try again after a passing error, and
  // a single bad moment on the way would be lost.
  const faults: unknown[] = [];
  const look = () => {
    const keyboard = getVynValue('__vynKeyboardHeight');
    const panel = box(visible);
    const composer = box('composer');
    // Allows 1 pixel for rounding. With the keyboard at 200, the panel may reach down to 716.
    const isHidden = panel.bottom > 915 - keyboard + 1;
    if (isHidden || Math.abs(panel.bottom - composer.bottom) > 2)
      faults.push([keyboard, panel.bottom, composer.bottom]);
  };
  // Polled every 15 ms, it checks the positions each time on the way up, not just at the end.
  const height = () => {
    look();
    return getVynValue('__vynKeyboardHeight:settled');
  };
  await expect.poll(height, { interval: 15 }).toBe(400);
  await expect.poll(() => box(visible).bottom).toBe(915 - 400 - 8);
  look();
  expect(faults).toEqual([]);
  window.vynPhone.keyboard(0, 50);
  // With the keyboard gone, the panel rests 60 above the window's edge again, at 855.
  await expect.poll(() => box(visible).bottom).toBe(915 - 60);
});

test('the keyboard of a field elsewhere moves nothing', async () => {
  await show(true, 300);
  const before = box('kbtrace-hug');
  await userEvent.click(page.getByTestId('outside'));
  window.vynPhone.keyboard(400, 50);
  await expect.poll(() => getVynValue('__vynKeyboardHeight:settled')).toBe(400);
  // A wrong movement could start late, so the test waits a little longer before it compares.
  await new Promise((done) => setTimeout(done, 150));
  expect(box('kbtrace-hug')).toEqual(before);
});

test('it stands away from the puck, and out of reach once it has closed', async () => {
  await page.viewport(250, 915);
  await show(true);
  // The gaps to the left and right edge; a negative one means the band reaches past the window.
  const sides = () => [box('kbtrace-band').left, 250 - box('kbtrace-band').right];
  setVynValue(PUCK_CORNER, PUCK_CORNER_CODE.bl);
  // The band is 240 wide here: 250 + 2 - 12. It cannot keep 12 on both sides, so it keeps them on
  // the side without the puck and goes 2 past the other.
  await expect.poll(() => sides()).toEqual([-2, 12]);
  setVynValue(PUCK_CORNER, PUCK_CORNER_CODE.br);
  await expect.poll(() => sides()).toEqual([12, -2]);
  await userEvent.click(page.getByRole('button', { name: 'Close panel' }));
  // Being closed must hide the field as well, not just move the panel.
  await expect.element(page.getByTestId('field')).not.toBeVisible();
});
