/*
 * A slider that confirms when its knob reaches the far end. The slot named by the key holds the
 * knob's place: the gesture handler writes it during a drag, the bindings turn it into the knob's
 * shift and the label's fade, and the code here sets it when a drag ends, a key pushes or the busy
 * state changes. Dragging and pushing end in the same confirming step, but only a drag has to
 * begin near the start.
 */
import { memo, useEffect, useMemo, useRef, useState } from 'react';
import { type LayoutChangeEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import { adjustable } from '#/components/ui/adjustable';
import { Block } from '#/components/ui/Block';
import { SEG_BTN } from '#/components/ui/chromeMetrics';
import { Icon, type IconData } from '#/components/ui/Icon';
import { RAIL_ARM, RAIL_START, RAIL_TAP, RAIL_TWEEN, railStyles } from '#/components/ui/SlideRail';
import { Spinner } from '#/components/ui/Spinner';
import { Text } from '#/components/ui/Text';
import { hapticTick } from '#/lib/device/haptics';
import {
  getVynValue,
  setVynValue,
  VynBind,
  type VynBinding,
  VynGestureHandler,
  type VynTrackPhase,
} from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';

/** From end to end without a finger. */
const PUSHES = 4;

interface SlideToConfirmProps {
  /** Slot of the knob's place, 0 to 1; also the stem of the test ids. */
  valueKey: string;
  label: string;
  /**
   * Shown while busy; without it the usual label stays.
   */
  busyLabel?: string;
  onConfirm: () => void;
  /** What was confirmed is under way. */
  busy?: boolean;
  disabled?: boolean;
  icon?: IconData;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}

/** A rail whose knob is dragged to the far end; a tap or a short drag confirms nothing. */
export const SlideToConfirm = memo(
  ({
    valueKey,
    label,
    busyLabel,
    onConfirm,
    busy = false,
    disabled = false,
    icon,
    style,
    accessibilityLabel = label,
  }: SlideToConfirmProps) => {
    const styled = useStyled();
    const [railWidth, setRailWidth] = useState(0);
    // The knob's own width is taken off: a rail of 300 with a knob of 40 leaves 260. Before the
    // first layout the width is 0, and the clamp keeps the travel from being negative.
    const travel = Math.max(0, railWidth - SEG_BTN);
    // A ref, since it changes in the middle of a drag and nothing drawn depends on it.
    const drag = useRef({ isHeld: false, start: 0, isEligible: false, hasTicked: false });

    useEffect(() => {
      // During a drag the finger owns the slot; the end of the drag then parks the knob by the
      // busy state of that moment.
      if (!drag.current.isHeld) setVynValue(valueKey, busy ? 1 : 0);
    }, [busy, valueKey]);

    const bindings = useMemo(
      (): VynBinding[] => [
        { value: valueKey, target: `${valueKey}-knob`, prop: 'translateX', from: 0, to: travel, ...RAIL_TWEEN },
        {
          value: valueKey,
          target: `${valueKey}-label`,
          prop: 'opacity',
          from: 1,
          to: 0,
          inMin: 0,
          inMax: 0.45,
          ...RAIL_TWEEN,
        },
      ],
      [valueKey, travel],
    );

    const confirm = () => {
      void hapticTick();
      onConfirm();
    };
    const push = (steps: number) => {
      // Clamped at both ends: 0.75 and one step give exactly 1, which confirms, and a step back
      // from 0 stays at 0.
      const place = Math.min(1, Math.max(0, getVynValue(valueKey) + steps / PUSHES));
      setVynValue(valueKey, place);
      if (place === 1) confirm();
    };
    const follow = (place: number, phase: VynTrackPhase) => {
      const held = drag.current;
      // Cleared before the check for use, or a rail that went busy under the finger would count as
      // held for good and the effect would stop parking it.
      if (phase === 'end') held.isHeld = false;
      if (busy || disabled) {
        // The rail went out of use under the finger: park what it left behind.
        if (phase === 'end') setVynValue(valueKey, busy ? 1 : 0);
        return;
      }
      if (phase === 'begin') {
        // Eligibility is settled by where the drag begins, so one that starts in the middle can't
        // confirm, however far it goes.
        drag.current = { isHeld: true, start: place, isEligible: place <= RAIL_START, hasTicked: false };
      } else if (phase === 'change') {
        if (!held.isEligible) return;
        const isArmed = place >= RAIL_ARM;
        if (isArmed && !held.hasTicked) void hapticTick();
        // Falling back below the arming point clears the mark, so the next crossing ticks again.
        held.hasTicked = isArmed;
      } else {
        // All three must hold: begun near the start, moved further than a tap, and let go in the
        // armed zone. A drag that was armed but came back fails the last.
        const confirms = held.isEligible && Math.abs(place - held.start) >= RAIL_TAP && place >= RAIL_ARM;
        setVynValue(valueKey, confirms ? 1 : 0);
        if (confirms) confirm();
      }
    };

    // The track is inset by half a knob at each end, so that 0 and 1 are places of the knob's
    // centre. Losing focus parks the knob, so a rail pushed halfway by keys doesn't stay there.
    // The ids of knob and label must match the targets of the bindings.
    return (
      <Block seg style={styled([styles.block, style])}>
        <VynGestureHandler
          testID={`${valueKey}-rail`}
          role="slider"
          aria-valuemin={0}
          aria-valuemax={1}
          aria-valuenow={busy ? 1 : 0}
          {...adjustable(push, disabled || busy)}
          onBlur={() => setVynValue(valueKey, busy ? 1 : 0)}
          accessibilityLabel={accessibilityLabel}
          track="linearX"
          trackInset={SEG_BTN / 2}
          valueOut={valueKey}
          enabled={!disabled && !busy}
          onTrackValue={follow}
          onLayout={({ nativeEvent }: LayoutChangeEvent) => setRailWidth(Math.round(nativeEvent.layout.width))}
          style={styled([railStyles.railTrack, styles.rail, disabled && !busy && railStyles.railDisabled])}
        >
          <VynBind bind={bindings} style={styled(railStyles.railFill)} pointerEvents="none">
            <Text testID={`${valueKey}-label`} numberOfLines={1} style={styled(railStyles.railLabel)}>
              {(busy && busyLabel) || label}
            </Text>
            <Knob testID={`${valueKey}-knob`} busy={busy} icon={icon} />
          </VynBind>
        </VynGestureHandler>
      </Block>
    );
  },
);

function Knob({ testID, busy, icon }: { testID: string; busy: boolean; icon?: IconData }) {
  const styled = useStyled();
  // Kept as a native view of its own, because the binding moves it by its test id.
  return (
    <View testID={testID} collapsable={false} style={styled([railStyles.railKnob, busy && railStyles.railKnobLive])}>
      {busy ? <Spinner size={16} /> : <Icon as={icon} size={18} />}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { width: '100%' },
  rail: { flex: 1 },
});
