/*
 * Puts the colour picker together: arcs for the current mode, tabs, recent colours and opacity, in
 * a square around a given centre. `usePickerColors` holds the mode and the channels; the arcs get
 * their values from it and report changes back to it. Opening, closing and changing modes set
 * slots in motion under `busPrefix`, and the arcs fade by these. The wheel of marker colours is
 * not drawn here: its owner follows the published values.
 */
import { memo, useEffect, useLayoutEffect, useMemo } from 'react';
import { View } from 'react-native';
import { Once } from '#/components/ui/Once';
import { seedRecentColors, useRecentColors } from '#/lib/colors/recentColors';
import { whenIdle } from '#/lib/time/whenIdle';
import { setVynValue, useVynBoolState } from '#/native-package';
import { StyleSheet } from '#/styling';
import { OpacityArc } from './ArcSlider';
import { ArcTabs } from './ArcTabs';
import { cascade, SlotMotion } from './fades';
import { pickerGeometry, STRIP_ANGLES } from './pickerGeometry';
import { RecentsArc } from './RecentsArc';
import { RingModel } from './RingModel';
import { RotateHint } from './RotateHint';
import { type ColorMode, RING_MODES } from './ringModels';
import { usePickerColors } from './usePickerColors';

/** Lengths in dp, angles in degrees clockwise. */
export interface ColorControllerProps {
  /**
   * Closed, the picker stays mounted but takes no touches and is hidden from screen readers.
   */
  open: boolean;
  centerX: number;
  centerY: number;
  scale?: number;
  color: string;
  /** Once for each colour, when the finger is lifted. */
  onPickColor(color: string): void;
  opacity: number;
  onPickOpacity(opacity: number): void;
  /**
   * The picker publishes `<busPrefix>_copicActive` and `<busPrefix>_copicReveal` for the wheel of marker colours, which
   * its owner shows.
   */
  busPrefix: string;
  initialMode?: ColorMode;
  /** The wheel of marker colours, with which the rings line up. */
  wheelInnerRadius?: number;
  wheelOuterRadius?: number;
  /** Where the hint to turn the rings stands, from the top of the screen. */
  hintAngleDeg?: number;
  /** Turn of the whole picker. */
  orientDeg?: number;
}

/**
 * The order along the arc. 'copic' has no rings here, only the opacity arc.
 */
const TABS: readonly { key: ColorMode; label: string }[] = [
  { key: 'hsl', label: 'HSL' },
  { key: 'hsv', label: 'HSV' },
  { key: 'rgb', label: 'RGB' },
  { key: 'oklch', label: 'OKLCH' },
  { key: 'copic', label: 'Copic' },
];

