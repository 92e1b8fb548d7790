/*
 * Checks the checkbox from outside, through the dash offset of the tick's path and the opacity of
 * ring and content, which the bindings set directly on the elements.
 */
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { Checkbox, CheckboxIndicator } from './Checkbox';

/**
 * The type leaves out null, but a part that isn't drawn does give null, which the second test
 * relies on.
 */
const part = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;
const tick = () => [part('cb-path').getAttribute('stroke-dashoffset'), part('cb-ring').style.opacity];

test('the tick stands at once, and goes when the owner follows the press', async () => {
  const change = vi.fn();
  const drawn = (checked: boolean) => <Checkbox checked={checked} onCheckedChange={change} aria-label="Agree" />;
  const screen = await render(drawn(true));
  // Checked from the start, it is at its end position without a run of the animation.
  expect(tick()).toEqual(['216', '1']);
  await screen.getByRole('checkbox', { name: 'Agree', checked: true }).click();
  expect(change.mock.calls).toEqual([[false]]);
  // The press was only reported; `checked` is still true, so nothing moves.
  expect(tick()).toEqual(['216', '1']);
  await screen.rerender(drawn(false));
  // Polled, since the way back takes time.
  await expect.poll(tick).toEqual(['106', '0']);
});

test('content of its own shows in place of the tick, and only inside a checkbox', async () => {
  await render(
    <Checkbox checked>
      <CheckboxIndicator>
        <Text>x</Text>
      </CheckboxIndicator>
    </Checkbox>,
  );
  expect([part('cb-ind').style.opacity, part('cb-path')]).toEqual(['1', null]);
  // React logs an error thrown while rendering, which is expected here.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await expect(render(<CheckboxIndicator />)).rejects.toThrow('used outside <CheckboxRoot>');
});
