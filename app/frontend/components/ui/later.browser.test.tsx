/*
 * Checks in a browser that `onceOpened` waits for its slot, survives a failed load and keeps the
 * panel once the slot closes.
 */
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setVynValue } from '#/native-package';
import { onceOpened } from './later';

const SLOT = 'test:panel';

test('a panel is brought when it first opens, again after a failure, and stays', async () => {
  const bring = vi
    .fn(async () => (_: { openBind: string }) => <Text>Panel</Text>)
    .mockRejectedValueOnce(new Error('offline'));
  const Panel = onceOpened(bring);
  const screen = await render(<Panel openBind={SLOT} />);
  expect(bring).not.toHaveBeenCalled();

  // The first load is rejected, so nothing is kept and a later draw asks again.
  setVynValue(SLOT, 1);
  await expect.poll(() => bring.mock.calls.length).toBe(1);
  setVynValue(SLOT, 0);
  await screen.rerender(<Panel openBind={SLOT} />);
  await expect.element(screen.getByText('Panel')).toBeVisible();

  // One failed call and one that brought the panel.
  expect(bring).toHaveBeenCalledTimes(2);
});
