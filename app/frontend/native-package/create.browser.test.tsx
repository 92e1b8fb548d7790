/*
 * Checks in rendered components that stores wake only those whose selected value has changed. The
 * first two tests use `create`, with its listeners and selectors; the last reads single keys of a
 * store from `createVynStore`.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { create } from './create';
import { createVynStore } from './stores';

test('changes are merged in, and a component renders only when what it selected changes', async () => {
  const useRoom = create<{ people: string[]; open: boolean; join(name: string): void }>((set, get) => ({
    people: [],
    open: false,
    join: (name) => set({ people: [...get().people, name] }),
  }));
  let renders = 0;
  const { result, act } = await renderHook(() => {
    renders += 1;
    return useRoom((room) => room.people);
  });
  const heard = vi.fn();
  const remove = useRoom.subscribe(heard);
  const before = useRoom.getState();

  await act(() => useRoom.setState({ open: true }));
  // `people` is still the same array after the merge, so the hook sees an unchanged selection.
  expect(renders).toBe(1);
  expect(heard).toHaveBeenCalledWith(useRoom.getState(), before);
  await act(() => useRoom.getState().join('Ada'));
  expect(result.current).toEqual(['Ada']);
  expect(useRoom.getState().open).toBe(true);

  // Handing back the current state counts as no change, so the count stays at two: one for `open`,
  // one for `join`.
  useRoom.setState((room) => room);
  expect(heard).toHaveBeenCalledTimes(2);
  remove();
  // Even an empty change makes a new state and would be heard, which shows that `remove` worked.
  useRoom.setState({});
  expect(heard).toHaveBeenCalledTimes(2);
});

test('a selector may build a new value each time', async () => {
  const useRoom = create(() => ({ people: ['Ada'] }));
  // React compares snapshots by identity; if the selector ran anew at each read, its fresh array
  // would look like an endless change.
  const { result, act } = await renderHook(() => useRoom((room) => room.people.map((name) => ({ name }))));
  await act(() => useRoom.setState({ people: ['Bo'] }));
  expect(result.current).toEqual([{ name: 'Bo' }]);
});

test('a component follows one key of a store, and unchanged lists stay the same object', async () => {
  const store = createVynStore('t:inbox', { unread: 0, letters: [{ id: 1 }] });
  const { result, act } = await renderHook(() => [store.use('unread'), store.use('letters')] as const);
  const letters = result.current[1];
  await act(() => store.set('unread', 2));
  expect(result.current[0]).toBe(2);
  expect(result.current[1]).toBe(letters);
});
