/*
 * Presses tiles and measures where the chosen one lies. The first test covers which presses reach
 * the owner, the second that the rail brings the chosen tile into view.
 */
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CircularPicker } from './CircularPicker';

/**
 * An icon without shapes is enough, since the tiles are found by role and name.
 */
const icon = { node: [] };
const options = [
  { value: 'png', label: 'PNG', icon },
  { value: 'jpg', label: 'JPG', icon },
  { value: 'pdf', label: 'PDF', icon, disabled: true },
];

test('reports a press, also on the chosen tile, unless the tile or the whole picker is disabled', async () => {
  const change = vi.fn();
  const drawn = (disabled: boolean) => (
    <CircularPicker label="Format" {...{ options, disabled }} value="png" onChange={change} />
  );
  const screen = await render(drawn(false));
  expect(screen.getByRole('radio', { checked: true }).elements()).toHaveLength(1);
  // Forced, because the click would otherwise wait for a disabled tile to become enabled.
  const press = (name: string) => screen.getByRole('radio', { name }).click({ force: true });
  for (const { label } of options) await press(label);
  await screen.rerender(drawn(true));
  await press('PNG');
  // One call each for PNG, though it was chosen already, and JPG; none for PDF, nor for PNG once
  // the picker was disabled.
  expect(change.mock.calls).toEqual([['png'], ['jpg']]);
});

test('what is chosen is in sight, also after it has changed elsewhere', async () => {
  const many = Array.from({ length: 12 }, (_, value) => ({ value, label: `Tile ${value}`, icon }));
  const drawn = (value: number) => (
    <View style={{ width: 240 }}>
      <CircularPicker options={many} value={value} onChange={() => {}} />
    </View>
  );
  const screen = await render(drawn(11));
  // The value 11 is there from the first render, 0 arrives later from outside.
  for (const value of [11, 0]) {
    await screen.rerender(drawn(value));
    const tile = screen.getByRole('radio', { checked: true });
    // Polled, as the rail may still be scrolling.
    await expect.poll(() => tile.element().getBoundingClientRect().left).toBeGreaterThanOrEqual(0);
    await expect.poll(() => tile.element().getBoundingClientRect().right).toBeLessThanOrEqual(260);
  }
});
