/*
 * Builds the touch and stylus page of the settings as one collapsible section, open from the
 * start, with a sub-section for each kind of gesture. The controls hold no settings of their own:
 * pickers and sliders get their value and change handler spread in from useSetting, while switch
 * rows are given the name of their setting in `of`. Some settings also steer the page itself,
 * since the snap switches depend on zoom and rotation, and the pressure sliders appear only while
 * pressure is on. Times stay in milliseconds here, and pressure is stored as a fraction but shown
 * in percent.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { CircularPicker } from '#/components/ui/CircularPicker';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';
import { Sections } from '../controls/Sections';
import { SwitchRow } from '../controls/SwitchRow';
import { settingsStore, useSetting, useSettings } from '../settingsStore';
import { NumberSlider } from './NumberSlider';
import { LONG_PRESS_OPTIONS, MULTI_TAP_OPTIONS, ONE_FINGER_OPTIONS, SELECT_OPTIONS } from './options';
import { SideButtonSection } from './SideButtonSection';
import { SubSection } from './SubSection';

/** How fingers and the stylus act on the canvas. */
export const InteractionTab = () => (
  <Sections
    type="single"
    open={['touch-input']}
    sections={[
      {
        value: 'touch-input',
        title: 'Touch Input',
        content: (
          <View style={styles.sections}>
            <OneFingerSection />
            <TwoFingersSection />
            <TapHoldSection />
            <DrawHoldSection />
            <MultiFingerTapSection />
            <StylusSection />
            <SideButtonSection />
            <SelectActionsSection />
          </View>
        ),
      },
    ]}
  />
);

/**
 * useSetting hands back the `value` and `onChange` that the picker expects, so spreading it wires
 * the picker to the store in both directions. The options must carry the same strings as the
 * setting, or the picker would have no entry for the stored value.
 */
const OneFingerSection = () => (
  <SubSection title="One Finger" description="What a single finger touch does — the stylus always uses the active tool">
    <CircularPicker label="Finger Action" options={ONE_FINGER_OPTIONS} {...useSetting('oneFingerAction')} />
  </SubSection>
);

/**
 * Each snap switch hangs on the gesture above it: with zoom off, Zoom Snap is disabled, and the
 * same goes for rotation. Nothing here writes the snap settings when a gesture is turned off, so
 * this code leaves the stored choice as it was for when the gesture comes back.
 */
function TwoFingersSection() {
  const canZoom = useSettings((settings) => settings.twoFingerZoom);
  const canRotate = useSettings((settings) => settings.twoFingerRotation);
  return (
    <SubSection title="Two Fingers">
      <SwitchRow of="twoFingerZoom" label="Enable Zoom" description="Pinch to zoom the canvas" />
      <SwitchRow
        of="twoFingerZoomSnap"
        label="Zoom Snap"
        description="Snap to 100% and other zoom levels"
        disabled={!canZoom}
      />
      <SwitchRow of="twoFingerRotation" label="Enable Rotation" description="Two-finger twist to rotate canvas" />
      <SwitchRow
        of="twoFingerRotationSnap"
        label="Rotation Snap"
        description="Snap to 0°, 45°, 90° increments"
        disabled={!canRotate}
      />
    </SubSection>
  );
}

/**
 * Choosing DoNothing as the behavior turns the long press off in the engine, by way of
 * INTERACTION_PUSHES. The time and the two switches stay usable here all the same.
 */
const TapHoldSection = () => (
  <SubSection title="Tap and Hold">
    <CircularPicker label="Behavior" options={LONG_PRESS_OPTIONS} {...useSetting('tapHoldBehavior')} />
    <ActivationTime label="Tap and hold activation time" {...useSetting('tapHoldActivationTime')} />
    <SwitchRow of="tapHoldHighlightSelection" label="Highlight Selection" />
    <SwitchRow of="tapHoldDragAndDrop" label="Enable Drag & Drop of Active Selections" />
  </SubSection>
);

/**
 * Has its own activation time, apart from the one for tap and hold, so changing one delay leaves
 * the other alone.
 */
const DrawHoldSection = () => (
  <SubSection title="Draw and Hold">
    <SwitchRow
      of="drawHoldShapeRecognition"
      label="Shape Recognition"
      description="Hold after drawing to convert to a perfect shape"
    />
    <ActivationTime label="Draw and hold activation time" {...useSetting('drawHoldActivationTime')} />
  </SubSection>
);

interface ActivationTimeProps {
  /** For assistive technology: two of them stand on one page. */
  label: string;
  /**
   * In milliseconds. INTERACTION_PUSHES divides by 1000 on the way to the engine, so 500 here
   * arrives there as 0.5.
   */
  value: number;
  onChange(ms: number): void;
}

/**
 * Used for both hold gestures, so they share one range: 100 to 2000 ms, in steps of 50 on the
 * slider. The visible caption is the same for both, which is why the label goes to the slider as
 * its accessibility label.
 */
