/*
 * Presses an entry of a context menu that lies over a tile, then asks the document what is on top
 * at that very point. Right after the closing it must not be the tile, and some time later it must
 * be the tile again.
 */
import { Pressable } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { ContextMenu, ContextMenuContent, ContextMenuItem, ContextMenuTrigger } from './ContextMenu';
import { DoubleTapGuard } from './DoubleTapGuard';
import { PortalHost } from './Portal';

afterEach(() => void vi.restoreAllMocks());

test('the second press of a double tap on a menu entry does not reach what the menu covered', async () => {
  // However busy the machine is, the press was just now.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  let place = { x: 0, y: 0 };
  // Asks for the topmost element, so anything laid over the tile makes this false.
  const isTile = (x: number, y: number) => document.elementFromPoint(x, y)?.getAttribute('aria-label') === 'Tile';
  const atClosing = vi.fn();
  // Compares the pressed point with one near the lower edge of the 300 high tile, which should be
  // free already.
  const look = () => atClosing(isTile(place.x, place.y), isTile(place.x, 290));
  await render(
    <StyleProvider>
      <DoubleTapGuard>
        <PortalHost>
          <ContextMenu onOpenChange={(open) => open || setTimeout(look)}>
            <ContextMenuTrigger>
              <Pressable accessibilityLabel="Tile" style={{ height: 300 }} />
            </ContextMenuTrigger>
            <ContextMenuContent>
              <ContextMenuItem>Duplicate</ContextMenuItem>
            </ContextMenuContent>
          </ContextMenu>
        </PortalHost>
      </DoubleTapGuard>
    </StyleProvider>,
  );
  await page.getByLabelText('Tile').click({ button: 'right', position: { x: 30, y: 30 } });
  const entry = page.getByRole('menuitem', { name: 'Duplicate' });
  await expect.element(entry).toBeVisible();
  const { x, y, height } = entry.element().getBoundingClientRect();
  // The same point that the click below hits, in window coordinates.
  place = { x: x + 30, y: y + height / 2 };
  await entry.click({ position: { x: 30, y: height / 2 } });
  await expect.poll(() => atClosing.mock.calls).toEqual([[false, true]]);
  // Only `Date.now` is mocked, so the guard's timer still runs out and uncovers the tile.
  await expect.poll(() => isTile(place.x, place.y)).toBe(true);
});
