/*
 * Lays out the rings of one colour model and the opacity arc beneath one shared fade. The model
 * supplies the rings from the current channels, PLACES says where each lies, and a committed value
 * goes back to the owner with its mode and channel. The owner's new channels then lead to new ring
 * colours.
 */
import { useMemo } from 'react';
import { VynGestureHandler } from '#/native-package';
import { StyleSheet } from '#/styling';
import { ArcSlider, OpacityArc } from './ArcSlider';
import { cascade } from './fades';
import { type PickerGeometry, PLACES } from './pickerGeometry';
import { type Channels, RING_MODELS, type RingMode } from './ringModels';

interface RingModelProps {
  mode: RingMode;
  channels: Channels;
  geometry: PickerGeometry;
  /** The picker is open and shows this model. */
  isOn: boolean;
  /** Slot that shows the model. */
  shownBy: string;
  onChange(mode: RingMode, channel: string, value: number): void;
  opacity: number;
  onPickOpacity(opacity: number): void;
}

/** The rings of one colour model. A drag in the band inside them turns them. */
export function RingModel(props: RingModelProps) {
  const { mode, channels, geometry, isOn, shownBy, onChange, opacity, onPickOpacity } = props;
  // The rings depend on the channel values too, because the colours along one ring can follow from
  // the other channels.
  const rings = useMemo(() => RING_MODELS[mode].rings(channels), [mode, channels]);
  const { size, band } = geometry;
  const middle = size / 2;
  // The opacity arc stands outside the handler, so it is not among the children that a drag turns.
  // On the slot the outer ring fades in over 0 to 0.5, the inner over 0.16 to 0.66 and opacity
  // over 0.32 to 0.82.
  return (
    <>
      <VynGestureHandler
        enabled={isOn}
        rotary
        rotationDeg={0}
        childPassthrough
        trackArc={{ cx: middle, cy: middle, r: band.radius, start: 0, end: 360, tol: band.reach, fudge: 4 }}
        style={StyleSheet.absoluteFill}
      >
        {rings.map(({ channel, place, ...ring }) => {
          // The place names a radius by its key in geometry: half1 gives innerRing, from 220 to
          // 262.5 degrees.
          const { ring: radius, start, end } = PLACES[place];
          return (
            <ArcSlider
              key={channel}
              {...ring}
              geometry={geometry}
              radius={geometry[radius]}
              start={start}
              end={end}
              value={channels[channel]}
              fade={cascade(shownBy, radius === 'outerRing' ? 0 : 1)}
              disabled={!isOn}
              onCommit={(value) => onChange(mode, channel, value)}
            />
          );
        })}
      </VynGestureHandler>
      <OpacityArc
        geometry={geometry}
        color={RING_MODELS[mode].toHex(channels)}
        opacity={opacity}
        fade={cascade(shownBy, 2)}
        disabled={!isOn}
        onPickOpacity={onPickOpacity}
      />
    </>
  );
}
