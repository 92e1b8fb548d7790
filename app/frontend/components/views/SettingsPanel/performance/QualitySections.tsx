/*
 * Shows two rows of tiles that choose a resolution scale, one for rendering as a whole and one for
 * the live stroke. Both pass a list of steps to the same tile row, together with the `value` and
 * `onChange` from `useSetting`. A press therefore writes to the settings store, and the value that
 * comes back from there marks the active tile.
 */
import { View } from 'react-native';
import { TileRail } from '#/components/ui/TileRail';
import { StyleSheet } from '#/styling';
import { RENDER_QUALITY_STEPS } from '../constants';
import { SectionHeader } from '../controls/rows';
import { SwitchRow } from '../controls/SwitchRow';
import { Tile } from '../controls/Tile';
import { useSetting, useSettings } from '../settingsStore';

interface Step {
  id: string;
  label: string;
  sublabel: string;
  scale: number;
}

/**
 * Cost follows the pixel count, which is the scale squared: 0.75² ≈ 0.56, 0.5² = 0.25, 0.25² =
 * 0.0625, or 1/16.
 */
const WET_QUALITY_STEPS: readonly Step[] = [
  { id: 'full', label: 'Full', sublabel: 'sharpest', scale: 1 },
  { id: 'w75', label: '75%', sublabel: '~half cost', scale: 0.75 },
  { id: 'w50', label: '50%', sublabel: '~¼ cost', scale: 0.5 },
  { id: 'w25', label: '25%', sublabel: '~¹⁄₁₆ cost', scale: 0.25 },
];

interface ScaleTilesProps {
  steps: readonly Step[];
  value: number;
  onChange(scale: number): void;
}

/**
 * Leaves room for rounding: 0.7504 still counts as 0.75, 0.752 does not.
 */
const isSame = (a: number, b: number) => Math.abs(a - b) < 0.001;

/**
 * A value that fits no step, such as 0.6, gives `chosen` -1 and leaves the tiles inactive.
 */
const ScaleTiles = ({ steps, value, onChange }: ScaleTilesProps) => (
  <TileRail chosen={steps.findIndex(({ scale }) => isSame(scale, value))}>
    {steps.map(({ id, label, sublabel, scale }) => (
      <Tile
        key={id}
        label={label}
        bigText={label}
        smallText={sublabel}
        active={isSame(scale, value)}
        onPress={() => onChange(scale)}
      />
    ))}
  </TileRail>
);

export const RenderQualitySection = () => (
  <View style={styles.section}>
    <SectionHeader title="Render Quality" description="Higher values look sharper but cost more per frame" />
    <ScaleTiles steps={RENDER_QUALITY_STEPS} {...useSetting('renderScale')} />
  </View>
);

/** Of the stroke that is being drawn. */
export function WetScaleSection() {
  // Changes only the wording: the tiles stay, and their scale is then described as a ceiling.
  const isAdaptive = useSettings((settings) => settings.autoQualityWet);
  return (
    <View style={styles.section}>
      <SectionHeader
        title="Wet Stroke Quality"
        description={
          isAdaptive
            ? 'Ceiling for the live stroke while drawing. Adaptive quality lowers it per brush when the stroke misses the drawing frame rate — finished strokes are always full quality'
            : 'Resolution of the live stroke while drawing — finished strokes are always full quality'
        }
      />
      <SwitchRow
        of="autoQualityWet"
        label="Adaptive wet quality"
        description="Let the engine lower the live stroke's resolution when a brush can't hold the drawing frame rate. Learned per brush, applied from the next stroke."
      />
      <ScaleTiles steps={WET_QUALITY_STEPS} {...useSetting('wetScale')} />
    </View>
  );
}

const styles = StyleSheet.create({ section: { gap: 10 } });
