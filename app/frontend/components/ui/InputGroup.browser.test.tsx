/*
 * Checks in a browser how InputGroup arranges and lights up its parts, and how useLineCap turns
 * reported heights into a limit. The first test changes one mounted group from enabled to
 * disabled; the second feeds the hook made-up content sizes, without a real field.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput, useLineCap } from './InputGroup';
import { Text } from './Text';

test('addons stand around the field, whatever their order; the group lights up with its field', async () => {
  const tree = (disabled: boolean) => (
    <StyleProvider>
      <InputGroup disabled={disabled} style={{ width: 300 }}>
        <InputGroupAddon align="block-end">
          <Text>below</Text>
        </InputGroupAddon>
        <InputGroupAddon align="inline-end">
          <InputGroupButton>
            <Text>after</Text>
          </InputGroupButton>
        </InputGroupAddon>
        <InputGroupInput aria-label="Name" />
        <InputGroupAddon>
          <Text>before</Text>
        </InputGroupAddon>
        <InputGroupAddon align="block-start">
          <Text>above</Text>
        </InputGroupAddon>
      </InputGroup>
    </StyleProvider>
  );
  const { container, rerender } = await render(tree(false));
  // The field adds no text of its own, so this is the order of the addons in the page, not that of
  // the JSX above.
  expect(container.textContent).toBe('abovebeforeafterbelow');
  const field = page.getByLabelText('Name');
  const edge = () => getComputedStyle(container.firstElementChild!).borderTopColor;
  await field.click();
  await expect.poll(edge).toBe('rgb(33, 36, 40)');
  // The field was clicked before, yet a disabled group doesn't show the focus colour.
  await rerender(tree(true));
  expect(edge()).toBe('rgb(195, 201, 190)');
  await expect.element(field).toHaveAttribute('readonly');
  await expect.element(page.getByRole('button', { name: 'after' })).toBeDisabled();
});

test('the cap counts from one line, also for a field that starts with many', async () => {
  let report = (_: number) => {};
  function Field() {
    const { style, onContentSizeChange } = useLineCap('test:cap', 4, 6);
    // Each render hands out its newest handler for the loop below to call.
    report = (height) => onContentSizeChange({ nativeEvent: { contentSize: { height } } });
    return <Text>{style.maxHeight}</Text>;
  }
  const { container } = await render(<Field />);
  // The estimate is 31: 19 for a line and 12 of padding, so the cap is 31 + 3 * 19 + 6 = 94. A
  // report of 107 can't raise it. With 14 the line would be 2 high and counts as 12: 14 + 3 * 12 +
  // 6 = 56.
  for (const [height, maxHeight] of [
    [107, '94'],
    [31, '94'],
    [14, '56'],
  ] as const) {
    report(height);
    await expect.poll(() => container.textContent).toBe(maxHeight);
  }
});
