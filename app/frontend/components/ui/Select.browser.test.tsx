/*
 * Runs Select in a real browser, inside the style provider and portal host that its list needs.
 * The tests follow the chosen value between owner and trigger, the race between measuring and
 * opening, presses beside a list within a dialog, and the list's place when the keyboard goes.
 */
import { useState } from 'react';
import { UIManager, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setVynValue } from '#/native-package';
import { StyleProvider } from '#/styling';
import { Button } from './Button';
import { Dialog, DialogContent, DialogOverlay, DialogPortal } from './Dialog';
import { PortalHost } from './Portal';
import { Select, SelectContent, SelectItem, type SelectProps, SelectTrigger } from './Select';
import { Text } from './Text';

const trigger = () => page.getByTestId('trigger');
const item = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * `pen` has both a label and content of its own, so a test can tell which of the two the trigger
 * shows.
 */
const Sort = (props: SelectProps<string>) => (
  <Select {...props}>
    <SelectTrigger testID="trigger" />
    <SelectContent>
      <SelectItem value="name" label="Name" />
      <SelectItem value="size" label="Size" />
      <SelectItem value="pen" label="Pen">
        <Text>Drawn pen</Text>
      </SelectItem>
    </SelectContent>
  </Select>
);

const show = (ui: React.ReactNode) =>
  render(
    <StyleProvider>
      <PortalHost>{ui}</PortalHost>
    </StyleProvider>,
  );

test('shows what its owner holds, whatever was picked before', async () => {
  const onValueChange = vi.fn();
  // Filled in by Form as it renders, so that the test can change the owner's value from outside.
  let setValue = (_?: string) => {};
  function Form() {
    const [value, set] = useState<string>();
    setValue = set;
    return (
      <Sort
        value={value}
        onValueChange={(next) => {
          onValueChange(next);
          // The owner hears of `size` but doesn't take it over, so its value stays what it was.
          if (next !== 'size') set(next);
        }}
      />
    );
  }
  await show(<Form />);
  await expect.element(trigger()).toHaveTextContent('Select…');
  await trigger().click();
  await item('Drawn pen').click();
  await expect.element(item('Name')).not.toBeInTheDocument();
  expect(onValueChange.mock.calls).toEqual([['pen']]);
  await expect.element(trigger()).toHaveTextContent('Drawn pen');

  // Refused by the owner.
  await trigger().click();
  // Size has no content of its own, so what was kept for `pen` stays, and it still matches the
  // value the owner holds.
  await item('Size').click();
  await expect.element(trigger()).toHaveTextContent('Drawn pen');
  // The content kept for `pen` no longer matches the value, so the trigger falls back to the label
  // of `name`.
  setValue('name');
  await expect.element(trigger()).toHaveTextContent('Name');
  setValue(undefined);
  await expect.element(trigger()).toHaveTextContent('Select…');
});

test('a late measurement does not open a list again that was closed', async () => {
  let answer = () => {};
  // Holds the measurement back until `answer` is called. The list then opens by its timer, at an
  // assumed place.
  const measure = vi.spyOn(UIManager, 'measureInWindow').mockImplementation((_node, tell) => {
    answer = () => tell(10, 10, 100, 40);
  });
  const onOpenChange = vi.fn();
  await show(<Sort onOpenChange={onOpenChange} />);
  await trigger().click();
  await item('Name').click();
  await expect.element(item('Size')).not.toBeInTheDocument();
  // Comes after the timer has opened the list and the press on Name has closed it. A second
  // `[true]` in the calls would mean that it had opened again.
  answer();
  measure.mockRestore();
  expect(onOpenChange.mock.calls).toEqual([[true], [false]]);
});

test('a press beside a list that opened from a dialog closes the list and nothing else', async () => {
  const onPress = vi.fn();
  const onOpenChange = vi.fn();
  await show(
    <Dialog open onOpenChange={onOpenChange}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={{ height: 400 }}>
          <Button onPress={onPress}>
            <Text>Save</Text>
          </Button>
          <Sort />
        </DialogContent>
      </DialogPortal>
    </Dialog>,
  );
  await trigger().click();
  await expect.element(item('Size')).toBeVisible();
  // Save lies under the list's overlay, so the press goes to the overlay at the spot where Save
  // is. The position counts from the overlay's corner, which fits window coordinates as long as
  // the overlay starts at the window's corner.
  const { x, y } = item('Save').element().getBoundingClientRect();
  await page
    .getByRole('button', { name: 'Dismiss' })
    .last()
    .click({ position: { x: x + 5, y: y + 5 } });
  await expect.element(item('Size')).not.toBeInTheDocument();
  // The press neither fell through to Save nor closed the dialog as well.
  expect([onPress, onOpenChange].map((call) => call.mock.calls.length)).toEqual([0, 0]);
  // With the list closed, nothing may be left lying over the dialog, so Save takes presses again.
  await item('Save').click();
  expect(onPress).toHaveBeenCalledOnce();
});

test('the list stands still while the keyboard leaves', async () => {
  const keyboard = (height: number) => setVynValue('__vynKeyboardHeight:target', height);
  // Set before the list opens: with 300 taken from the bottom, the list has to go above its
  // button.
  keyboard(300);
  await show(
    <View style={{ marginTop: 560 }}>
      <Sort />
    </View>,
  );
  await trigger().click();
  await expect.element(item('Size')).toBeVisible();
  const top = () => Math.round(item('Size').element().getBoundingClientRect().top);
  // The button starts 560 from the top, so a smaller number means that the item lies above it.
  await expect.poll(top).toBeLessThan(560);
  keyboard(0);
  // Gives the list a frame in which it could move, or the check below would pass too early.
  await new Promise(requestAnimationFrame);
  // Below its button there is room again.
  expect(top()).toBeLessThan(560);
});