/** The colour picker: arcs around a centre. Keep it mounted; closed, it keeps its state. */
export const ColorController = memo((props: ColorControllerProps) => {
  const { open, centerX, centerY, scale = 1, color, opacity, onPickOpacity, busPrefix: bus } = props;
  // The default wheel grows with the scale: at 0.9 its radii are 233.1 and 584.1.
  const { wheelInnerRadius = 259 * scale, wheelOuterRadius = 649 * scale, orientDeg = 0, hintAngleDeg = 0 } = props;
  // Kept while its three numbers stay the same, so the arcs are given the same object from render
  // to render.
  const geometry = useMemo(
    () => pickerGeometry(scale, wheelInnerRadius, wheelOuterRadius),
    [scale, wheelInnerRadius, wheelOuterRadius],
  );
  const picker = usePickerColors(color, props.initialMode ?? 'hsl', props.onPickColor);
  const { mode, channels } = picker;
  const isBuilt = useBuilt(open);

  // The owner's colour is offered to the recent ones at the start and whenever it changes.
  useEffect(() => seedRecentColors([color]), [color]);
  const recentColors = useRecentColors();

  const isCopic = mode === 'copic';
  // Set before the screen is painted, and a plain 0 or 1, while `_copicReveal` moves gradually. It
  // is 0 in a closed picker even if the marker mode is still chosen.
  useLayoutEffect(() => setVynValue(`${bus}_copicActive`, open && isCopic ? 1 : 0), [bus, open, isCopic]);

  const side = geometry.size;
  // The square's middle is the given centre: with a side of 800 and a centre at 400 it starts at
  // 0. The arcs inside use its middle as theirs, and the turn by `orientDeg` goes around it.
  const square = { left: centerX - side / 2, top: centerY - side / 2, width: side, height: side };
  // Tabs and recent colours lie on strips with the same angles and thickness and differ in their
  // radius.
  const strip = { ...STRIP_ANGLES, size: side, thickness: geometry.strip, disabled: !open };
  const stripFade = cascade(`${bus}_pickerProg`, 2);
  // The slots are driven even before the arcs are built, so the owner's wheel doesn't depend on
  // them. The hint stands outside the turned square, which keeps its angle measured from the top
  // of the screen. The labels are flipped by where the strip's middle, at 225 degrees, ends up:
  // unturned its cosine is negative and it lies in the lower half, turned by 90 it is at 315, in
  // the upper half.
  return (
    <View pointerEvents="box-none" style={StyleSheet.absoluteFill}>
      <SlotMotion slot={`${bus}_pickerProg`} isOn={open} motion="spring" />
      {RING_MODES.map((ringMode) => (
        <SlotMotion key={ringMode} slot={`${bus}_mode_${ringMode}`} isOn={open && mode === ringMode} motion="spring" />
      ))}
      <SlotMotion slot={`${bus}_copicReveal`} isOn={open && isCopic} motion="ramp" />
      <SlotMotion slot={`${bus}_swatchReveal`} isOn={open} motion="ramp" />
      {isBuilt && (
        <View
          aria-hidden={!open}
          pointerEvents={open ? 'box-none' : 'none'}
          style={[styles.layer, styles.onTop, square, { transform: [{ rotate: `${orientDeg}deg` }] }]}
        >
          {RING_MODES.map((ringMode) => (
            <Once key={ringMode} when={open && mode === ringMode}>
              <RingModel
                mode={ringMode}
                channels={channels[ringMode]}
                geometry={geometry}
                isOn={open && mode === ringMode}
                shownBy={`${bus}_mode_${ringMode}`}
                onChange={picker.setChannel}
                opacity={opacity}
                onPickOpacity={onPickOpacity}
              />
            </Once>
          ))}
          {isCopic && (
            <OpacityArc
              geometry={geometry}
              color={picker.copicHex}
              opacity={opacity}
              fade={cascade(`${bus}_copicReveal`, 0)}
              disabled={!open}
              onPickOpacity={onPickOpacity}
            />
          )}
          <ArcTabs
            {...strip}
            radius={geometry.tabs}
            fade={stripFade}
            tabs={TABS}
            value={mode}
            onChange={picker.switchMode}
            flipLabels={Math.cos(((225 + orientDeg) * Math.PI) / 180) > 0}
          />
          <RecentsArc
            {...strip}
            radius={geometry.recents}
            fade={stripFade}
            colors={recentColors}
            revealBind={`${bus}_swatchReveal`}
            onPick={(index) => recentColors[index] && picker.pickRecent(recentColors[index])}
          />
        </View>
      )}
      {isBuilt && open && !isCopic && (
        <View pointerEvents="none" style={[styles.layer, square]}>
          <RotateHint geometry={geometry} scale={scale} angle={hintAngleDeg} />
        </View>
      )}
    </View>
  );
});

/** The many arcs wait for a quiet moment after the start, unless they are wanted before. */
function useBuilt(isOpen: boolean) {
  // Only ever set to true here: once built, the arcs stay, also when the picker closes.
  const [isBuilt, setBuilt] = useVynBoolState('chrome:ColorController:built', false);
  // A layout effect, so a picker opened before the quiet moment has its arcs in the first painted
  // frame.
  useLayoutEffect(() => {
    if (isOpen) setBuilt(true);
  }, [isOpen, setBuilt]);
  useEffect(() => whenIdle(() => setBuilt(true)), [setBuilt]);
  return isBuilt;
}

/**
 * The hint comes later in the tree, so the arcs need the higher `zIndex` to lie above it.
 */
const styles = StyleSheet.create({
  layer: { position: 'absolute' },
  onTop: { zIndex: 1 },
});
