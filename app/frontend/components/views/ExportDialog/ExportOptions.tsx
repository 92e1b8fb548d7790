/*
 * Lays out the scrolling form of export settings: format, quality, region, scale and the parts to
 * include. It keeps no choices of its own: controls show values from the props and hand back a
 * changed field through onChoose. What the canvas has decides which regions and switches can be
 * used, while the format decides whether quality, scale and transparency apply. The option lists
 * for format and scale are built once, when the module loads, from the tables in exportChoices.
 */
import { __iconData as wholeIcon } from 'lucide-react-native/icons/expand';
import { __iconData as webpIcon } from 'lucide-react-native/icons/file-image';
import { __iconData as artboardIcon } from 'lucide-react-native/icons/frame';
import { __iconData as viewportIcon } from 'lucide-react-native/icons/fullscreen';
import { __iconData as pngIcon } from 'lucide-react-native/icons/image';
import { __iconData as jpgIcon } from 'lucide-react-native/icons/images';
import { __iconData as selectionIcon } from 'lucide-react-native/icons/square-dashed-mouse-pointer';
import { __iconData as svgIcon } from 'lucide-react-native/icons/vector-square';
import { ScrollView, View } from 'react-native';
import { CircularPicker } from '#/components/ui/CircularPicker';
import type { IconData } from '#/components/ui/Icon';
import { SettingsSection } from '#/components/ui/SettingsSection';
import { Slider } from '#/components/ui/Slider';
import { Switch } from '#/components/ui/Switch';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { __LayoutView, StyleSheet, useStyled } from '#/styling';
import {
  type CanvasParts,
  type ExportChoices,
  FORMATS,
  type FormatId,
  isLossy,
  isRaster,
  SCALES,
} from './exportChoices';

interface ExportOptionsProps {
  /** As they are in force. */
  choices: ExportChoices;
  /**
   * A part that is missing here disables its region and its switch, and the label or a hint tells
   * the user why.
   */
  has: CanvasParts;
  /**
   * Gets only the field that changed, so the receiver has to merge it into the other choices.
   */
  onChoose(change: Partial<ExportChoices>): void;
  /** Below the last option, so that it can be scrolled out from under the preview. */
  endSpace: number;
}

export function ExportOptions({ choices, has, onChoose, endSpace }: ExportOptionsProps) {
  const styled = useStyled();
  // Transparency locks the Background switch. In choices that went through effectiveChoices it is
  // true for PNG only, so Background is not locked while the switch that would unlock it is
  // hidden.
  const { format, region, scale, quality, transparent } = choices;
  // Rebuilt on each render because labels and disabled states follow the canvas. A region that
  // can't be used stays in the list with the reason in its label, so the picker keeps its four
  // positions. With "as const" the values stay literal region ids instead of widening to string.
  const regions = [
    { value: 'entire', label: 'Entire', icon: wholeIcon },
    { value: 'screenshot', label: 'Viewport', icon: viewportIcon },
    {
      value: 'artboard',
      label: has.artboard ? 'Artboard' : 'Artboard · off',
      icon: artboardIcon,
      disabled: !has.artboard,
    },
    {
      value: 'selection',
      label: has.selection ? 'Selection' : 'Selection · none',
      icon: selectionIcon,
      disabled: !has.selection,
    },
  ] as const;
  // The slider needs its length in pixels, so it is drawn only once the layout has a width above
  // zero: a width of 300 gives 300 - 16 = 284. For PNG and SVG it stays in place, faded and
  // disabled, with a hint beneath, so the section doesn't vanish when the format changes. Scale
  // does vanish for SVG, but the chosen value is left alone and shows again with the next raster
  // format.
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.scroll}
      contentContainerStyle={styled(styles.body)}
    >
      <SettingsSection title="Format">
        <CircularPicker options={FORMAT_OPTIONS} value={format} onChange={(next) => onChoose({ format: next })} />
      </SettingsSection>
      <SettingsSection title={isLossy(format) ? `Quality · ${quality}%` : 'Quality'}>
        <__LayoutView
          style={!isLossy(format) && styles.faded}
          __childFn={({ layout }) =>
            layout.width > 0 && (
              <Slider
                size="sm"
                length={layout.width - SLIDER_ENDS}
                min={10}
                max={100}
                step={1}
                value={[quality]}
                showDragBubble
                disabled={!isLossy(format)}
                accessibilityLabel="Quality"
                onValueCommit={([next]) => onChoose({ quality: Math.round(next) })}
              />
            )
          }
        />
        {!isLossy(format) && <Text style={styled(settingsStyles.rowDesc)}>{LOSSLESS_HINTS[format]}</Text>}
      </SettingsSection>
      <SettingsSection title="Region">
        <CircularPicker options={regions} value={region} onChange={(next) => onChoose({ region: next })} />
      </SettingsSection>
      {isRaster(format) && (
        <SettingsSection title="Scale">
          <CircularPicker options={SCALE_OPTIONS} value={scale} onChange={(next) => onChoose({ scale: next })} />
        </SettingsSection>
      )}
      <SettingsSection title="Include">
        <IncludeRow
          label="Background"
          value={choices.includeBg}
          disabled={transparent}
          onChange={(includeBg) => onChoose({ includeBg })}
        />
        <IncludeRow
          label="Grid"
          hint={has.grid ? undefined : 'No grid is active in the canvas'}
          value={choices.includeGrid}
          disabled={!has.grid}
          onChange={(includeGrid) => onChoose({ includeGrid })}
        />
        <IncludeRow
          label="Artboard"
          hint={has.artboard ? undefined : 'Artboard is off in the canvas'}
          value={choices.includeArtboard}
          disabled={!has.artboard}
          onChange={(includeArtboard) => onChoose({ includeArtboard })}
        />
        {format === 'png' && (
          <IncludeRow
            label="Transparent background"
            value={transparent}
            onChange={(next) => onChoose({ transparent: next })}
          />
        )}
      </SettingsSection>
      <View style={{ height: endSpace }} />
    </ScrollView>
  );
}

