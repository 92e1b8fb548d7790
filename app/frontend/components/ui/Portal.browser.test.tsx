/*
 * Mounts two portals from one screen, next to a view that covers the host's own content, and
 * presses through them in turn. This shows that portal content lies above the host's children,
 * follows its owner's state, and leaves together with its owner.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Portal, PortalHost } from './Portal';

const cover = { position: 'absolute', inset: 0, backgroundColor: 'white' } as const;

/**
 * The first portal's inner zIndex of 9999 is higher than the second's 9998 on purpose: it counts
 * only within its own layer, so the later portal still lies on top.
 */
function Screen() {
  const [count, setCount] = useState(0);
  const [open, setOpen] = useState(false);
  return (
    <View>
      <Portal>
        <View style={[cover, { zIndex: 9999 }]}>
          <Pressable onPress={() => setCount(count + 1)}>
            <Text>Pressed {count} times</Text>
          </Pressable>
          <Pressable onPress={() => setOpen(true)}>
            <Text>Open</Text>
          </Pressable>
        </View>
      </Portal>
      {open && (
        <Portal>
          <Pressable style={[cover, { zIndex: 9998 }]} onPress={() => setOpen(false)}>
            <Text>Close</Text>
          </Pressable>
        </Portal>
      )}
    </View>
  );
}

test('a portal follows its owner and covers all of those opened before it', async () => {
  await render(
    <PortalHost>
      <Screen />
      <View style={[cover, { zIndex: 1000 }]} />
    </PortalHost>,
  );
  await page.getByText('Pressed 0 times').click();
  // The new count gets here because Portal sends its changed children again under the same id,
  // which keeps its place in the order.
  await expect.element(page.getByText('Pressed 1 times')).toBeVisible();
  await page.getByText('Open').click();
  await page.getByText('Close').click();
  await expect.element(page.getByText('Close')).not.toBeInTheDocument();
  await page.getByText('Pressed 1 times').click();
  await expect.element(page.getByText('Pressed 2 times')).toBeVisible();
});
