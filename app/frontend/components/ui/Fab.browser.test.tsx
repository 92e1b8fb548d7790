/*
 * Checks the geometry of the actions as plain numbers, and then the opening and closing of a drawn
 * button by what `onOpenChange` reports.
 */
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { actionOffset, Fab, FabAction, FabTrigger } from './Fab';

// Three circular actions at the bottom right lie at -90, -135 and -180 degrees, a single one at
// -135. Vertical ones are 56 apart: 44 for the action and 12 for the gap.
test.each([
  ['circular', 'bottom-right', 120, ['0 -120', '-85 -85', '-120 0']],
  ['circular', 'bottom-right', 100, ['-71 -71']],
  ['vertical', 'bottom-right', 62, ['0 -62', '0 -118', '0 -174']],
  ['vertical', 'top-left', 62, ['0 62', '0 118', '0 174']],
] as const)('%s at the %s, %d away', (variant, position, actionDistance, places) => {
  const fab = { variant, position, actionDistance, size: 'default' } as const;
  const offsets = places.map((_, index) => actionOffset(fab, index, places.length));
  expect(offsets.map(({ x, y }) => `${Math.round(x) + 0} ${Math.round(y) + 0}`)).toEqual(places);
});

test('opens its actions, closes after one, and closes when it is hidden', async () => {
  const act = vi.fn();
  const change = vi.fn();
  const drawn = (visible: boolean) => (
    <View style={{ flex: 1 }}>
      <Fab visible={visible} onOpenChange={change}>
        <View testID="stray" />
        <FabTrigger accessibilityLabel="Actions" />
        <FabAction onPress={act} accessibilityLabel="Merge" />
        <FabAction onPress={act} accessibilityLabel="Lock" closeOnPress={false} />
      </Fab>
    </View>
  );
  const screen = await render(drawn(true));
  const trigger = screen.getByRole('button', { name: 'Actions' });
  // `Fab` draws only its trigger and actions, so another child is dropped.
  expect(document.querySelector('[data-testid="stray"]')).toBeNull();
  await trigger.click();
  // 'Lock' goes first because it leaves the actions open for 'Merge', and it must not report a
  // change.
  await screen.getByRole('button', { name: 'Lock' }).click();
  await screen.getByRole('button', { name: 'Merge' }).click();
  expect(act).toHaveBeenCalledTimes(2);
  expect(change.mock.calls).toEqual([[true], [false]]);
  await trigger.click();
  // Hiding an open button has to report the closing as well.
  await screen.rerender(drawn(false));
  expect(change.mock.calls.slice(2)).toEqual([[true], [false]]);
});
