/*
 * Places circular sliders about the middle of the picker, whatever their radius. `ArcSlider` turns
 * the picker's geometry and a single value into the props of the general `Slider`, which works
 * with lists of values. `OpacityArc` is the same arc with the radius, the angles and the range for
 * opacity filled in.
 */
import { View } from 'react-native';
import { Slider } from '#/components/ui/Slider';
import { useStyled } from '#/styling';
import { type PickerGeometry, STRIP_ANGLES } from './pickerGeometry';

/**
 * `max`, `step`, `fade` and `disabled` are not looked at here but handed on to the slider
 * unchanged.
 */
interface ArcSliderProps {
  geometry: PickerGeometry;
  radius: number;
  start: number;
  end: number;
  label: string;
  value: number;
  max: number;
  step: number;
  /** Along the arc. */
  colors: readonly string[];
  fade: { value: string; inMin: number; inMax: number };
  disabled: boolean;
  /**
   * Called with the committed value only; the values during a drag are not reported.
   */
  onCommit(value: number): void;
}

/** One value on an arc about the picker's centre. */
export function ArcSlider({ geometry, radius, start, end, label, value, colors, onCommit, ...slider }: ArcSliderProps) {
  const { thumb, track, size } = geometry;
  // A square reaching `radius + thumb` from its middle to each side is centred by this offset.
  // With size 400, radius 100 and thumb 10 it starts at 90 and ends at 310, so its middle is at
  // 200.
  const at = size / 2 - radius - thumb;
  return (
    <View pointerEvents="box-none" style={{ position: 'absolute', left: at, top: at }}>
      <Slider
        {...slider}
        variant="circular"
        radius={radius}
        thumbRadius={thumb}
        trackWidth={track}
        thumbBorderWidth={3}
        thumbBorderColor={useStyled().prop((tokens) => tokens.colors.surface)}
        startAngle={start}
        endAngle={end}
        value={[value]}
        trackGradient={colors}
        showDragBubble
        accessibilityLabel={label}
        onValueCommit={([committed]) => onCommit(committed)}
      />
    </View>
  );
}

interface OpacityArcProps extends Pick<ArcSliderProps, 'geometry' | 'fade' | 'disabled'> {
  color: string;
  opacity: number;
  onPickOpacity(opacity: number): void;
}

/**
 * The gradient runs from white to the current colour, and the value from 0 to 1.
 */
export function OpacityArc({ geometry, color, opacity, onPickOpacity, ...slider }: OpacityArcProps) {
  return (
    <ArcSlider
      {...slider}
      geometry={geometry}
      radius={geometry.opacity}
      start={STRIP_ANGLES.startAngle}
      end={STRIP_ANGLES.endAngle}
      label="Opacity"
      value={opacity}
      max={1}
      step={0}
      colors={['#ffffff', color]}
      onCommit={onPickOpacity}
    />
  );
}
