/*
 * Renders the slot hooks in a real browser to check how component state and the shared slots work
 * together. Names must be unique to each mounted component, setters must act on the slot's current
 * value, and writes made directly to a slot must show up in the hooks. Slots outlive a test here,
 * so each test uses names of its own.
 */
import { type ReactNode, StrictMode } from 'react';
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import {
  useVynBoolState,
  useVynJsonState,
  useVynRefState,
  useVynState,
  useVynStringState,
  useVynValue,
} from './slotHooks';
import { getVynData, getVynValue, setVynData, setVynValue, useVynValueState } from './slots';

/**
 * Filled while rendering: the state slot first, then the value id.
 */
const slots: string[] = [];

function Switch({ open }: { open: boolean }) {
  const [value, , slot] = useVynBoolState('ui:Switch:open', open);
  const id = useVynValue();
  slots.push(slot, id);
  return <Text>{String(value)}</Text>;
}

test('each mounted component has a slot of its own', async () => {
  const screen = await render(
    <>
      <Switch open />
      <Switch open={false} />
    </>,
  );
  await expect.element(screen.getByText('true')).toBeInTheDocument();
  await expect.element(screen.getByText('false')).toBeInTheDocument();
  // Two switches with two names each make four; the set absorbs repeats from further renders.
  expect(new Set(slots).size).toBe(4);
  expect(slots[0]).toMatch(/^ui:Switch:open#\d+$/);
});

test('setters take values and updaters, and native views see the same slot', async () => {
  const wrapper = ({ children }: { children: ReactNode }) => <StrictMode>{children}</StrictMode>;
  const { result, act } = await renderHook(
    () => ({
      number: useVynState('t:number', () => 2),
      flag: useVynBoolState('t:flag', false),
      text: useVynStringState('t:text', 'a'),
      json: useVynJsonState<{ n: number }>('t:json', { n: 1 }),
      held: useVynRefState<() => string>('t:held', () => 'first'),
    }),
    { wrapper },
  );
  const { number, flag, text, json, held } = result.current;
  await act(() => {
    // Both updaters read the slot rather than the rendered number, so 2 becomes 3 and then 4
    // within one batch.
    number[1]((current) => current + 1);
    number[1]((current) => current + 1);
    flag[1]((current) => !current);
    text[1]((current) => `${current}b`);
    json[1](({ n }) => ({ n: n + 1 }));
    // A function is taken for an updater, so one that is to be held needs a wrapper that returns
    // it.
    held[1](() => () => 'second');
  });
  expect(result.current.number[0]).toBe(4);
  expect(getVynValue(number[2])).toBe(4);
  expect([result.current.flag[0], result.current.text[0], result.current.json[0]]).toEqual([true, 'ab', { n: 2 }]);
  expect(result.current.held[0]()).toBe('second');
  expect(result.current.number[1]).toBe(number[1]);

  const parsed = result.current.json[0];
  // This renders the hook again while the JSON text stays the same, so the parsed object must keep
  // its identity.
  await act(() => setVynValue(number[2], 9));
  expect(result.current.number[0]).toBe(9);
  expect(result.current.json[0]).toBe(parsed);
  // Text that does not parse shows the initial value, yet the slot keeps the text as written.
  await act(() => setVynData(json[2], '{"n":'));
  expect(result.current.json[0]).toEqual({ n: 1 });
  expect(getVynData(json[2])).toBe('{"n":');
});

test('a component renders only when the value it follows changes', async () => {
  let renders = 0;
  const { act } = await renderHook(() => {
    renders += 1;
    return useVynValueState('t:followed');
  });
  await act(() => {
    setVynValue('t:followed', 0);
    // Neither write may render: 0 is what the followed slot already holds, and the other slot has
    // no follower here.
    setVynValue('t:other', 1);
  });
  expect(renders).toBe(1);
  await act(() => setVynValue('t:followed', 1));
  expect(renders).toBe(2);
});
