/*
 * Drives the stack navigator in a real browser through one page component that serves both routes.
 * Each page shows its route name, params and a tap count; the count lives in the page's own state,
 * so it tells a kept screen from a newly mounted one.
 */
import { useState } from 'react';
import { Pressable, Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { createVynStackNavigator, useVynNavigation, useVynRoute, type VynNavigation } from './navigation';

const Stack = createVynStackNavigator();
let navigation: VynNavigation;
/**
 * Collects every route key drawn; the count of two below holds only while no earlier test has
 * rendered a page.
 */
const keys = new Set<string>();

function Page() {
  const route = useVynRoute<string>();
  navigation = useVynNavigation();
  keys.add(route.key);
  const [taps, setTaps] = useState(0);
  return (
    <Pressable onPress={() => setTaps(taps + 1)}>
      <Text>{`${route.name} ${route.params ?? '-'} ${taps}`}</Text>
    </Pressable>
  );
}

const stack = (
  <Stack.Navigator initialRouteName="Home">
    <Stack.Screen name="Detail" component={Page} />
    <Stack.Screen name="Home" component={Page} />
  </Stack.Navigator>
);

test('screens below the top stay as they were, and navigating to one drops those above', async () => {
  const screen = await render(stack);
  // Covered screens stay in the document, so the texts are filtered by visibility; exactly one may
  // remain.
  const shown = async (text: string) => {
    await expect.element(screen.getByText(text)).toBeVisible();
    const visible = screen
      .getByText(/ \d$/)
      .elements()
      .filter((element) => element.checkVisibility());
    expect(visible.map((element) => element.textContent)).toEqual([text]);
  };
  await screen.getByText('Home - 0').click();
  await shown('Home - 1');
  expect(navigation.canGoBack()).toBe(false);

  navigation.push('Home', 'b');
  // Still false right after the push, because `canGoBack` answers for the stack last drawn.
  expect(navigation.canGoBack()).toBe(false);
  await shown('Home b 0');
  expect(navigation.canGoBack()).toBe(true);
  expect(keys.size).toBe(2);

  navigation.navigate('Detail', 'c');
  await shown('Detail c 0');
  navigation.navigate('Home');
  await shown('Home - 1');
  navigation.push('Detail');
  // Follows the push without waiting for a render: [Home, Detail] shrinks to [Home], which takes
  // the params "d" and keeps its tap.
  navigation.navigate('Home', 'd');
  await shown('Home d 1');

  navigation.goBack();
  navigation.popToTop();
  await shown('Home d 1');
  navigation.push('Detail', 'e');
  navigation.push('Detail', 'f');
  navigation.goBack();
  await shown('Detail e 0');
  navigation.reset('Home', 'g');
  await shown('Home g 0');
  expect(navigation.canGoBack()).toBe(false);
});

test('an unknown screen changes nothing and is reported', async () => {
  const reported = vi.spyOn(console, 'error').mockImplementation(() => {});
  const screen = await render(stack);
  await expect.element(screen.getByText('Home - 0')).toBeVisible();
  navigation.reset('Nowhere');
  expect(reported).toHaveBeenCalledWith('[VynNavigation] reset: unknown route "Nowhere"');
  await expect.element(screen.getByText('Home - 0')).toBeVisible();
  reported.mockRestore();
});
