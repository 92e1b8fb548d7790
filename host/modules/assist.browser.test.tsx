/*
 * Checks in a real browser that the app's React Native views can be used by keyboard alone:
 * pressing, walking through choices, and moving within a dialog. Each test renders its own small
 * tree, sends keys through `userEvent`, and then looks at the press handler, a field's value or
 * the element that has the focus.
 */
import { Pressable, Text, TextInput, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from '#/components/ui/Button';
import { Dialog, DialogContent, DialogOverlay, DialogPortal, DialogTrigger } from '#/components/ui/Dialog';
import { PortalHost } from '#/components/ui/Portal';
import { StyleProvider } from '#/styling';

test('space presses whatever Enter presses, and types in a field', async () => {
  const onPress = vi.fn();
  await render(
    <View>
      <Pressable role="tab" onPress={onPress}>
        <Text>Dark</Text>
      </Pressable>
      <TextInput aria-label="Name" />
    </View>,
  );
  (page.getByRole('tab').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard(' ');
  // Exactly two: neither key may be lost, nor press twice.
  expect(onPress).toHaveBeenCalledTimes(2);
  // The space must reach the text here instead of being taken for a press.
  await userEvent.type(page.getByLabelText('Name'), 'a b');
  await expect.element(page.getByLabelText('Name')).toHaveValue('a b');
});

test('arrow keys walk through an open list of choices', async () => {
  await render(
    <View aria-modal>
      <Pressable role="tab" aria-label="Light" aria-selected />
      {['One', 'Two', 'Three'].map((name) => (
        <Pressable key={name} role="button" aria-label={name} aria-selected={name === 'Two'} />
      ))}
    </View>,
  );
  const way = [];
  for (const keys of ['{ArrowDown}', '{ArrowDown}', '{ArrowDown}', '{ArrowUp}']) {
    await userEvent.keyboard(keys);
    way.push(document.activeElement?.ariaLabel);
  }
  // The first arrow enters at the selected button, "Two", not at the tab, though that is selected
  // as well. From "Three" the walk wraps round to "Light", and ArrowUp wraps back.
  expect(way).toEqual(['Two', 'Three', 'Light', 'Three']);
});

test('an open dialog holds the focus and gives it back', async () => {
  const button = (name: string) => <Button accessibilityLabel={name} />;
  await render(
    <StyleProvider>
      <PortalHost>
        <Dialog>
          <DialogTrigger asChild>{button('Open')}</DialogTrigger>
          <DialogPortal>
            <DialogOverlay />
            <DialogContent>
              {button('First')}
              {button('Last')}
            </DialogContent>
          </DialogPortal>
        </Dialog>
        {button('Behind')}
      </PortalHost>
    </StyleProvider>,
  );
  const focused = () => document.activeElement?.getAttribute('aria-label');
  (page.getByRole('button', { name: 'Open' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  // Tab must not be sent before the dialog is there, or it would walk the page behind it.
  await expect.element(page.getByRole('button', { name: 'First' })).toBeVisible();
  const way = [];
  for (const keys of ['{Tab}', '{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(keys);
    way.push(focused());
  }
  // The third Tab wraps from the last button to the first, and Shift+Tab wraps back. "Behind"
  // comes next in the page and must not turn up.
  expect(way).toEqual(['First', 'Last', 'First', 'Last']);
  await userEvent.keyboard('{Escape}');
  // Polled, since the focus need not be back the moment the key has been handled.
  await expect.poll(focused).toBe('Open');
});
