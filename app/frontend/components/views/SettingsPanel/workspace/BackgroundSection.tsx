/*
 * Shows the background choices as one rail of tiles: the custom color first, then a tile for each
 * entry of BG_PRESETS. A preset tile writes its id to the settings store at once, while the custom
 * tile only opens the color dialog, whose pick is stored as RGB. The tiles read the same store
 * back through useSettings, so what is marked follows the settings and not the press.
 */
import { View } from 'react-native';
import { TileRail } from '#/components/ui/TileRail';
import { type BackgroundPreset, BG_PRESETS } from '#/lib/canvas/backgrounds';
import { hexToRgb, rgbToHex } from '#/lib/colors/engineColor';
import { useVynBoolState } from '#/native-package';
import CopicColorDialog from '../controls/CopicColorDialog';
import { SectionHeader } from '../controls/rows';
import { Tile } from '../controls/Tile';
import { settingsStore, useSettings } from '../settingsStore';
import { sectionStyles } from './sectionStyles';

/** What the canvas lies on. */
export function BackgroundSection() {
  const chosen = useSettings((settings) => settings.backgroundId);
  // Stored as RGB numbers, but the tile and the dialog take hex; onPick converts the other way.
  const custom = rgbToHex(...useSettings((settings) => settings.backgroundCustomRgb));
  const textures = useSettings((settings) => settings.texturesBase);
  const [isWheelOpen, setWheelOpen] = useVynBoolState('views:BackgroundSection:wheelOpen', false);
  const isCustom = chosen === 'custom';
  // The rail counts the custom tile as 0, so the preset at index 2 is tile 3. An id that no preset
  // has gives 1 + -1 = 0, the custom tile's place.
  return (
    <View style={sectionStyles.section}>
      <SectionHeader
        title="Background"
        description="Solid colors, transparent grid, or engine-bundled paper textures"
      />
      <TileRail chosen={isCustom ? 0 : 1 + BG_PRESETS.findIndex(({ id }) => id === chosen)}>
        <Tile label="Custom" swatch={custom} active={isCustom} onPress={() => setWheelOpen(true)} />
        {BG_PRESETS.map((preset) => (
          <Tile
            key={preset.id}
            label={preset.label}
            swatch={preset.swatch}
            transparent={preset.kind === 'transparent'}
            imageUri={textureOf(preset, textures)}
            active={chosen === preset.id}
            onPress={() => settingsStore.setBackgroundId(preset.id)}
          />
        ))}
      </TileRail>
      <CopicColorDialog
        open={isWheelOpen}
        onClose={() => setWheelOpen(false)}
        onPick={({ color }) => settingsStore.setBackgroundCustomRgb(hexToRgb(color))}
        selectedColor={isCustom ? custom : undefined}
      />
    </View>
  );
}

/**
 * Undefined without an image file or while the folder is still empty, so that no path is made from
 * half of its parts.
 */
const textureOf = ({ imageFile }: BackgroundPreset, folder: string) =>
  imageFile && folder ? `file://${folder}/${imageFile}` : undefined;