const ActivationTime = ({ label, value, onChange }: ActivationTimeProps) => (
  <Captioned caption="Activation Time">
    <NumberSlider
      accessibilityLabel={label}
      value={value}
      minimumValue={100}
      maximumValue={2000}
      step={50}
      suffix="ms"
      onValueChange={onChange}
    />
  </Captioned>
);

/**
 * Puts a small caption over any controls, for those that draw no caption themselves.
 * PressureResponse places two sliders under a single one.
 */
function Captioned({ caption, children }: { caption: string; children: ReactNode }) {
  const styled = useStyled();
  return (
    <View style={styles.captioned}>
      <Text style={styled(s.inputLabel)}>{caption}</Text>
      {children}
    </View>
  );
}

/**
 * The three pickers share one list of options but write to separate settings. The setting names
 * count fingers, not taps: doubleTapAction belongs to the 2-finger tap, quadrupleTapAction to the
 * 4-finger tap.
 */
const MultiFingerTapSection = () => (
  <SubSection title="Multi-Finger Tap">
    <CircularPicker label="2-Finger Tap" options={MULTI_TAP_OPTIONS} {...useSetting('doubleTapAction')} />
    <CircularPicker label="3-Finger Tap" options={MULTI_TAP_OPTIONS} {...useSetting('tripleTapAction')} />
    <CircularPicker label="4-Finger Tap" options={MULTI_TAP_OPTIONS} {...useSetting('quadrupleTapAction')} />
  </SubSection>
);

function StylusSection() {
  // Read here and not in PressureResponse, because it decides whether that component is mounted at
  // all. While pressure is off, the subscriptions to the minimum and maximum do not exist either.
  const hasPressure = useSettings((settings) => settings.stylusPressureEnabled);
  return (
    <SubSection title="Stylus">
      <SwitchRow
        of="stylusPressureEnabled"
        label="Enable Pressure"
        description="Stylus pressure affects stroke width"
      />
      {hasPressure && <PressureResponse />}
      <SwitchRow of="stylusTiltEnabled" label="Enable Tilt" description="Stylus tilt affects stroke angle" />
      <SwitchRow
        of="stylusTapAndHoldEnabled"
        label="Enable Tap and Hold"
        description="Long-press with stylus triggers action"
      />
      <SwitchRow
        of="stylusArtboardDragEnabled"
        label="Enable Artboard Drag"
        description="Drag canvas edges with stylus"
      />
    </SubSection>
  );
}

/**
 * The store takes the two ends as one range, so each slider sends its new end together with the
 * current other one. With 0.2 and 0.9 stored, moving Min to 30% calls setStylusPressureRange(0.3,
 * 0.9).
 */
function PressureResponse() {
  const min = useSettings((settings) => settings.stylusPressureMin);
  const max = useSettings((settings) => settings.stylusPressureMax);
  // Taken off the store and called bare, so this function must work without `this`.
  const { setStylusPressureRange } = settingsStore;
  return (
    <Captioned caption="Pressure Response">
      <PressureEnd label="Min" value={min} onChange={(next) => setStylusPressureRange(next, max)} />
      <PressureEnd label="Max" value={max} onChange={(next) => setStylusPressureRange(min, next)} />
    </Captioned>
  );
}

interface PressureEndProps {
  label: string;
  /** 0 to 1, shown in percent. */
  value: number;
  /**
   * Gets a fraction from 0 to 1 as well, not the percentage that the slider shows.
   */
  onChange(value: number): void;
}

/**
 * Converts between the stored fraction and whole percents. The rounding is needed because 0.29 *
 * 100 gives 28.999999999999996 in floating point; it becomes 29 for the slider, and 29 / 100 goes
 * back to the store as 0.29.
 */
function PressureEnd({ label, value, onChange }: PressureEndProps) {
  const styled = useStyled();
  return (
    <View>
      <Text style={styled(s.rowDesc)}>{label}</Text>
      <NumberSlider
        accessibilityLabel={`${label} pressure`}
        value={Math.round(value * 100)}
        minimumValue={0}
        maximumValue={100}
        step={1}
        suffix="%"
        inputWidth={48}
        onValueChange={(percent) => onChange(percent / 100)}
      />
    </View>
  );
}

/**
 * Only two choices, which INTERACTION_PUSHES turns into the engine's lasso mode: 1 for Lasso, 0
 * for Rect.
 */
const SelectActionsSection = () => (
  <SubSection title="Select Actions" description="Default selection geometry for the Select tool">
    <CircularPicker label="Select Type" options={SELECT_OPTIONS} {...useSetting('defaultSelectType')} />
  </SubSection>
);

/**
 * May stand below the components that use it, since they read it only when they render, after the
 * whole module has run.
 */
const styles = StyleSheet.create({ sections: { gap: 20 }, captioned: { gap: 6 } });
