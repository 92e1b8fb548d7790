/*
 * Renders buttons in a browser and reads their computed styles and the calls of onPress, so
 * measures and colours are checked as they come out after all styles are merged.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { Button } from './Button';
import { Text } from './Text';

const at = (id: string) => page.getByTestId(id).element();

test('a button has the measures of its size and colours its words', async () => {
  await render(
    <StyleProvider>
      <Button testID="default">
        <Text testID="word">Save</Text>
      </Button>
      <Button testID="square" size="icon-sm" style={{ marginTop: 3 }} />
      <Button size="fit" variant="link">
        <Text testID="link">More</Text>
      </Button>
      <Button asChild size="lg">
        <Button testID="child" variant="ghost" style={{ opacity: 0.9 }} />
      </Button>
    </StyleProvider>,
  );
  const { height, paddingLeft, backgroundColor } = getComputedStyle(at('default'));
  expect([height, paddingLeft, backgroundColor]).toEqual(['40px', '12px', 'rgb(33, 36, 40)']);
  // The words set no style themselves; size and colour reach them by context, here the surface
  // colour on the primary ground.
  const word = getComputedStyle(at('word'));
  expect([word.fontSize, word.color]).toEqual(['14px', 'rgb(238, 240, 234)']);
  expect(getComputedStyle(at('link')).color).toBe('rgb(33, 36, 40)');
  const square = getComputedStyle(at('square'));
  expect([square.width, square.height, square.paddingLeft, square.marginTop]).toEqual(['32px', '32px', '0px', '3px']);
  // 48 is the height of the outer lg button, which wins over the 40 of the child's own default
  // size; the child's opacity stays.
  const child = getComputedStyle(at('child'));
  expect([child.height, child.opacity]).toEqual(['48px', '0.9']);
});

test('a disabled button is pale and hears no press', async () => {
  const onPress = vi.fn();
  const { rerender } = await render(<Button disabled onPress={onPress} accessibilityLabel="Send" />);
  const send = page.getByRole('button', { name: 'Send' });
  expect(getComputedStyle(send.element()).opacity).toBe('0.5');
  // Without force the click would wait for the button to become enabled.
  await send.click({ force: true });
  expect(onPress).not.toHaveBeenCalled();
  // The same button, now enabled, shows that the silence came from disabled.
  await rerender(<Button onPress={onPress} accessibilityLabel="Send" />);
  await send.click();
  expect(onPress).toHaveBeenCalledOnce();
});
