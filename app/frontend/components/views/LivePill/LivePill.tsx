import { __iconData as leaveIcon } from 'lucide-react-native/icons/phone-off';
import { View } from 'react-native';
import { Block, BlockSep } from '#/components/ui/Block';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { VynAnimatedView } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { useCollabStore } from '#/state/collab/collabStore';
import { StyleSheet, useStyled } from '#/styling';

const PULSE = {
  loop: true,
  durationMs: 1100,
  easing: 'easeInOut',
  props: [
    { p: 'opacity', from: 1, to: 0.35 },
    { p: 'scale', from: 1, to: 1.6 },
  ],
} as const;

/** Says that this device is in a room, and leads out of it. */
export function LivePill() {
  const styled = useStyled();
  const { leaveRoom } = useCollab();
  const isSyncing = useCollabStore(({ syncState }) => syncState === 'syncing');
  return (
    <Block seg style={styles.pill}>
      <IconButton icon={leaveIcon} tone="danger" accessibilityLabel="Leave session" onPress={() => void leaveRoom()} />
      <BlockSep style={styles.line} />
      <View style={styled(styles.state)}>
        <VynAnimatedView animConfig={PULSE} progress={1} style={styled([styles.dot, isSyncing && styles.syncing])} />
        <Text style={styled(styles.label)}>{isSyncing ? 'Syncing' : 'Live'}</Text>
      </View>
    </Block>
  );
}

const styles = StyleSheet.create({
  pill: { gap: 8, alignSelf: 'flex-start' },
  line: { height: 18, marginHorizontal: 0 },
  state: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: 8, paddingRight: theme.spacing.md }),
  dot: ({ colors }) => ({ width: 8, height: 8, borderRadius: 4, backgroundColor: colors.danger }),
  syncing: ({ colors }) => ({ backgroundColor: colors.warning }),
  label: ({ theme }) => ({ fontSize: 13, fontWeight: theme.fontWeight.bold }),
});
