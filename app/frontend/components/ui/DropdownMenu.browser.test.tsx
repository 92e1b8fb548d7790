import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { Button } from './Button';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './DropdownMenu';
import { PortalHost } from './Portal';

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('the menu runs an action and closes, keeps open where told, and scrolls when it is long', async () => {
  const onSelect = vi.fn();
  const tree = (disabled: boolean) => (
    <StyleProvider>
      <PortalHost>
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button accessibilityLabel="Actions" disabled={disabled} style={{ marginLeft: 'auto' }} />
          </DropdownMenuTrigger>
          <DropdownMenuContent maxHeight={100}>
            <DropdownMenuItem onSelect={() => onSelect('keep')} closeOnPress={false}>
              Keep {'open'}
            </DropdownMenuItem>
            <DropdownMenuItem>Second</DropdownMenuItem>
            <DropdownMenuItem>Third</DropdownMenuItem>
            <DropdownMenuItem onSelect={() => onSelect('delete')}>Delete</DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </PortalHost>
    </StyleProvider>
  );
  const { rerender } = await render(tree(true));
  await button('Actions').click({ force: true });
  await rerender(tree(false));
  expect(button('Second').query()).toBeNull();

  await button('Actions').click();
  await button('Keep open').click();
  await expect.element(button('Second')).toBeVisible();
  const right = (name: string) => button(name).element().getBoundingClientRect().right;
  expect(right('Second')).toBeCloseTo(right('Actions'), -1);
  await expect.element(button('Delete')).not.toBeInViewport();
  await button('Delete').click();
  await expect.element(button('Second')).not.toBeInTheDocument();
  expect(onSelect.mock.calls).toEqual([['keep'], ['delete']]);
});
