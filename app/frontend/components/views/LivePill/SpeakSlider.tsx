/*
 * Draws the slider a user speaks with and ties the room's voice state to the knob. Finger moves
 * arrive through the track and key presses through `push`; both go into `follow`, which hands them
 * to the one drag made by `createSpeakDrag`. That drag asks for the floor, gives it back or
 * switches the microphone, and the changed room state comes back through `readSpeaker` to set
 * label, icon and resting place. The knob's position lives in the shared value `SPEAK_TRACK`, so
 * knob, label and wave move by bindings and not by React state.
 */
import { __iconData as micIcon } from 'lucide-react-native/icons/mic';
import { __iconData as micOffIcon } from 'lucide-react-native/icons/mic-off';
import { useEffect, useMemo, useRef, useState } from 'react';
import { AppState, type LayoutChangeEvent, View } from 'react-native';
import { adjustable } from '#/components/ui/adjustable';
import { SEG_BTN } from '#/components/ui/chromeMetrics';
import { Icon } from '#/components/ui/Icon';
import { RAIL_TWEEN, railStyles } from '#/components/ui/SlideRail';
import { Text } from '#/components/ui/Text';
import { MicBars, micWaveBindings } from '#/components/views/RoomControls/MicWave';
import { hapticDenied, hapticHeavy, hapticTick } from '#/lib/device/haptics';
import {
  setVynValue,
  useVynState,
  VynBind,
  type VynBinding,
  VynGestureHandler,
  type VynTrackPhase,
} from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { type CollabState, useCollabStore } from '#/state/collab/collabStore';
import { holdsFloor, speaksFreely } from '#/state/live/ownMedia';
import { StyleSheet, useStyled } from '#/styling';
import { createSpeakDrag, type Speaker } from './speakDrag';

/** The knob's place, from 0 at rest to 1. */
const SPEAK_TRACK = 'live:speakTrack';
/**
 * Keeps a filling rail from shrinking away beside its neighbours; a rail that does not fill takes
 * `speakW` as it is.
 */
const LEAST_W = 80;

interface SpeakSliderProps {
  /**
   * Called when a tap, slide or key switches a microphone that needs no floor; without that right
   * the drag asks for the floor instead.
   */
  onToggleFreeMic(): void;
  /**
   * The rail's width when it does not fill, and the starting width of a filling one until its
   * layout has been measured.
   */
  speakW: number;
  /** Takes the free width. */
  fill: boolean;
}

