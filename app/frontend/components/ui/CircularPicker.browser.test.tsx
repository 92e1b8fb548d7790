import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CircularPicker } from './CircularPicker';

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
  const press = (name: string) => screen.getByRole('radio', { name }).click({ force: true });
  for (const { label } of options) await press(label);
  await screen.rerender(drawn(true));
  await press('PNG');
  expect(change.mock.calls).toEqual([['png'], ['jpg']]);
});
