import { View } from 'react-native';
import { SettingsToggle } from '#/components/ui/Switch';
import { StyleSheet } from '#/styling';
import { Available, SectionHeader, SliderRow } from '../controls/rows';
import { settingsStore, useSettings } from '../settingsStore';

interface FpsRowProps {
  label: string;
  value: number;
  onChange(fps: number): void;
}

const FpsRow = (row: FpsRowProps) => (
  <SliderRow {...row} min={5} max={120} step={1} renderValue={(fps) => `${Math.round(fps)} fps`} />
);

/** What is shown while something moves under the finger. */
export function PerformanceSection() {
  const isSnapshot = useSettings((settings) => settings.snapshotMode);
  return (
    <View style={styles.section}>
      <SectionHeader
        title="Live preview frame rate"
        description="How often each continuous operation regenerates while you drag. Lower saves GPU; higher is smoother. The final result on release is always exact."
      />
      <FpsRow
        label="Drawing"
        value={useSettings((settings) => settings.targetFps)}
        onChange={settingsStore.setTargetFps}
      />
      <FpsRow
        label="Selection resize"
        value={useSettings((settings) => settings.resizeFps)}
        onChange={settingsStore.setResizeFps}
      />
      <FpsRow label="Nudge" value={useSettings((settings) => settings.nudgeFps)} onChange={settingsStore.setNudgeFps} />
      <FpsRow label="Slice" value={useSettings((settings) => settings.sliceFps)} onChange={settingsStore.setSliceFps} />

      <SectionHeader
        title="Adaptive quality"
        description="Measures every frame of a continuous operation against its frame rate above and lowers only that operation's preview resolution when it can't keep up, stepping back up when it can. Everything returns to your set quality on release. Off = your fixed setting (the viewport still falls back to snapshot if even full quality can't hold)."
      />
      <SettingsToggle
        label="Viewport gestures"
        description="Content resolution during pinch, pan and rotate — from full down to HD before snapshot."
        checked={useSettings((settings) => settings.autoQualityViewport)}
        onCheckedChange={settingsStore.setAutoQualityViewport}
      />
      <SettingsToggle
        label="Nudge & slice previews"
        description="Resolution of the item being nudged or sliced while you drag — the rest of the canvas is untouched."
        checked={useSettings((settings) => settings.autoQualityPreview)}
        onCheckedChange={settingsStore.setAutoQualityPreview}
      />
      <SettingsToggle
        label="Selection transform"
        description="Resolution of the selected items' preview while you resize or rotate them."
        checked={useSettings((settings) => settings.autoQualitySelection)}
        onCheckedChange={settingsStore.setAutoQualitySelection}
      />

      <SectionHeader
        title="Pen input"
        description="Prediction draws the stroke tip slightly ahead of the pen to hide display latency. It can wobble the tip on quick direction changes — try it and keep whichever feels better."
      />
      <SettingsToggle
        label="Stroke prediction"
        description="Extend the live stroke tip ahead of the pen. Predicted ink is temporary — every real pen sample replaces it."
        checked={useSettings((settings) => settings.strokePrediction)}
        onCheckedChange={settingsStore.setStrokePrediction}
      />

      <SectionHeader
        title="Viewport (pan / pinch / rotate)"
        description="With Snapshot mode ON the canvas is stretched as a cached image while you move it — smoothest for big drawings, no throttle needed. Turn it OFF to re-render live at the rate below."
      />
      <SettingsToggle
        label="Snapshot mode"
        description="Stretch a cached raster while transforming the viewport instead of re-rendering every frame. Crisp on release."
        checked={isSnapshot}
        onCheckedChange={settingsStore.setSnapshotMode}
      />
      <Available when={!isSnapshot}>
        <SliderRow
          label="Live gesture budget"
          value={useSettings((settings) => settings.liveInstanceCeilingM)}
          min={2}
          max={10}
          step={2}
          renderValue={(millions) => `${Math.round(millions)}M`}
          onChange={settingsStore.setLiveInstanceCeilingM}
        />
        <FpsRow
          label="Viewport transform"
          value={useSettings((settings) => settings.viewportFps)}
          onChange={settingsStore.setViewportFps}
        />
      </Available>
    </View>
  );
}

const styles = StyleSheet.create({ section: { gap: 12 } });
