/*
 * Drives the dialog in a real browser, since focus, selection and layout are what it is about. A
 * single helper renders it inside the style provider and portal host it needs; changing `mode`
 * through `rerender` plays the part of the owner. The mocks are shared by the tests, so their call
 * counts carry over unless cleared.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { type ItemDialogMode, NewItemDialog } from './NewItemDialog';

const onSubmit = vi.fn();
const onClose = vi.fn();
const dialog = (mode: ItemDialogMode | null) => (
  <StyleProvider config={appStyleConfig}>
    <PortalHost>
      <NewItemDialog mode={mode} onSubmit={onSubmit} onClose={onClose} />
    </PortalHost>
  </StyleProvider>
);
const field = page.getByRole('textbox');

test('each item starts with its own name, and what is typed takes its place and is handed over unchanged', async () => {
  const { rerender } = await render(dialog({ type: 'rename-drawing', id: 'a', name: 'Sketch' }));
  await expect.element(page.getByText('Rename Drawing')).toBeVisible();
  await expect.element(field).toHaveValue('Sketch');
  await expect.element(field).toHaveFocus();

  // The id stays 'a' and the type alone changes, which must be enough to start afresh with
  // 'Notes'.
  await rerender(dialog({ type: 'rename-folder', id: 'a', name: 'Notes' }));
  await expect.element(field).toHaveValue('Notes');
  // Polled, as the selection may settle a moment after the focus. The typing below relies on it to
  // replace the old name.
  await expect.poll(() => getSelection()?.toString()).toBe('Notes');
  await userEvent.keyboard('  Maths {Enter}');
  expect(onSubmit).toHaveBeenLastCalledWith('  Maths ');

  // Nothing is typed here: an empty name is allowed and handed over as ''.
  await rerender(dialog({ type: 'create-drawing' }));
  await page.getByRole('button', { name: 'New Drawing' }).click();
  expect(onSubmit).toHaveBeenLastCalledWith('');
  // Submitting does not close the dialog by itself; that is left to the owner.
  expect(onClose).not.toHaveBeenCalled();
});

test('a deletion waits until its words are typed; a press beside the card only closes', async () => {
  // Clears the submissions of the test above. `onClose` needs none, as that test ends with it
  // uncalled.
  onSubmit.mockClear();
  // '$&' has a special meaning in the replacement string of `replace`, so this name shows whether
  // it is inserted literally.
  await render(dialog({ type: 'confirm-delete-drawing', id: 'a', name: '$& Skétch' }));
  await expect.element(page.getByPlaceholder('Type Delete $& Skétch')).toHaveValue('');
  await expect.element(field).not.toHaveFocus();
  await field.fill('Delete Sketch');
  // Enter takes another way than the button, and must be refused as well.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Delete Drawing' })).toBeDisabled();
  // Pressed near the corner, because the card covers the middle.
  await page.getByRole('button', { name: 'Dismiss' }).click({ position: { x: 5, y: 5 } });
  expect(onClose).toHaveBeenCalledOnce();
  expect(onSubmit).not.toHaveBeenCalled();
  // Still open, as `mode` has not changed. Lower case, outer spaces and an accent typed as a
  // separate character must all count as the same words.
  await field.fill(' delete $& ske\u0301tch ');
  await page.getByRole('button', { name: 'Delete Drawing' }).click();
  expect(onSubmit).toHaveBeenCalledOnce();
});

test('in a low window the words give way to the field', async () => {
  // Too low for the whole text, so something has to shrink; field and button must remain entirely
  // in view.
  await page.viewport(740, 190);
  await render(dialog({ type: 'rename-folder', id: 'a', name: 'Notes' }));
  await expect.element(field).toBeInViewport({ ratio: 1 });
  await expect.element(page.getByRole('button', { name: 'Rename Folder' })).toBeInViewport({ ratio: 1 });
  // The size outlasts the test, so it is not left at the low one.
  await page.viewport(412, 915);
});
