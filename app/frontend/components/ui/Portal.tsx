import { type ReactNode, useId, useLayoutEffect } from 'react';
import { View } from 'react-native';
import { create } from '#/native-package';
import { StyleSheet } from '#/styling';

interface OpenPortal {
  id: string;
  hostName: string;
  content: ReactNode;
}

/** In the order in which they opened. */
const useOpenPortals = create<{ portals: readonly OpenPortal[] }>(() => ({ portals: [] }));

const DEFAULT_HOST = 'root';

/** Shows its children and, above them, what portals send here. */
export function PortalHost({ name = DEFAULT_HOST, children }: { name?: string; children?: ReactNode }) {
  const portals = useOpenPortals((state) => state.portals);
  return (
    <>
      {children}
      {portals
        .filter(({ hostName }) => hostName === name)
        .map(({ id, content }) => (
          <View key={id} style={styles.layer}>
            {content}
          </View>
        ))}
    </>
  );
}

/**
 * Shows its children over the whole app. They see the contexts of the host, not those around the portal: provide again
 * what they need.
 */
export function Portal({ hostName = DEFAULT_HOST, children }: { hostName?: string; children: ReactNode }) {
  const id = useId();
  useLayoutEffect(() => {
    const portal = { id, hostName, content: children };
    useOpenPortals.setState(({ portals }) => ({
      portals: portals.some((open) => open.id === id)
        ? portals.map((open) => (open.id === id ? portal : open))
        : [...portals, portal],
    }));
  }, [id, hostName, children]);
  useLayoutEffect(
    () => () => useOpenPortals.setState(({ portals }) => ({ portals: portals.filter((open) => open.id !== id) })),
    [id],
  );
  return null;
}

const styles = StyleSheet.create({
  // Above toasts. Each portal is a layer of its own, so that one opened later covers all of an earlier one.
  layer: { ...StyleSheet.absoluteFill, zIndex: 9998, pointerEvents: 'box-none' },
});
