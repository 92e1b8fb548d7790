/*
 * Tests two form fields in a real browser: the number stepper with a list of allowed values, and
 * the combobox as a search field. Both are controlled, so Count and Search hold the state that a
 * real owner would. The steps within a test build on each other, since each starts from the value
 * the one before has left.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { Combobox } from './Combobox';
import { Stepper } from './Stepper';

afterEach(cleanup);

const changed = vi.fn();

/**
 * Reports each change to the mock before storing it, so a test can see the number sent while the
 * field still shows the typed text.
 */
function Count({ start, ...rules }: { start: number; min?: number; max?: number; allowed?: number[] }) {
  const [value, setValue] = useState(start);
  const change = (next: number) => {
    changed(next);
    setValue(next);
  };
  return (
    <StyleProvider config={appStyleConfig}>
      <Stepper {...rules} value={value} onChange={change} testID="count" />
    </StyleProvider>
  );
}
const more = page.getByRole('button', { name: 'Number: more' });
const fewer = page.getByRole('button', { name: 'Number: fewer' });
const field = page.getByTestId('count-field');

test('the stepper moves along the allowed values, and takes the nearest to what is typed', async () => {
  // The list is unsorted on purpose, and 7 is not in it. The nearest allowed value is 5, so one
  // step up gives 10.
  await render(<Count start={7} allowed={[20, 5, 10]} />);
  await userEvent.click(more);
  await expect.element(field).toHaveValue('10');
  await userEvent.click(more);
  await expect.element(more).toBeDisabled();
  // On a phone the next press leaves the field its focus.
  await userEvent.fill(field, '9');
  await expect.element(field).toHaveValue('9');
  // 9 stays in the field as typed, but the owner already has 10, the nearest allowed value.
  expect(changed).toHaveBeenLastCalledWith(10);
  // The letters are dropped and 4 becomes 5, which the field shows once Enter has ended the
  // typing.
  await userEvent.fill(field, '4 or so');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('5');
  await expect.element(fewer).toBeDisabled();
  changed.mockClear();
  // Text without a digit falls back to the number from before the typing, here 5.
  await userEvent.fill(field, 'many');
  await userEvent.click(document.body);
  await expect.element(field).toHaveValue('5');
  expect(changed).toHaveBeenCalledWith(5);
});

const options = Array.from({ length: 10 }, (_, at) => ({
  value: `v${at}`,
  label: `Subject ${at}`,
  sub: `${at * 5} each`,
}));

function Search({ onPick }: { onPick(value: string): void }) {
  const [query, setQuery] = useState('');
  return (
    <StyleProvider config={appStyleConfig}>
      <Combobox options={options} onPick={onPick} query={query} onQueryChange={setQuery} testID="find" />
    </StyleProvider>
  );
}

test('the search field lists what matches, and closes with a pick', async () => {
  const onPick = vi.fn();
  await render(<Search onPick={onPick} />);
  const input = page.getByTestId('find-input');
  await userEvent.click(input);
  // Six of the ten options are listed, and the rest are just counted.
  await expect.element(page.getByText('4 more — keep typing')).toBeVisible();
  await userEvent.fill(input, 'nothing');
  await expect.element(page.getByText('No matches')).toBeVisible();
  // Matches the second text of the last option, 9 * 5 = 45, whatever the case of the letters.
  await userEvent.fill(input, '45 EACH');
  await userEvent.click(page.getByTestId('find-opt-v9'));
  expect(onPick).toHaveBeenCalledWith('v9');
  await expect.element(input).toHaveValue('');
  await expect.element(page.getByText('Subject 1')).not.toBeInTheDocument();
});
