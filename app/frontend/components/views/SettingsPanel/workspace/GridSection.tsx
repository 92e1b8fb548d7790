/*
 * Edits how the grid over the canvas looks and whether it shows at all. Each control reads one
 * setting and writes it back through settingsStore; nothing here calls the engine. The first
 * switch governs the rest: with the grid off, the other controls are disabled but their settings
 * stay, so switching it on again brings back the same grid.
 */
import { View } from 'react-native';
import { TileRail } from '#/components/ui/TileRail';
import { GRID_OPTIONS } from '../constants';
import { GridThumbnail } from '../controls/GridThumbnail';
import { Available, SectionHeader, Segmented, SliderRow } from '../controls/rows';
import { SwitchRow } from '../controls/SwitchRow';
import { settingsStore, useSettings } from '../settingsStore';
import { sectionStyles } from './sectionStyles';

/**
 * The values are stored as they stand in gridLineColorMode, and "as const" keeps them as literal
 * types. The push to the engine looks up line colors by 'dark' and 'light', so a new value needs
 * an entry there as well.
 */
const GRID_LINE_COLOR_MODES = [
  { value: 'auto', label: 'Auto' },
  { value: 'dark', label: 'Dark' },
  { value: 'light', label: 'Light' },
] as const;

/**
 * Takes a fraction from 0 to 1 and rounds to whole percents: 0.256 reads as 26%.
 */
export const percent = (fraction: number) => `${Math.round(fraction * 100)}%`;

/** Lines over the canvas. */
export function GridSection() {
  const isOn = useSettings((settings) => settings.gridEnabled);
  // Kept while the grid is off: the rail still points to this type, but its tile is not marked as
  // active. A type missing from GRID_OPTIONS gives the rail -1.
  const type = useSettings((settings) => settings.gridType);
  // In centimetres. The slider begins at 0.1 because a spacing of 0 is never pushed to the engine.
  const spacing = useSettings((settings) => settings.gridSpacing);
  // A whole number. The slider may hand over a fraction, so it is rounded both for the label and
  // before it is stored: 3.6 shows and saves as 4.
  const subdivisions = useSettings((settings) => settings.gridSubdivisions);
  const weight = useSettings((settings) => settings.gridLineWeight);
  // Stored as a fraction; only the label is in percent.
  const opacity = useSettings((settings) => settings.gridOpacity);
  const lineColor = useSettings((settings) => settings.gridLineColorMode);
  return (
    <View style={sectionStyles.section}>
      <SectionHeader title="Grid" description="Overlay a reference grid on top of the canvas" />
      <SwitchRow of="gridEnabled" label="Enable grid" />
      <SwitchRow
        of="gridConfineToArtboard"
        label="Confine to artboard"
        description="Clip the grid to the artboard bounds (no infinite extension)"
        disabled={!isOn}
      />
      <TileRail chosen={GRID_OPTIONS.findIndex((option) => option.type === type)} disabled={!isOn}>
        {GRID_OPTIONS.map((option) => (
          <GridThumbnail
            key={option.type}
            {...option}
            active={isOn && type === option.type}
            disabled={!isOn}
            onPress={() => settingsStore.setGridType(option.type)}
          />
        ))}
      </TileRail>
      <Available when={isOn}>
        <SliderRow
          label="Spacing"
          value={spacing}
          min={0.1}
          max={10}
          step={0.1}
          renderValue={(cm) => `${cm.toFixed(1)} cm`}
          onChange={settingsStore.setGridSpacing}
        />
        <SliderRow
          label="Subdivisions"
          value={subdivisions}
          min={1}
          max={10}
          step={1}
          renderValue={(count) => String(Math.round(count))}
          onChange={(count) => settingsStore.setGridSubdivisions(Math.round(count))}
        />
        <SliderRow
          label="Line weight"
          value={weight}
          min={0.25}
          max={4}
          step={0.05}
          onChange={settingsStore.setGridLineWeight}
        />
        <SliderRow
          label="Opacity"
          value={opacity}
          min={0}
          max={1}
          step={0.01}
          renderValue={percent}
          onChange={settingsStore.setGridOpacity}
        />
        <SectionHeader
          title="Line color"
          description="Auto adapts to the background; override to force dark or light"
        />
        <Segmented options={GRID_LINE_COLOR_MODES} value={lineColor} onChange={settingsStore.setGridLineColorMode} />
      </Available>
    </View>
  );
}
