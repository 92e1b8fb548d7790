/*
 * Checks in a real browser when a context menu opens, where it lands and how it stays inside the
 * window. Most cases render `Menu` through `tree` and press it with `finger`, while the hold timer
 * is under the test's control and fired by hand. `Item` writes the pressed point into its label,
 * so finding an entry by name also proves the coordinates that the trigger passed on.
 */
import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { reportMeasuredWindowSize, StyleProvider } from '#/styling';
import { finger } from '../../../../host/views/testFinger';
import { holdTimers } from '../../../../host/views/testTimer';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
  type ContextMenuTriggerProps,
  clampMenuPos,
  useContextMenuRoot,
} from './ContextMenu';
import type { OpenRef } from './contextMenu/hold';
import { PortalHost } from './Portal';

/**
 * Given both to `holdTimers` and to the trigger in `Menu`. The two have to agree, or
 * `holds.fire()` would not stand for the trigger's own timer.
 */
const HOLD_MS = 800;
let holds: ReturnType<typeof holdTimers>;
beforeEach(() => {
  holds = holdTimers(HOLD_MS);
});
afterEach(() => holds.release());

const GATE_MS = 50;
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
/**
 * The name matches as a part of the label, so `item('tile')` finds "tile at 40 20" whatever the
 * point.
 */
const item = (name: string) => page.getByRole('menuitem', { name });

interface MenuProps extends ContextMenuTriggerProps {
  name: string;
  onPress?(): void;
  inner?: ReactNode;
}

const Menu = ({ name, onPress, inner, ...trigger }: MenuProps) => (
  <ContextMenu>
    <ContextMenuTrigger holdMs={HOLD_MS} {...trigger}>
      <Pressable accessibilityLabel={`Open ${name}`} onPress={onPress} style={{ height: 60, marginBottom: 40 }} />
      {inner}
    </ContextMenuTrigger>
    <ContextMenuContent>
      <Item name={name} />
    </ContextMenuContent>
  </ContextMenu>
);

/**
 * Reads the press from the menu's context. Before a press there is no point, and the label says 0
 * 0.
 */
function Item({ name }: { name: string }) {
  const { x = 0, y = 0 } = useContextMenuRoot().triggerPress ?? {};
  const place = [name, 'at', Math.round(x), Math.round(y)].join(' ');
  return <ContextMenuItem>{place}</ContextMenuItem>;
}

const tree = (ui: ReactNode) => (
  <StyleProvider>
    <PortalHost>
      <View style={{ margin: 20 }}>{ui}</View>
    </PortalHost>
  </StyleProvider>
);

/**
 * The first place is the press, the others are moves. The pause outlasts a gate of `GATE_MS` in
 * real time, so that its answer is known before the hold timer fires.
 */
async function hold(...way: [number, number][]) {
  await finger.press(...way[0]);
  for (const place of way.slice(1)) await finger.move(...place);
  await pause(GATE_MS + 1);
  holds.fire();
  await finger.lift();
}

test('a finger held still opens the innermost menu where it lies, and presses nothing', async () => {
  const onPress = vi.fn();
  await render(tree(<Menu name="canvas" inner={<Menu name="tile" onPress={onPress} />} />));
  await finger.tap(60, 140);
  // A move of 25 goes beyond the default `maxMoveDp` of 14, so this hold is given up. The next one
  // moves 10 and counts.
  await hold([60, 140], [60, 165]);
  expect(item('tile').query()).toBeNull();
  // Forgets what the tap and the abandoned hold may have called, so the last check speaks of the
  // successful hold and the menu alone.
  onPress.mockClear();
  await hold([60, 140], [60, 150]);
  await expect.element(item('tile at 40 20')).toBeVisible();
  expect(item('canvas').query()).toBeNull();
  const corner = () => {
    const { left, top } = page.getByRole('menu').element().getBoundingClientRect();
    return [left, top].map(Math.round);
  };
  // The corner is where the finger went down, not where it moved to. In the label the same point
  // is 40 20: the tile starts at x 20, the margin, and at y 120, which is 20 + 60 + 40.
  await expect.poll(corner).toEqual([60, 140]);
  await item('tile').click();
  await expect.element(item('tile')).not.toBeInTheDocument();
  expect(onPress).not.toHaveBeenCalled();
});

test('a secondary click opens at once', async () => {
  const onPress = vi.fn();
  // With a hold of ten seconds, a menu that shows now can't come from the hold timer.
  await render(tree(<Menu name="tile" onPress={onPress} holdMs={10_000} />));
  await page.getByLabelText('Open tile').click({ button: 'right', position: { x: 30, y: 10 } });
  await expect.element(item('tile at 30 10')).toBeVisible();
  expect(onPress).not.toHaveBeenCalled();
});

test('a trigger that is disabled during a press opens nothing', async () => {
  const openRef: OpenRef = { current: null };
  const { rerender } = await render(tree(<Menu name="tile" openRef={openRef} />));
  await finger.press(60, 40);
  await rerender(tree(<Menu name="tile" openRef={openRef} disabled />));
  // Disabling empties the ref too, so a caller from outside can't open the menu either.
  expect(openRef.current).toBeNull();
  holds.fire();
  await pause(50);
  expect(item('tile').query()).toBeNull();
  await finger.lift();
});

test('a forbidden press opens nothing, nor does the next request from outside', async () => {
  const openRef: OpenRef = { current: null };
  await render(tree(<Menu name="tile" openRef={openRef} gateDelayMs={GATE_MS} shouldOpenAfterDelay={() => false} />));
  await hold([60, 40]);
  // The forbidden press also uses up this one request; the request after it goes through again.
  openRef.current!(1, 2);
  await pause(50);
  expect(item('tile').query()).toBeNull();
  openRef.current!(3, 4);
  await expect.element(item('tile at 3 4')).toBeVisible();
});

test('an entry as long as a file name may be wraps inside the window', async () => {
  // 240 letters without a space: the label has to break within a word to fit.
  const name = 'long'.repeat(60);
  await render(tree(<Menu name={name} />));
  await hold([60, 50]);
  await expect.element(item(name)).toBeVisible();
  const { left, right } = item(name).element().getBoundingClientRect();
  expect([left > 0, right < window.innerWidth]).toEqual([true, true]);
});

test('a menu that may be higher than the window scrolls inside it', async () => {
  await render(
    tree(
      <ContextMenu>
        <ContextMenuTrigger>
          <View aria-label="tile" style={{ height: 60 }} />
        </ContextMenuTrigger>
        <ContextMenuContent maxHeight={window.innerHeight + 200}>
          {Array.from({ length: 99 }, (_, at) => (
            <ContextMenuItem key={at}>{`entry ${at}`}</ContextMenuItem>
          ))}
        </ContextMenuContent>
      </ContextMenu>,
    ),
  );
  await page.getByLabelText('tile').click({ button: 'right' });
  // Polled, because the panel is moved up into the window only after its first layout has been
  // measured.
  const bottom = () => page.getByRole('menu').element().getBoundingClientRect().bottom;
  await expect.poll(bottom).toBeLessThan(window.innerHeight);
});

test('a menu stays inside the window, its upper left corner first', () => {
  reportMeasuredWindowSize(1024, 768);
  // 1024 - 230 - 8 = 786 and 768 - 300 - 8 = 460.
  expect(clampMenuPos(1000, 700, 230, 300)).toEqual({ x: 786, y: 460 });
  // A box of 2000 would need a negative corner, so the margin of 8 wins on both axes.
  expect(clampMenuPos(1000, 700, 2000, 2000)).toEqual({ x: 8, y: 8 });
});
