/** A finger on the glass, for tests: real touches, made by the browser itself. Places are in the test's own window. */
import { cdp } from 'vitest/browser';

type Touch = 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel';
type Mouse = 'mousePressed' | 'mouseMoved' | 'mouseReleased';

/**
 * Only the two commands used here, since the session is cast to this type.
 */
interface Session {
  send(
    method: 'Input.dispatchMouseEvent',
    params: { type: Mouse; x: number; y: number; button: 'left'; buttons: number; clickCount: number },
  ): Promise<void>;
  send(
    method: 'Input.dispatchTouchEvent',
    params: { type: Touch; touchPoints: { x: number; y: number }[] },
  ): Promise<void>;
}

/**
 * The test may run in a frame that the page shifts and scales, while the browser counts from the
 * page's corner. With the frame at 100 and drawn at half size, x = 40 becomes 120. Without a frame
 * the place stays as it is.
 */
function inPage(x: number, y: number) {
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / window.innerWidth : 1;
  return { x: (frame?.left ?? 0) + x * scale, y: (frame?.top ?? 0) + y * scale };
}

/**
 * A lift or a cancel sends no points: no finger is left on the glass.
 */
async function send(type: Touch, touchPoints: { x: number; y: number }[] = []) {
  await (cdp() as unknown as Session).send('Input.dispatchTouchEvent', { type, touchPoints });
  // The browser hands moves over with the next frame.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}

export const finger = {
  press: (x: number, y: number) => send('touchStart', [inPage(x, y)]),
  move: (x: number, y: number) => send('touchMove', [inPage(x, y)]),
  lift: () => send('touchEnd'),
  /** The system takes the touch away. */
  cancel: () => send('touchCancel'),
  async tap(x: number, y: number) {
    await finger.press(x, y);
    await finger.lift();
  },
  // Needs at least one place; the finger is lifted at the last one.
  async drag(...way: [number, number][]) {
    await finger.press(...way[0]);
    for (const place of way.slice(1)) await finger.move(...place);
    await finger.lift();
  },
};

export const mouse = {
  async drag(...way: [number, number][]) {
    const act = async (type: Mouse, place: [number, number]) => {
      // The button stays down during moves: `followTouch` takes a mouse move without buttons for a
      // lost release and ends the touch with null.
      const buttons = type === 'mouseReleased' ? 0 : 1;
      const event = { type, ...inPage(...place), button: 'left', buttons, clickCount: 1 } as const;
      await (cdp() as unknown as Session).send('Input.dispatchMouseEvent', event);
    };
    await act('mousePressed', way[0]);
    for (const place of way.slice(1)) await act('mouseMoved', place);
    await act('mouseReleased', way.at(-1)!);
  },
};
