/*
 * Lays out the settings that trade smoothness against load while something is being dragged:
 * preview frame rates, adaptive quality, stroke prediction and the handling of the viewport. The
 * rows write straight to the settings store, and nothing here measures or throttles anything.
 * Snapshot mode is the one setting that the section also reads for itself, to decide whether the
 * controls for live viewport rendering are available.
 */
import { View } from 'react-native';
import { StyleSheet } from '#/styling';
import { Available, SectionHeader, SliderRow } from '../controls/rows';
import { SwitchRow } from '../controls/SwitchRow';
import { useSetting, useSettings } from '../settingsStore';

/**
 * Matches what useSetting returns plus a label, so a setting that holds a frame rate can be spread
 * into a row directly.
 */
interface FpsRowProps {
  label: string;
  value: number;
  onChange(fps: number): void;
}

/**
 * Gives the frame rates one range, 5 to 120 in steps of 1. Only the text is rounded; the value
 * goes to onChange as the slider reports it.
 */
const FpsRow = (row: FpsRowProps) => (
  <SliderRow {...row} min={5} max={120} step={1} renderValue={(fps) => `${Math.round(fps)} fps`} />
);

/** What is shown while something moves under the finger. */
export function PerformanceSection() {
  // The live budget and the viewport frame rate matter only when the viewport is drawn anew during
  // a gesture, so they are available only with snapshot mode off.
  const isSnapshot = useSettings((settings) => settings.snapshotMode);
  // Some descriptions point to their neighbors, as in "frame rate above" and "the rate below", so
  // moving a group means changing its text. The useSetting calls inside Available belong to this
  // component and run on every render, whatever `when` says. Replacing Available with a plain
  // condition would make those hooks conditional, which React does not allow; the rows would first
  // need a component of their own. The live budget counts in millions and has five positions: 2,
  // 4, 6, 8 and 10.
  return (
    <View style={styles.section}>
      <SectionHeader
        title="Live preview frame rate"
        description="How often each continuous operation regenerates while you drag. Lower saves GPU; higher is smoother. The final result on release is always exact."
      />
      <FpsRow label="Drawing" {...useSetting('targetFps')} />
      <FpsRow label="Selection resize" {...useSetting('resizeFps')} />
      <FpsRow label="Nudge" {...useSetting('nudgeFps')} />
      <FpsRow label="Slice" {...useSetting('sliceFps')} />

      <SectionHeader
        title="Adaptive quality"
        description="Measures every frame of a continuous operation against its frame rate above and lowers only that operation's preview resolution when it can't keep up, stepping back up when it can. Everything returns to your set quality on release. Off = your fixed setting (the viewport still falls back to snapshot if even full quality can't hold)."
      />
      <SwitchRow
        of="autoQualityViewport"
        label="Viewport gestures"
        description="Content resolution during pinch, pan and rotate — from full down to HD before snapshot."
      />
      <SwitchRow
        of="autoQualityPreview"
        label="Nudge & slice previews"
        description="Resolution of the item being nudged or sliced while you drag — the rest of the canvas is untouched."
      />
      <SwitchRow
        of="autoQualitySelection"
        label="Selection transform"
        description="Resolution of the selected items' preview while you resize or rotate them."
      />

      <SectionHeader
        title="Pen input"
        description="Prediction draws the stroke tip slightly ahead of the pen to hide display latency. It can wobble the tip on quick direction changes — try it and keep whichever feels better."
      />
      <SwitchRow
        of="strokePrediction"
        label="Stroke prediction"
        description="Extend the live stroke tip ahead of the pen. Predicted ink is temporary — every real pen sample replaces it."
      />

      <SectionHeader
        title="Viewport (pan / pinch / rotate)"
        description="With Snapshot mode ON the canvas is stretched as a cached image while you move it — smoothest for big drawings, no throttle needed. Turn it OFF to re-render live at the rate below."
      />
      <SwitchRow
        of="snapshotMode"
        label="Snapshot mode"
        description="Stretch a cached raster while transforming the viewport instead of re-rendering every frame. Crisp on release."
      />
      <Available when={!isSnapshot}>
        <SliderRow
          label="Live gesture budget"
          {...useSetting('liveInstanceCeilingM')}
          min={2}
          max={10}
          step={2}
          renderValue={(millions) => `${Math.round(millions)}M`}
        />
        <FpsRow label="Viewport transform" {...useSetting('viewportFps')} />
      </Available>
    </View>
  );
}

const styles = StyleSheet.create({ section: { gap: 12 } });
