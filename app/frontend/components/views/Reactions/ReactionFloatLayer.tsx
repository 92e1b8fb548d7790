/*
 * Lays a strip that takes no touches over the left edge and gives each reaction in the store its
 * own Float. Keys are the reactions' ids, so when one is removed the others stay mounted and their
 * clocks run on.
 */
import { View } from 'react-native';
import { useCollabSetting } from '#/state/live/collabSettings';
import { reactionsStore } from '#/state/live/reactions';
import { usePlivex } from '#/styling';
import { Float } from './Float';
import { LAYER_W, riseIn } from './floatPath';

/** Reactions rise over the lower left of the canvas. */
export function ReactionFloatLayer() {
  const { height } = usePlivex().settled;
  const floating = reactionsStore.use('floating');
  const animate = useCollabSetting('animateReactions');
  return (
    <View
      pointerEvents="none"
      style={{ position: 'absolute', left: 0, bottom: 0, width: LAYER_W, height, zIndex: 20, overflow: 'hidden' }}
    >
      {floating.map((float) => (
        <Float key={float.id} f={float} rise={riseIn(height)} animate={animate} />
      ))}
    </View>
  );
}
