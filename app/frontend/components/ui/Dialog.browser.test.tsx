/*
 * Checks in a real browser how a dialog closes, how it fades and how its card makes way for the
 * keyboard. `tree` builds a full dialog from a few options, and `phone.keyboard` plays the
 * device's keyboard. Positions and heights are polled, since they settle only after animation and
 * layout. All cases but the nested one go without a second dialog.
 */
import { TextInput } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { VynKeyboardProvider } from '#/native-package';
import { StyleProvider } from '#/styling';
import { phone } from '../../../../host/driver';
import {
  Dialog,
  DialogContent,
  DialogOverlay,
  type DialogOverlayProps,
  DialogPortal,
  type DialogProps,
  DialogTitle,
} from './Dialog';
import { PortalHost } from './Portal';
import { Text } from './Text';

const TITLE = 'Rename';

interface Options extends DialogProps, DialogOverlayProps {
  /**
   * Goes to the portal, whereas the options left over in `tree` go to the dialog itself.
   */
  forceMount?: boolean;
  height?: number;
}

const tree = ({ closeOnPress, forceMount, height = 200, children, ...dialog }: Options) => (
  <StyleProvider>
    <VynKeyboardProvider />
    <PortalHost>
      <Dialog {...dialog}>
        <DialogPortal forceMount={forceMount}>
          <DialogOverlay closeOnPress={closeOnPress} />
          <DialogContent testID="card" style={{ height }}>
            <DialogTitle>{TITLE}</DialogTitle>
            {children}
          </DialogContent>
        </DialogPortal>
      </Dialog>
    </PortalHost>
  </StyleProvider>
);

const card = () => page.getByTestId('card').element().getBoundingClientRect();
/**
 * Clicks near the upper left corner of the catcher, which the centred card doesn't cover.
 */
const besideCard = () => page.getByRole('button', { name: 'Dismiss' }).click({ position: { x: 5, y: 5 } });

// The keyboard outlives a rendered tree, so it is put away before the next test.
afterEach(() => phone.keyboard(0, 0));

test('a press beside the card closes the dialog, unless it is told not to', async () => {
  const onOpenChange = vi.fn();
  const { rerender } = await render(tree({ open: true, modal: false, onOpenChange }));
  await besideCard();
  // `modal` is back to its default of true here, so `closeOnPress` alone has to stop the press.
  await rerender(tree({ open: true, closeOnPress: false, onOpenChange }));
  await besideCard();
  expect(onOpenChange).not.toHaveBeenCalled();
  await rerender(tree({ open: true, onOpenChange }));
  await besideCard();
  expect(onOpenChange.mock.calls).toEqual([[false]]);
});

test('the back button closes the dialog on top, and only that, also while one types', async () => {
  const closeLower = vi.fn();
  const closeUpper = vi.fn();
  const upper = (open: boolean) => (
    <>
      <TextInput accessibilityLabel="Name" />
      <Dialog open={open} onOpenChange={closeUpper}>
        <DialogPortal>
          <DialogOverlay />
        </DialogPortal>
      </Dialog>
    </>
  );
  const { rerender } = await render(tree({ open: true, onOpenChange: closeLower, children: upper(true) }));
  // Escape plays the back button in the browser. The upper dialog has an overlay of its own, and
  // just that one answers.
  await userEvent.keyboard('{Escape}');
  expect([closeUpper.mock.calls, closeLower.mock.calls]).toEqual([[[false]], []]);
  await rerender(tree({ open: true, onOpenChange: closeLower, children: upper(false) }));
  // Puts the focus into the text field, to show that Escape reaches the dialog from there too.
  await page.getByLabelText('Name').click();
  await userEvent.keyboard('{Escape}');
  expect(closeLower.mock.calls).toEqual([[false]]);
});

test('the card leaves at once, in a forced portal once it has faded', async () => {
  const title = page.getByRole('heading', { name: TITLE });
  const { rerender } = await render(tree({ open: true }));
  await expect.element(title).toBeVisible();
  await rerender(tree({ open: false }));
  // Asked without waiting: a portal that isn't forced drops its children in the same render.
  expect(title.query()).toBeNull();
  await rerender(tree({ open: true, forceMount: true }));
  // Waits for the card to be fully shown, so that the closing below starts from a finished fade.
  await expect.poll(() => getComputedStyle(page.getByTestId('card').element()).opacity).toBe('1');
  await rerender(tree({ open: false, forceMount: true }));
  expect(title.query()).not.toBeNull();
  await expect.element(title).not.toBeInTheDocument();
});

test('the card keeps above the keyboard, within the window, and comes back', async () => {
  // The keyboard's height of 500 and a gap of 8 above it.
  const above = window.innerHeight - 500 - 8;
  const { rerender } = await render(tree({ open: true, height: 200 }));
  await expect.poll(() => card().height).toBe(200);
  const rest = card().top;

  phone.keyboard(500, 100);
  await expect.poll(() => card().bottom).toBeCloseTo(above, 0);
  expect(card().height).toBeCloseTo(200);
  // Words that appear under the keyboard's eyes find room.
  await rerender(tree({ open: true, height: 240, children: <Text>Taken</Text> }));
  // The card grows from 200 to 240 while the keyboard is up, which shows that its height isn't
  // pinned to the earlier measurement.
  await expect.poll(() => card().height).toBeCloseTo(240);
  expect(card().bottom).toBeCloseTo(above, 0);

  phone.keyboard(0, 100);
  // The card is centred again but 40 higher than at first, so its top lies half of that, 20, above
  // the old one.
  await expect.poll(() => card().top).toBeCloseTo(rest - 20, 0);
});

test('a tall card gives up height instead of leaving the window', async () => {
  await render(tree({ open: true, height: 700 }));
  await expect.poll(() => card().height).toBe(700);
  phone.keyboard(400, 100);
  await expect.poll(() => card().bottom).toBeCloseTo(window.innerHeight - 408, 0);
  // With its lower edge fixed at 408 from the bottom, the card can only shrink until its top
  // stands at the room kept free above.
  expect(card().top).toBeCloseTo(16, 0);
  phone.keyboard(0, 100);
  await expect.poll(() => card().height).toBe(700);
});