/** Slid to the end, the user speaks: as long as they hold it, or until a tap where their microphone is open. */
export function SpeakSlider({ onToggleFreeMic, speakW, fill }: SpeakSliderProps) {
  const styled = useStyled();
  const { requestFloor, releaseFloor } = useCollab();
  const speaker = useSpeaker();
  const { isFree, isMicOn, isHolding, isVoiceDown, isBlocked } = speaker;
  const isOff = isVoiceDown || isBlocked;
  // Latched means the microphone stays on with nobody touching the slider, so the knob rests at 1.
  // Holding the floor lasts just as long as the knob is held.
  const isLatched = isFree && isMicOn;
  const isLive = isHolding || isLatched;
  const label = useCollabStore(describeSpeaking);
  const [width, setWidth] = useVynState('chrome:SpeakSlider:w', speakW);
  const railW = fill ? width : speakW;
  /** The floor is lost while the knob is still held. */
  const [isCutOff, setCutOff] = useState(false);
  const [wasHolding, setWasHolding] = useState(isHolding);

  // The drag is created once but must act on the newest state and callbacks. It reads them through
  // this ref, which each render refreshes; captured directly, they would stay those of the first
  // render.
  const latest = useRef({ speaker, onToggleFreeMic, requestFloor, releaseFloor });
  latest.current = { speaker, onToggleFreeMic, requestFloor, releaseFloor };
  const [drag] = useState(() =>
    createSpeakDrag({
      read: () => latest.current.speaker,
      place: (value) => setVynValue(SPEAK_TRACK, value),
      requestFloor: () => latest.current.requestFloor(),
      releaseFloor: () => void latest.current.releaseFloor(),
      toggleMic: () => latest.current.onToggleFreeMic(),
      feel: {
        tick: () => void hapticTick(),
        denied: () => void hapticDenied(),
        heavy: () => void hapticHeavy(),
      },
    }),
  );
  // Setting state while rendering makes React run the component again before its children see the
  // result. So `isCutOff` is already true when `adjustable` gets its disabled flag, and `isOff &&
  // !isCutOff` stays false even if somebody else has just taken the floor.
  if (isHolding !== wasHolding) {
    // At once: a slider that is switched off for a moment loses the keys.
    setWasHolding(isHolding);
    // Losing the floor counts as cut off if the drag is still held; after a normal release
    // `isHeld()` is already false. Getting the floor clears the mark.
    setCutOff(!isHolding && drag.isHeld());
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may move the knob
  useEffect(drag.settle, [drag, isFree, isMicOn, isHolding]);
  // A finger or key that is down when the app goes to the background may never send its end.
  // Leaving gives the floor back then, and again on unmount, where the listener is removed too;
  // `leave` does nothing further if no floor was requested.
  useEffect(() => {
    const watch = AppState.addEventListener('change', (state) => state !== 'active' && drag.leave());
    return () => {
      watch.remove();
      drag.leave();
    };
  }, [drag]);

  // The way into the drag for finger and keys alike. The end of a drag also ends the cut-off
  // state, so the slider goes back to its usual label and may be disabled again.
  const follow = (value: number, phase: VynTrackPhase) => {
    drag.follow(value, phase);
    if (phase === 'end') setCutOff(false);
  };

  /** Keys hold the knob at an end until the other one is asked for. */
  const push = (steps: number) => {
    // The old hold is still open in the drag after the floor was lost. It has to end first, or a
    // new press would begin on top of it.
    if (isCutOff) follow(0, 'end');
    // `steps > 0` is compared first, so this reads: the key asks for the state that already holds.
    // A step up while live, or down while silent, does nothing.
    if (steps > 0 === isLive) return;
    // A free microphone needs one complete slide from the end where the knob rests to the other.
    // From off that is 0 to 1, from on 1 to 0, and `end` takes either for a switch.
    if (isFree) {
      follow(isLive ? 1 : 0, 'begin');
      follow(isLive ? 0 : 1, 'end');
    } else if (steps > 0) {
      // Without a free microphone the drag is begun and moved but not ended, so the floor stays
      // requested after the key is up. A step down, or losing focus, ends it.
      follow(0, 'begin');
      follow(1, 'change');
      // `follow` only reports a position, and no finger has moved the knob here, so it is put at
      // the end by hand.
      setVynValue(SPEAK_TRACK, 1);
    } else follow(0, 'end');
  };

  // Also true when the floor was taken in mid-hold: the label then has to stay readable although
  // the knob is at the far end.
  const isSilent = isOff || isCutOff;
  // The knob travels the rail's width less one `SEG_BTN`, which stops it inside the far edge. The
  // bindings are rebuilt when the width or the silence changes.
  const bindings = useMemo(() => bindKnob(railW - SEG_BTN, isSilent), [railW, isSilent]);
  const waveColor = styled.prop(({ colors }) => colors.text);
  return (
    <VynGestureHandler
      testID="speak-rail"
      role="slider"
      aria-valuemin={0}
      aria-valuemax={1}
      aria-valuenow={isLive ? 1 : 0}
      {...adjustable(push, isOff && !isCutOff)}
      onBlur={() => {
        // Keys can leave a hold open, and without focus no further key would close it. So blur
        // gives the floor back.
        drag.leave();
        setCutOff(false);
      }}
      accessibilityLabel={label}
      track="linearX"
      trackInset={SEG_BTN / 2}
      valueOut={SPEAK_TRACK}
      enabled={!isOff}
      onTrackValue={follow}
      onLayout={({ nativeEvent: { layout } }: LayoutChangeEvent) => {
        // A width of 0 is ignored, as it would make the knob's travel negative. Rounding keeps
        // fractions of a pixel from counting as a new width.
        if (fill && layout.width > 0) setWidth(Math.round(layout.width));
      }}
      style={styled([railStyles.railTrack, fill ? styles.fill : { width: speakW }])}
    >
      <VynBind bind={bindings} pointerEvents="none" style={styled(railStyles.railFill)}>
        <Text
          testID="speakLabel"
          numberOfLines={2}
          style={styled([
            railStyles.railLabel,
            styles.label,
            fill && styles.smallLabel,
            (isCutOff || (isVoiceDown && isLatched)) && styles.labelBeforeKnob,
          ])}
        >
          {label}
        </Text>
        <View testID="speakWave" collapsable={false} style={styles.wave}>
          <MicBars stem="wave" color={waveColor} height={26} width={2} />
        </View>
        <View
          testID="speakKnob"
          collapsable={false}
          style={styled([railStyles.railKnob, isLive && railStyles.railKnobLive, isOff && railStyles.railDisabled])}
        >
          <Icon
            as={isLive ? micIcon : micOffIcon}
            size={18}
            color={({ colors }) => colors[isLive ? 'active-foreground' : 'text']}
          />
        </View>
      </VynBind>
    </VynGestureHandler>
  );
}

/** The label makes way for knob and wave, unless it says why there is no voice. */
function bindKnob(travel: number, isSilent: boolean): VynBinding[] {
  // The three bindings share one value but use different stretches of it: the label fades up to
  // 0.45 and the wave appears from 0.75, so the two do not overlap. When silent, both keep their
  // opacity, 1 and 0, wherever the knob is.
  const knob = { value: SPEAK_TRACK, ...RAIL_TWEEN } as const;
  return [
    { ...knob, target: 'speakKnob', prop: 'translateX', from: 0, to: travel },
    { ...knob, target: 'speakLabel', prop: 'opacity', from: 1, to: isSilent ? 1 : 0, inMin: 0, inMax: 0.45 },
    { ...knob, target: 'speakWave', prop: 'opacity', from: 0, to: isSilent ? 0 : 1, inMin: 0.75, inMax: 1 },
    ...micWaveBindings('wave'),
  ];
}

/**
 * Reduces the room to what the slider and its drag need. Any voice status but 'connected' counts
 * as down. Another person's floor blocks only those who need it: with a free microphone
 * `isBlocked` is false whoever holds it.
 */
const readSpeaker = (room: CollabState): Speaker => {
  const { floorHolderId, isMicOn, voiceStatus } = room;
  const isFree = speaksFreely(room);
  const isHolding = holdsFloor(room);
  return {
    isFree,
    isMicOn,
    isHolding,
    isVoiceDown: voiceStatus !== 'connected',
    isBlocked: !isFree && Boolean(floorHolderId) && !isHolding,
  };
};

const useSpeaker = () => useCollabStore(readSpeaker);

/**
 * Gives the text for both the visible label and the accessibility label. The order matters:
 * missing voice outranks a blocked floor, and both outrank the invitations to tap or slide, which
 * would lead nowhere then.
 */
function describeSpeaking(room: CollabState): string {
  const { isFree, isMicOn, isHolding, isVoiceDown, isBlocked } = readSpeaker(room);
  if (isVoiceDown) return room.voiceStatus === 'connecting' ? 'Voice connecting' : 'Voice unavailable';
  if (isBlocked) {
    // The holder may be missing from the participants or have an empty name; `||` turns both into
    // 'Someone'.
    const holder = room.participants.find(({ userId }) => userId === room.floorHolderId);
    return `${holder?.displayName || 'Someone'} speaking`;
  }
  if (isFree) return isMicOn ? 'Tap to mute' : 'Slide to unmute';
  return isHolding ? 'Speaking' : 'Slide to speak';
}

/**
 * `labelBeforeKnob` keeps a `SEG_BTN` free on the right, where the knob stands at the far end; the
 * wave leaves the same space.
 */
const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: LEAST_W },
  label: { lineHeight: 14 },
  smallLabel: { fontSize: 10.5, lineHeight: 13 },
  labelBeforeKnob: { left: 0, right: SEG_BTN },
  wave: {
    position: 'absolute',
    left: 0,
    right: SEG_BTN,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
  },
});
