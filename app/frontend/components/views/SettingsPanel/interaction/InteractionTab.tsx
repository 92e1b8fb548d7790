import type { ReactNode } from 'react';
import { View } from 'react-native';
import { CircularPicker } from '#/components/ui/CircularPicker';
import { SettingsToggle } from '#/components/ui/Switch';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';
import { Sections } from '../controls/Sections';
import { settingsStore, useSettings } from '../settingsStore';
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

const OneFingerSection = () => (
  <SubSection title="One Finger" description="What a single finger touch does — the stylus always uses the active tool">
    <CircularPicker
      label="Finger Action"
      options={ONE_FINGER_OPTIONS}
      value={useSettings((settings) => settings.oneFingerAction)}
      onChange={settingsStore.setOneFingerAction}
    />
  </SubSection>
);

function TwoFingersSection() {
  const canZoom = useSettings((settings) => settings.twoFingerZoom);
  const canRotate = useSettings((settings) => settings.twoFingerRotation);
  return (
    <SubSection title="Two Fingers">
      <SettingsToggle
        label="Enable Zoom"
        description="Pinch to zoom the canvas"
        checked={canZoom}
        onCheckedChange={settingsStore.setTwoFingerZoom}
      />
      <SettingsToggle
        label="Zoom Snap"
        description="Snap to 100% and other zoom levels"
        checked={useSettings((settings) => settings.twoFingerZoomSnap)}
        disabled={!canZoom}
        onCheckedChange={settingsStore.setTwoFingerZoomSnap}
      />
      <SettingsToggle
        label="Enable Rotation"
        description="Two-finger twist to rotate canvas"
        checked={canRotate}
        onCheckedChange={settingsStore.setTwoFingerRotation}
      />
      <SettingsToggle
        label="Rotation Snap"
        description="Snap to 0°, 45°, 90° increments"
        checked={useSettings((settings) => settings.twoFingerRotationSnap)}
        disabled={!canRotate}
        onCheckedChange={settingsStore.setTwoFingerRotationSnap}
      />
    </SubSection>
  );
}

const TapHoldSection = () => (
  <SubSection title="Tap and Hold">
    <CircularPicker
      label="Behavior"
      options={LONG_PRESS_OPTIONS}
      value={useSettings((settings) => settings.tapHoldBehavior)}
      onChange={settingsStore.setTapHoldBehavior}
    />
    <ActivationTime
      label="Tap and hold activation time"
      value={useSettings((settings) => settings.tapHoldActivationTime)}
      onChange={settingsStore.setTapHoldActivationTime}
    />
    <SettingsToggle
      label="Highlight Selection"
      checked={useSettings((settings) => settings.tapHoldHighlightSelection)}
      onCheckedChange={settingsStore.setTapHoldHighlightSelection}
    />
    <SettingsToggle
      label="Enable Drag & Drop of Active Selections"
      checked={useSettings((settings) => settings.tapHoldDragAndDrop)}
      onCheckedChange={settingsStore.setTapHoldDragAndDrop}
    />
  </SubSection>
);

const DrawHoldSection = () => (
  <SubSection title="Draw and Hold">
    <SettingsToggle
      label="Shape Recognition"
      description="Hold after drawing to convert to a perfect shape"
      checked={useSettings((settings) => settings.drawHoldShapeRecognition)}
      onCheckedChange={settingsStore.setDrawHoldShapeRecognition}
    />
    <ActivationTime
      label="Draw and hold activation time"
      value={useSettings((settings) => settings.drawHoldActivationTime)}
      onChange={settingsStore.setDrawHoldActivationTime}
    />
  </SubSection>
);

interface ActivationTimeProps {
  /** For assistive technology: two of them stand on one page. */
  label: string;
  value: number;
  onChange(ms: number): void;
}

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

function Captioned({ caption, children }: { caption: string; children: ReactNode }) {
  const styled = useStyled();
  return (
    <View style={styles.captioned}>
      <Text style={styled(s.inputLabel)}>{caption}</Text>
      {children}
    </View>
  );
}

const MultiFingerTapSection = () => (
  <SubSection title="Multi-Finger Tap">
    <CircularPicker
      label="2-Finger Tap"
      options={MULTI_TAP_OPTIONS}
      value={useSettings((settings) => settings.doubleTapAction)}
      onChange={settingsStore.setDoubleTapAction}
    />
    <CircularPicker
      label="3-Finger Tap"
      options={MULTI_TAP_OPTIONS}
      value={useSettings((settings) => settings.tripleTapAction)}
      onChange={settingsStore.setTripleTapAction}
    />
    <CircularPicker
      label="4-Finger Tap"
      options={MULTI_TAP_OPTIONS}
      value={useSettings((settings) => settings.quadrupleTapAction)}
      onChange={settingsStore.setQuadrupleTapAction}
    />
  </SubSection>
);

function StylusSection() {
  const hasPressure = useSettings((settings) => settings.stylusPressureEnabled);
  return (
    <SubSection title="Stylus">
      <SettingsToggle
        label="Enable Pressure"
        description="Stylus pressure affects stroke width"
        checked={hasPressure}
        onCheckedChange={settingsStore.setStylusPressureEnabled}
      />
      {hasPressure && <PressureResponse />}
      <SettingsToggle
        label="Enable Tilt"
        description="Stylus tilt affects stroke angle"
        checked={useSettings((settings) => settings.stylusTiltEnabled)}
        onCheckedChange={settingsStore.setStylusTiltEnabled}
      />
      <SettingsToggle
        label="Enable Tap and Hold"
        description="Long-press with stylus triggers action"
        checked={useSettings((settings) => settings.stylusTapAndHoldEnabled)}
        onCheckedChange={settingsStore.setStylusTapAndHoldEnabled}
      />
      <SettingsToggle
        label="Enable Artboard Drag"
        description="Drag canvas edges with stylus"
        checked={useSettings((settings) => settings.stylusArtboardDragEnabled)}
        onCheckedChange={settingsStore.setStylusArtboardDragEnabled}
      />
    </SubSection>
  );
}

function PressureResponse() {
  const min = useSettings((settings) => settings.stylusPressureMin);
  const max = useSettings((settings) => settings.stylusPressureMax);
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
  onChange(value: number): void;
}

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

const SelectActionsSection = () => (
  <SubSection title="Select Actions" description="Default selection geometry for the Select tool">
    <CircularPicker
      label="Select Type"
      options={SELECT_OPTIONS}
      value={useSettings((settings) => settings.defaultSelectType)}
      onChange={settingsStore.setDefaultSelectType}
    />
  </SubSection>
);

const styles = StyleSheet.create({ sections: { gap: 20 }, captioned: { gap: 6 } });
