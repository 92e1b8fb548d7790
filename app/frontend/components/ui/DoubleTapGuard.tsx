import type { ReactNode } from 'react';
import { type GestureResponderEvent, View } from 'react-native';
import { create } from '#/native-package';
import { StyleSheet } from '#/styling';
import { getPortalHostRect } from './portalHost';

/** As long as what slides out of the way can still be seen. */
const GUARD_MS = 400;
/** A busy phone answers a press late, and until then one presses again. */
const ANSWER_MS = 2000;
/** How far apart they land at most. */
const REACH = 24;

let lastPress = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
let timer: ReturnType<typeof setTimeout> | undefined;

const useGuard = create<{ place: { x: number; y: number } | null }>(() => ({ place: null }));

function notePress({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
  lastPress = { x: pageX, y: pageY, at: Date.now() };
  return false;
}

/** To be told when something else comes under the finger: it gets no second press of a double tap. */
export function guardDoubleTap() {
  if (Date.now() - lastPress.at > ANSWER_MS) return;
  useGuard.setState({ place: lastPress });
  clearTimeout(timer);
  timer = setTimeout(() => useGuard.setState({ place: null }), GUARD_MS);
}

/** Stands around the whole app. */
export function DoubleTapGuard({ children }: { children?: ReactNode }) {
  const place = useGuard((state) => state.place);
  const host = getPortalHostRect();
  return (
    <View style={styles.app} onStartShouldSetResponderCapture={notePress}>
      {children}
      {place && (
        <View
          collapsable={false}
          style={[styles.patch, { left: place.x - (host?.x ?? 0) - REACH, top: place.y - (host?.y ?? 0) - REACH }]}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  app: { flex: 1 },
  patch: { position: 'absolute', width: 2 * REACH, height: 2 * REACH, zIndex: 10001, elevation: 10001 },
});
