/*
 * Checks the avatar's initials, the joining of tiles in a strip and the change between initials
 * and picture. It reads computed styles in a browser, because rounding and hiding are done by
 * style alone.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { Avatar, AvatarFallback, AvatarImage, AvatarStrip, initialsFromName } from './Avatar';

// Middle names are dropped, the address counts only without a name, and a question mark stands
// when both are empty.
test.each([
  ['  ada  king   lovelace ', undefined, 'AL'],
  ['ada', 'x@y.z', 'A'],
  [' ', 'x@y.z', 'X'],
  [undefined, '', '?'],
])('the initials of %j, %j are %s', (name, email, initials) => {
  expect(initialsFromName(name, email)).toBe(initials);
});

const faces = () => [...document.querySelectorAll<HTMLElement>('[data-testid="tile"]')];

test('a strip rounds its two ends only and counts who is left over', async () => {
  const tiles = ['A', 'B', 'C', 'D', 'E'].map((name) => (
    <Avatar key={name} testID="tile">
      <AvatarFallback>{name}</AvatarFallback>
    </Avatar>
  ));
  const screen = await render(<AvatarStrip max={3}>{tiles}</AvatarStrip>);
  const corners = faces().map((tile) => {
    const { borderTopLeftRadius, borderTopRightRadius, marginLeft } = getComputedStyle(tile);
    return [borderTopLeftRadius, borderTopRightRadius, marginLeft].map(Number.parseFloat);
  });
  // Five avatars with max 3 make four tiles. The fourth, which shows +2 and has the round right
  // corners, carries no testID, so C is still square here.
  expect(corners).toEqual([
    [2, 0, 0],
    [0, 0, 1],
    [0, 0, 1],
  ]);
  await expect.element(screen.getByText('+2')).toBeVisible();
});

test('the initials stand until there is a picture, and come back when the next one fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const dot = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>')}`;
  const drawn = (src?: string) => (
    <Avatar>
      <AvatarImage src={src} alt="Ada" />
      <AvatarFallback>{initialsFromName('Ada Lovelace')}</AvatarFallback>
    </Avatar>
  );
  const screen = await render(drawn());
  // The opacity sits on the fallback's view, the parent of the text.
  const initials = () => getComputedStyle(screen.getByText('AL').element().parentElement!).opacity;
  expect(initials()).toBe('1');
  await screen.rerender(drawn(dot));
  await expect.poll(initials).toBe('0');
  // Not a picture, so the browser reports an error for it.
  await screen.rerender(drawn('data:image/png,none'));
  await expect.poll(initials).toBe('1');
  await expect(render(<AvatarFallback />)).rejects.toThrow('AvatarFallback must be rendered inside <Avatar>.');
});
