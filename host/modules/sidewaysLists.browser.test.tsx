/*
 * Tries dragging and wheel turning on rendered lists. Each row is 1200 pixels wide in a window of
 * 300; one stands alone, the other lies in a panel that scrolls down. The steps build on each
 * other, as the first row keeps its position.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { mouse } from '../views/testFinger';
import { moveSidewaysLists } from './sidewaysLists';

moveSidewaysLists();

test('a mouse drags a row without pressing what is in it, and the wheel moves it where nothing scrolls down', async () => {
  const onPress = vi.fn();
  const row = (name: string) => (
    <ScrollView horizontal testID={name} style={{ width: 300, height: 60, flexGrow: 0 }}>
      {Array.from({ length: 20 }, (_, i) => (
        <Pressable key={i} onPress={onPress} style={{ width: 60, height: 60 }}>
          <Text>{i}</Text>
        </Pressable>
      ))}
    </ScrollView>
  );
  await render(
    <>
      {row('row')}
      <ScrollView testID="panel" style={{ height: 200, flexGrow: 0 }}>
        {row('inner')}
        <View style={{ height: 600 }} />
      </ScrollView>
    </>,
  );
  const scrolled = (name: string) => page.getByTestId(name).element().scrollLeft;
  // From 250 to 130 the pointer goes 120 to the left, and the row follows by as much.
  await mouse.drag([250, 30], [200, 32], [130, 30]);
  expect(scrolled('row')).toBe(120);
  expect(onPress).not.toHaveBeenCalled();
  // Two pixels are too few for a drag, so this remains a press.
  await mouse.drag([250, 30], [252, 30]);
  expect(onPress).toHaveBeenCalledOnce();

  const turnWheel = (name: string) =>
    page
      .getByTestId(name)
      .element()
      .dispatchEvent(new WheelEvent('wheel', { deltaY: 50, bubbles: true }));
  turnWheel('row');
  turnWheel('inner');
  // The free row goes from 120 to 170; the inner one stays, because the wheel belongs to its
  // panel.
  expect([scrolled('row'), scrolled('inner')]).toEqual([170, 0]);
});
