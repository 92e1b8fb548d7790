/*
 * Keeps a short list of emoji that rise and fade above the pill. The hook adds a picture at the
 * place of the press and takes it out by a timer, and the component only draws the list. The
 * layer's ref and onLayout must reach the view, as the place is reckoned from its left edge.
 */
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { SEG_H } from '#/components/ui/chromeMetrics';
import { Text } from '#/components/ui/Text';
import { useVynJsonState, VynAnimatedView } from '#/native-package';
import { StyleSheet } from '#/styling';

interface Pop {
  id: number;
  emoji: string;
  /** Within the layer. */
  x: number;
}

const RISE = {
  durationMs: 650,
  easing: 'easeOut',
  props: [
    { p: 'translateY', from: 0, to: -56 },
    { p: 'scale', from: 0.7, to: 1.2 },
    { p: 'opacity', from: 1, to: 0 },
  ],
} as const;
/**
 * Outlasts the 650 ms of RISE by 40 ms, so a picture is taken out only after it has faded.
 */
const SHOWN_MS = 690;
/** Faster ones would lie on each other. */
const PAUSE_MS = 70;
/**
 * Pictures are 24 wide and centred on x, so at 12 the left edge is exactly at 0.
 */
const LEAST_X = 12;

/** The small pictures that jump out of a reaction as it is picked. */
export function useEmojiPops() {
  const [pops, setPops] = useVynJsonState<Pop[]>('chrome:LivePill:pops', []);
  const held = useRef({ count: 0, at: 0, left: 0, timers: new Set<ReturnType<typeof setTimeout>>() });
  const ref = useRef<View>(null);
  useEffect(() => {
    const { timers } = held.current;
    return () => timers.forEach(clearTimeout);
  }, []);

  // A press too soon is dropped without moving the clock: of presses at 0, 50 and 80 ms, the first
  // and the third show.
  const pop = (emoji: string, pageX: number) => {
    const { at, left, timers } = held.current;
    if (Date.now() - at < PAUSE_MS) return;
    held.current.at = Date.now();
    const id = ++held.current.count;
    setPops((shown) => [...shown, { id, emoji, x: Math.max(LEAST_X, pageX - left) }]);
    const timer = setTimeout(() => {
      timers.delete(timer);
      setPops((shown) => shown.filter((one) => one.id !== id));
    }, SHOWN_MS);
    timers.add(timer);
  };
  const onLayout = () =>
    ref.current?.measureInWindow((x) => {
      held.current.left = x;
    });
  return { pops, pop, layer: { ref, onLayout } };
}

type EmojiPopsProps = { pops: readonly Pop[] } & ReturnType<typeof useEmojiPops>['layer'];

export function EmojiPops({ pops, ...layer }: EmojiPopsProps) {
  return (
    <View {...layer} pointerEvents="none" style={styles.layer}>
      {pops.map(({ id, emoji, x }) => (
        <VynAnimatedView key={id} animConfig={RISE} progress={1} animateMount style={[styles.pop, { left: x - 12 }]}>
          <Text style={styles.emoji}>{emoji}</Text>
        </VynAnimatedView>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', left: 0, right: 0, bottom: 0, height: SEG_H + 86 },
  pop: { position: 'absolute', bottom: SEG_H - 4, width: 24, alignItems: 'center' },
  emoji: { fontSize: 18, lineHeight: 24 },
});
