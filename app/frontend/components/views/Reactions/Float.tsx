/*
 * Draws one floating reaction and takes it out of the store when its time is over. The path gives
 * a named value and bindings to it; an invisible animated view runs that value up to 1, and the
 * bindings move and fade the whole float from it without a render for each frame. A separate
 * timer, a little longer than the path, does the removal.
 */
import { memo, useEffect, useMemo } from 'react';
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { VynAnimatedView, VynBind, VynLottie } from '#/native-package';
import { splitSkinTone } from '#/state/live/collabSettings';
import { type FloatingReaction, removeFloatingReaction } from '#/state/live/reactions';
import { StyleSheet, useStyled } from '#/styling';
import { FLOAT_W, pathOf } from './floatPath';
import { reactionLottie } from './reactionLottie';

/** The last picture is an empty one: it is gone before its view is. */
const AFTER_MS = 120;

interface FloatProps {
  f: FloatingReaction;
  /** How far it goes up. */
  rise: number;
  animate: boolean;
}

/** One reaction, from its first picture until it has faded. The script only starts its clock. */
export const Float = memo(({ f, rise, animate }: FloatProps) => {
  const styled = useStyled();
  const { value, durMs, place, bind } = useMemo(() => pathOf(f, rise), [f, rise]);
  const clock = useMemo(() => ({ durationMs: durMs, easing: 'linear', props: [] }) as const, [durMs]);
  useEffect(() => {
    // Uses the path's duration, which for a shard is SHARD_MS and not the reaction's own. A float
    // of 3000 ms is removed after 3120.
    const timer = setTimeout(() => removeFloatingReaction(f.id), durMs + AFTER_MS);
    return () => clearTimeout(timer);
  }, [f.id, durMs]);

  const { base, tone } = splitSkinTone(f.emoji);
  // Shards, switched-off animation and emoji without a picture all end in null and are drawn as
  // text.
  const picture = animate && !f.shard ? reactionLottie(base, tone) : null;
  // "Ada Obi" becomes "Ada"; an empty name stays empty, and the label is then left out.
  const name = f.self ? 'You' : f.senderName.split(' ')[0];
  // One reaction is drawn at 1, three at 1.24, and from six on the size stays at 1.6.
  const scale = 1 + Math.min(0.6, 0.12 * (f.count - 1));
  return (
    <VynBind bind={bind} style={[styles.float, place]}>
      <VynAnimatedView animConfig={clock} progress={1} animateMount valueOut={value} style={styles.clock} />
      <View style={{ transform: [{ scale }] }}>
        {picture ? (
          <VynLottie source={picture} style={styles.picture} />
        ) : (
          <Text style={f.shard ? styles.shard : styles.emoji}>{f.emoji}</Text>
        )}
      </View>
      {f.count > 1 && (
        <View style={styled(styles.badge)}>
          <Text style={styled(styles.count)}>×{f.count}</Text>
        </View>
      )}
      {!f.shard && !!name && (
        <View style={styled(styles.name)}>
          <Text numberOfLines={1} style={styled(styles.nameText)}>
            {name}
          </Text>
        </View>
      )}
    </VynBind>
  );
});

/**
 * Entries that are functions need theme and colours, so they must pass through styled; the plain
 * ones are used directly.
 */
const styles = StyleSheet.create({
  float: { position: 'absolute', width: FLOAT_W, alignItems: 'center' },
  clock: { position: 'absolute', width: 0, height: 0 },
  picture: { width: 40, height: 40 },
  emoji: { fontSize: 34, lineHeight: 40, textAlign: 'center' },
  shard: { fontSize: 16, lineHeight: 22, textAlign: 'center' },
  badge: ({ theme, colors }) => ({
    position: 'absolute',
    top: -2,
    right: -6,
    paddingHorizontal: 4,
    borderRadius: theme.borderRadius.full,
    backgroundColor: colors.primary,
  }),
  count: ({ colors }) => ({ fontSize: 10, lineHeight: 14, fontWeight: '700', color: colors['primary-foreground'] }),
  name: ({ theme, colors }) => ({
    maxWidth: 72,
    marginTop: 2,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: theme.borderRadius.sm,
    backgroundColor: colors['active-bg'],
  }),
  nameText: ({ colors }) => ({ fontSize: 11, lineHeight: 14, color: colors.text }),
});
