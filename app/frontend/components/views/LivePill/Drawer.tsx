/*
 * Shows a scrolling strip of emoji with the raised hand, chat and settings beside it. A picked
 * emoji gets the chosen skin tone once, in the drawer's handler, and goes first to the caller's
 * onReact, for a picture on this device, and then to the room. Whether the hand is up is read from
 * the room's participants and not kept here, so the button follows what the store says.
 */
import { __iconData as chatIcon } from 'lucide-react-native/icons/message-circle';
import { __iconData as settingsIcon } from 'lucide-react-native/icons/settings';
import { type GestureResponderEvent, ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { SEG_BTN, SEG_BTN_RADIUS } from '#/components/ui/chromeMetrics';
import { GradientBox } from '#/components/ui/GradientBox';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { reactionLottie } from '#/components/views/Reactions/reactionLottie';
import { REACTIONS } from '#/lib/collab/reactions';
import { hapticTick } from '#/lib/device/haptics';
import { VynLottie } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { useCollabStore } from '#/state/collab/collabStore';
import { useCollabSetting, withSkinTone } from '#/state/live/collabSettings';
import { openChatPanel, openCollabSettings } from '#/state/sidebarDock';
import { StyleSheet, useStyled } from '#/styling';

/** Reactions, the raised hand, and the ways to chat and settings. */
export function Drawer({ onReact }: { onReact(emoji: string, pageX: number): void }) {
  const { sendReaction, toggleHandRaise } = useCollab();
  const tone = useCollabSetting('skinTone');
  // The local user's own entry decides; while it isn't among the participants the hand counts as
  // down.
  const isRaised = useCollabStore(
    (room) => room.participants.find(({ userId }) => userId === room.localUserId)?.isHandRaised ?? false,
  );
  // Takes the base emoji and adds the tone here. The local picture comes before sending and
  // doesn't wait for it, so it shows even when the room can't be reached.
  const react = (base: string, pageX: number) => {
    void hapticTick();
    const emoji = withSkinTone(base, tone);
    onReact(emoji, pageX);
    // One that doesn't go is no loss.
    sendReaction(emoji).catch(() => {});
  };
  return (
    <View style={styles.drawer}>
      <View style={styles.strip}>
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.chips}
        >
          {REACTIONS.map((base) => (
            <EmojiChip key={base} base={base} tone={tone} onPick={react} />
          ))}
        </ScrollView>
        <EdgeFade side="left" />
        <EdgeFade side="right" />
      </View>
      <WaveButton tone={tone} active={isRaised} onPress={() => void toggleHandRaise().catch(() => {})} />
      <IconButton icon={chatIcon} accessibilityLabel="Chat" onPress={() => openChatPanel()} />
      <IconButton icon={settingsIcon} accessibilityLabel="Call settings" onPress={openCollabSettings} />
    </View>
  );
}

/**
 * The base is without a tone. The chip adds the tone for its own text and label but hands the bare
 * base to onPick, where the tone is added again; passing the toned one would apply it twice.
 */
interface EmojiChipProps {
  base: string;
  tone: string;
  onPick(base: string, pageX: number): void;
}

/**
 * The press position is in page coordinates, which the pops turn into a place within their own
 * layer. A press without a native event counts as 0, and the pops then keep it at their left
 * limit.
 */
function EmojiChip({ base, tone, onPick }: EmojiChipProps) {
  const emoji = withSkinTone(base, tone);
  return (
    <Button
      variant="ghost"
      size="fit"
      accessibilityLabel={`React ${emoji}`}
      onPress={({ nativeEvent }: GestureResponderEvent) => onPick(base, nativeEvent?.pageX ?? 0)}
      style={styles.chip}
    >
      <Text style={styles.emoji}>{emoji}</Text>
    </Button>
  );
}

/**
 * Shows the animated hand when reactionLottie has a picture for this tone, and the plain emoji
 * otherwise. The label names what a press will do, while the background tells the present state.
 */
function WaveButton({ tone, active, onPress }: { tone: string; active: boolean; onPress(): void }) {
  const styled = useStyled();
  const picture = reactionLottie('👋', tone);
  return (
    <Button
      variant="ghost"
      size="fit"
      accessibilityLabel={active ? 'Lower hand' : 'Raise hand'}
      onPress={onPress}
      style={styled([styles.wave, active && styles.raised])}
    >
      {picture ? (
        <VynLottie source={picture} style={styles.hand} />
      ) : (
        <Text style={styles.emoji}>{withSkinTone('👋', tone)}</Text>
      )}
    </Button>
  );
}

/**
 * Lets chips fade out at an end of the strip instead of being cut. The surface colour is opaque at
 * the outer edge and clear towards the middle: on the left the opacity runs from 1 to 0, on the
 * right from 0 to 1. It lies over the chips, so it takes no touches.
 */
function EdgeFade({ side }: { side: 'left' | 'right' }) {
  const color = useStyled().prop(({ colors }) => colors.surface);
  const [start, end] = side === 'left' ? [1, 0] : [0, 1];
  return (
    <View pointerEvents="none" style={[styles.fade, { [side]: 0 }]}>
      <GradientBox
        x2="1"
        y2="0"
        stops={[
          { offset: 0, color, opacity: start },
          { offset: 1, color, opacity: end },
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  drawer: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 2 },
  strip: { flex: 1, height: SEG_BTN },
  chips: { paddingHorizontal: 6 },
  chip: { width: 30, height: SEG_BTN, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 20, lineHeight: 26 },
  wave: {
    width: SEG_BTN,
    height: SEG_BTN,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SEG_BTN_RADIUS,
  },
  // Depends on the theme, so it has to go through styled, as WaveButton does; the static styles
  // can be given to a view directly.
  raised: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  hand: { width: 26, height: 26 },
  fade: { position: 'absolute', top: 0, width: 14, height: SEG_BTN },
});
