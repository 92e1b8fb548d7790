/*
 * Checks in a real browser how Show mounts, hides and reveals a 10 by 10 box. One test drives it
 * through `when` and rerenders, the other through a named slot that is written from outside React.
 */
import { useEffect } from 'react';
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setVynValue } from '#/native-package';
import { Show } from './Show';

const mounted = vi.fn();
const left = vi.fn();
function Content() {
  // The empty dependency list makes these count mounts and unmounts, not renders.
  useEffect(() => {
    mounted();
    return left;
  }, []);
  return <View testID="content" style={{ width: 10, height: 10 }} />;
}
const content = () => document.querySelector<HTMLElement>('[data-testid="content"]');

test('content is mounted when it is first shown, and kept while hidden', async () => {
  const drawn = (when: boolean) => (
    <Show when={when}>
      <Content />
    </Show>
  );
  const { rerender } = await render(drawn(false));
  expect(content()).toBeNull();
  await rerender(drawn(true));
  expect(content()!.offsetWidth).toBe(10);
  await rerender(drawn(false));
  expect(content()!.offsetWidth).toBe(0);
  expect([mounted.mock.calls.length, left.mock.calls.length]).toEqual([1, 0]);
});

test('a slot shows and hides whatever the condition says', async () => {
  await render(
    <Show value="test:shown" when>
      <Content />
    </Show>,
  );
  // `when` is true here, yet the content starts hidden: with `value` given, the slot alone
  // decides.
  const visibility = () => getComputedStyle(content()!).visibility;
  expect(visibility()).toBe('hidden');
  setVynValue('test:shown', 1);
  expect(visibility()).toBe('visible');
});
