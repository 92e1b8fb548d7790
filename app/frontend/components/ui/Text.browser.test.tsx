/*
 * Renders texts and icons inside containers that set defaults through context, then reads computed
 * styles to prove which source wins. Each case sets the same property in more than one place, so a
 * wrong order changes the result.
 */
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { StyleProvider } from '#/styling';
import { Icon, IconClassContext } from './Icon';
import { Text, TextClassContext } from './Text';

const dot = { node: [['circle', { cx: '12', cy: '12', r: '9' }]] } as const;

// The colour comes from the container, over that of the variant; the size is the text's own 30,
// not the container's 20; the weight 500 is left from `small`. With `asChild`, the child's own
// test id and padding beat those handed to it, while it still gains the heading role.
test('a container restyles its texts; what a text says itself wins', async () => {
  const screen = await render(
    <StyleProvider>
      <TextClassContext value={({ colors }) => ({ color: colors.danger, fontSize: 20 })}>
        <Text testID="inside" variant="small" style={{ fontSize: 30 }}>
          Hello
        </Text>
        <Text asChild variant="h2" testID="parent">
          <View testID="child" style={{ paddingBottom: 1 }} />
        </Text>
      </TextClassContext>
    </StyleProvider>,
  );
  const inside = getComputedStyle(screen.getByTestId('inside').element());
  expect([inside.color, inside.fontSize, inside.fontWeight]).toEqual(['rgb(199, 56, 43)', '30px', '500']);
  const child = screen.getByRole('heading', { level: 2 }).element();
  expect([child.getAttribute('data-testid'), getComputedStyle(child).paddingBottom]).toEqual(['child', '1px']);
});

test('an icon takes size and colour from itself, then its container, then the theme', async () => {
  const { container } = await render(
    <StyleProvider>
      <Icon as={dot} fill />
      <IconClassContext value={{ size: 14, color: '#00ff00' }}>
        <Icon as={dot} solid />
        <Icon as={dot} size={30} color={({ colors }) => colors.danger} solid strokeWidth={2} />
        <Icon />
      </IconClassContext>
    </StyleProvider>,
  );
  // The icon without `as` draws no svg, so four icons give three rows.
  const drawn = [...container.querySelectorAll('svg')].map((svg) => {
    const { stroke, fill, strokeWidth } = getComputedStyle(svg.querySelector('circle')!);
    return [svg.getBoundingClientRect().width, stroke, fill, strokeWidth];
  });
  expect(drawn).toEqual([
    [18, 'rgb(33, 36, 40)', 'rgb(33, 36, 40)', '1.4px'],
    [14, 'rgb(0, 255, 0)', 'none', '1.8px'],
    [30, 'rgb(199, 56, 43)', 'none', '2px'],
  ]);
});