interface IncludeRowProps {
  label: string;
  /**
   * Undefined when there is nothing to explain; the row then has no second line.
   */
  hint?: string;
  value: boolean;
  disabled?: boolean;
  onChange(value: boolean): void;
}

/**
 * The label serves twice, as visible text and as the switch's accessibility label. A disabled row
 * still shows the value it was given, so the caller decides whether it reads as on or off.
 */
function IncludeRow({ label, hint, value, disabled, onChange }: IncludeRowProps) {
  const styled = useStyled();
  return (
    <View style={styled(settingsStyles.row)}>
      <View style={styles.scroll}>
        <Text style={styled([styles.label, disabled && styles.labelOff])}>{label}</Text>
        {hint && <Text style={styled(settingsStyles.rowDesc)}>{hint}</Text>}
      </View>
      <Switch size="sm" value={value} disabled={disabled} accessibilityLabel={label} onValueChange={onChange} />
    </View>
  );
}

/** Room for the thumb at both ends of a small slider. */
const SLIDER_ENDS = 16;

/**
 * Typed as a full record, so a new format without an icon fails to compile. It has to stand above
 * FORMAT_OPTIONS, which reads it while the module loads.
 */
const FORMAT_ICONS: Record<FormatId, IconData> = { png: pngIcon, jpg: jpgIcon, webp: webpIcon, svg: svgIcon };

/**
 * The picker follows the key order of FORMATS. The cast is needed because Object.keys is typed as
 * string[].
 */
const FORMAT_OPTIONS = (Object.keys(FORMATS) as FormatId[]).map((value) => ({
  value,
  label: FORMATS[value].label,
  icon: FORMAT_ICONS[value],
}));

/** A sheet that grows with the scale. */
const SCALE_OPTIONS = SCALES.map((value, at) => {
  // Depends on the position in SCALES and not on the scale itself: the four sides are 6, 10, 14
  // and 18. A sixth entry would reach 26 and no longer fit the 24 unit box.
  const side = 6 + 4 * at;
  // Centres the square: a side of 10 starts at 7 and ends at 17, leaving 7 on both sides.
  const start = (24 - side) / 2;
  const icon: IconData = { node: [['rect', { x: start, y: start, width: side, height: side, rx: 1 }]] };
  // Widened to number, the type of ExportChoices.scale, since the literals of SCALES would be
  // narrower than the value passed to the picker.
  return { value: value as number, label: `${value}×`, icon };
});

/**
 * The entries for jpg and webp exist so that any FormatId can be the index; they are not rendered,
 * as the hint is drawn for lossless formats only.
 */
const LOSSLESS_HINTS = {
  png: 'PNG is lossless — every pixel is stored exactly, so there is no quality trade-off. Pick JPG or WebP for smaller files.',
  svg: 'SVG is vector — quality only applies to JPG and WebP.',
  jpg: '',
  webp: '',
};

/**
 * The scroll style also serves the text column of IncludeRow, where flex: 1 takes the free width
 * and pushes the switch to the end of the row.
 */
const styles = StyleSheet.create({
  scroll: { flex: 1 },
  faded: { opacity: 0.5 },
  // Entries written as functions need the theme, so they must go through styled(); the plain
  // objects above can be used directly.
  body: ({ theme }) => ({
    paddingVertical: theme.spacing.lg,
    paddingHorizontal: theme.spacing['4'],
    gap: theme.spacing['4'],
  }),
  label: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, color: colors.text }),
  labelOff: ({ colors }) => ({ color: colors['text-muted'] }),
});
