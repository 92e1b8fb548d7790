/*
 * Drives the dropdown menu in a real browser, through a trigger that is a `Button` handed over
 * with `asChild`. One test follows a session from a disabled trigger to the closing entry, the
 * other checks the width of the panel.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { Button } from './Button';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './DropdownMenu';
import { PortalHost } from './Portal';

const names = ['Pin', 'Rename', 'Share', 'Delete'];
/**
 * Exact, so that a name does not also match a longer one that contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('the menu runs an action and closes, keeps open where told, and scrolls when it is long', async () => {
  // Collects the names of the pressed entries in order, which the last check compares as a whole.
  const onSelect = vi.fn();
  const tree = (disabled: boolean) => (
    <StyleProvider>
      <PortalHost>
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button accessibilityLabel="Actions" disabled={disabled} style={{ marginLeft: 'auto', marginRight: 20 }} />
          </DropdownMenuTrigger>
          <DropdownMenuContent maxHeight={100}>
            {names.map((name) => (
              <DropdownMenuItem key={name} onSelect={() => onSelect(name)} closeOnPress={name !== 'Pin'}>
                {name}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      </PortalHost>
    </StyleProvider>
  );
  const { rerender } = await render(tree(true));
  // `force` skips the wait for an enabled button, which would not end here.
  await button('Actions').click({ force: true });
  await rerender(tree(false));
  // The press on the disabled trigger must not have been kept for later, when the trigger is
  // enabled.
  expect(button('Rename').query()).toBeNull();

  await button('Actions').click();
  await button('Pin').click();
  // 'Pin' has `closeOnPress` false, so its neighbours stay.
  await expect.element(button('Rename')).toBeVisible();
  const right = (name: string) => button(name).element().getBoundingClientRect().right;
  // A precision of -1 allows a difference of less than 5 pixels between the right edges.
  expect(right('Rename')).toBeCloseTo(right('Actions'), -1);
  // Four entries do not fit into a `maxHeight` of 100, so the last one has to be scrolled to; the
  // click below does that itself.
  await expect.element(button('Delete')).not.toBeInViewport();
  await button('Delete').click();
  await expect.element(button('Rename')).not.toBeInTheDocument();
  expect(onSelect.mock.calls).toEqual([['Pin'], ['Delete']]);
});

test('an entry as long as a file name may be ends inside the window', async () => {
  // 240 characters without a space, so there is no place to break the line.
  const name = 'long'.repeat(60);
  await render(
    <StyleProvider>
      <PortalHost>
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button accessibilityLabel="Actions" />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start">
            <DropdownMenuItem>{name}</DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </PortalHost>
    </StyleProvider>,
  );
  await button('Actions').click();
  await expect.element(page.getByText(name)).toBeVisible();
  const { left, right } = page.getByText(name).element().getBoundingClientRect();
  expect([left > 0, right < window.innerWidth]).toEqual([true, true]);
});
