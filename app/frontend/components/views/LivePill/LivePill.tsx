/*
 * Draws the bar shown while in a room: leave, a state dot, the speak slider, the camera, and a
 * drawer that slides over the middle part. The room's store decides what is shown and the collab
 * client carries out the presses. A reaction picked in the drawer goes through the pops hook to a
 * layer beside the body, not inside it, because the body clips whatever leaves it.
 */
import { __iconData as openIcon } from 'lucide-react-native/icons/chevron-left';
import { __iconData as closeIcon } from 'lucide-react-native/icons/chevron-right';
import { __iconData as leaveIcon } from 'lucide-react-native/icons/phone-off';
import { __iconData as cameraIcon } from 'lucide-react-native/icons/video';
import { __iconData as cameraOffIcon } from 'lucide-react-native/icons/video-off';
import { useMemo } from 'react';
import { View } from 'react-native';
import { Block, BlockSep } from '#/components/ui/Block';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { useVynBoolState, VynAnimatedView, type VynAnimConfig } from '#/native-package';
import { LIVE_ROW_W } from '#/state/canvas/chromeGeometry';
import { useCollab } from '#/state/collab/CollabProvider';
import { mayShowCamera, useCollabStore } from '#/state/collab/collabStore';
import { StyleSheet, useStyled } from '#/styling';
import { Drawer } from './Drawer';
import { EmojiPops, useEmojiPops } from './EmojiPops';
import { SpeakSlider } from './SpeakSlider';

/**
 * Runs without end, as the dot's progress stays at 1: it fades to 0.35 while growing from 8 to
 * about 13 across.
 */
const PULSE = {
  loop: true,
  durationMs: 1100,
  easing: 'easeInOut',
  props: [
    { p: 'opacity', from: 1, to: 0.35 },
    { p: 'scale', from: 1, to: 1.6 },
  ],
} as const;

/** What stands in the pill's body beside the slider. */
const BESIDE_SLIDER = 116;
/** Than "Live". */
const SYNCING_IS_LONGER = 26;

/**
 * Both widths come from the caller. Without fillW the pill keeps to the width of its content and
 * the state's word is always shown.
 */
interface LivePillProps {
  /** Of the speak slider. */
  speakW: number;
  /** Of the row that the pill fills; without it the pill is as wide as its content. */
  fillW?: number;
}

/** Says that this device is in a room, and holds what one does there: speak, show oneself, react, write, leave. */
export function LivePill({ speakW, fillW }: LivePillProps) {
  const styled = useStyled();
  const { hub, leaveRoom, setCamera } = useCollab();
  // Either is enough: pictures may still be under way when the sync state itself has settled.
  const isSyncing = useCollabStore(
    ({ syncState, picturesUnderWay }) => syncState === 'syncing' || picturesUnderWay > 0,
  );
  const isMicOn = useCollabStore((room) => room.isMicOn);
  const setMicOn = useCollabStore((room) => room.setMicOn);
  const isCameraOn = useCollabStore((room) => room.isCameraOn);
  // Only disables the button that would open or close the camera; whether it is on is read
  // separately.
  const mayShow = useCollabStore(mayShowCamera);
  const [isOpen, setOpen] = useVynBoolState('chrome:LivePill:drawer', false);
  const { pops, pop, layer } = useEmojiPops();
  const fill = fillW !== undefined;
  // In a filled row the word needs LIVE_ROW_W, and 26 more for "Syncing", so a row may have room
  // for one word and not the other. Where it is left out, the dot takes it as its accessibility
  // label, so the state is still read out.
  const state = isSyncing ? 'Syncing' : 'Live';
  /** The dot says it, too, and the camera's button is needed more. */
  const hasRoomForState = !fill || fillW >= LIVE_ROW_W + (isSyncing ? SYNCING_IS_LONGER : 0);

  // The switch is made locally at once and doesn't wait for the hub, which may be absent. After
  // setMicOn, isMicOn still has the value of this render, so the hub is given the one from before
  // the press.
  const toggleMic = () => {
    setMicOn(!isMicOn);
    // The room hears of it as soon as it can.
    hub?.updateMediaState(isMicOn, null).catch(() => {});
  };
  // How far right the closed drawer waits, enough to be wholly outside the clipped body. With a
  // speakW of 136 that is 116 + 136 = 252, and a fillW of 300 makes it 300.
  const away = Math.max(BESIDE_SLIDER + speakW, fillW ?? 0);
  // Kept while the distance is the same, so that a render for another reason, such as a sync
  // change, doesn't hand the animation a new config.
  const slide = useMemo<VynAnimConfig>(
    () => ({
      spring: { damping: 28, stiffness: 320, mass: 1 },
      props: [{ p: 'translateX', from: away, to: 0 }],
    }),
    [away],
  );

  return (
    <Block seg style={[styles.pill, fill && styles.filled]}>
      <IconButton icon={leaveIcon} tone="danger" accessibilityLabel="Leave session" onPress={() => void leaveRoom()} />
      <BlockSep style={styles.line} />
      <View style={[styles.body, fill && styles.grows]}>
        <VynAnimatedView
          animConfig={PULSE}
          progress={1}
          role={hasRoomForState ? undefined : 'img'}
          aria-label={hasRoomForState ? undefined : state}
          style={styled([styles.dot, isSyncing && styles.syncing])}
        />
        {hasRoomForState && <Text style={styled(styles.label)}>{state}</Text>}
        <SpeakSlider onToggleFreeMic={toggleMic} speakW={speakW} fill={fill} />
        <IconButton
          icon={isCameraOn ? cameraIcon : cameraOffIcon}
          active={isCameraOn}
          disabled={!mayShow}
          accessibilityLabel={isCameraOn ? 'Turn camera off' : 'Turn camera on'}
          onPress={() => void setCamera(!isCameraOn)}
        />
        <VynAnimatedView
          animConfig={slide}
          progress={isOpen ? 1 : 0}
          pointerEvents={isOpen ? 'auto' : 'none'}
          aria-hidden={!isOpen}
          style={styled(styles.drawer)}
        >
          <Drawer onReact={pop} />
        </VynAnimatedView>
      </View>
      <IconButton
        icon={isOpen ? closeIcon : openIcon}
        accessibilityLabel={isOpen ? 'Hide chat and reactions' : 'Show chat and reactions'}
        onPress={() => setOpen(!isOpen)}
      />
      <EmojiPops pops={pops} {...layer} />
    </Block>
  );
}

/**
 * The body's hidden overflow is what conceals the closed drawer; without it the drawer would lie
 * over whatever is to the right of the pill.
 */
const styles = StyleSheet.create({
  pill: { gap: 8, alignSelf: 'flex-start' },
  filled: { alignSelf: 'stretch' },
  grows: { flex: 1 },
  line: { height: 18, marginHorizontal: 0 },
  body: { flexDirection: 'row', alignItems: 'center', gap: 8, overflow: 'hidden' },
  dot: ({ colors }) => ({ width: 8, height: 8, marginLeft: 3, borderRadius: 4, backgroundColor: colors.danger }),
  // Comes after dot in the style list and so replaces its danger colour.
  syncing: ({ colors }) => ({ backgroundColor: colors.warning }),
  label: ({ theme }) => ({ fontSize: 13, fontWeight: theme.fontWeight.bold }),
  // Fills the body with an opaque surface, so the open drawer covers the slider and the camera and
  // takes their touches. When it is closed, pointerEvents are switched off, too.
  drawer: ({ colors }) => ({ ...StyleSheet.absoluteFill, backgroundColor: colors.surface }),
});
