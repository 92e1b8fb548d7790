/*
 * Lays out the settings of a brush in sections, from its name and current stroke to spacing,
 * shape, grain and variance. It keeps no values itself: rows read from `config`, and a change goes
 * to `updateEdit` as an object with just the changed fields, after which the new `config` has to
 * come back through the props. The "Current" section is different, as it shows what the engine
 * holds and cannot be edited here. Rows of the same kind are built from tables or small helpers,
 * so a further range mostly means a further table entry.
 */
import { ScrollView, View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';
import { type BrushConfig, defaultColorOf, type UpdateEdit } from './brushConfig';
import { Hint, RangeRow, Row, Section, SliderRow, SwitchRow } from './rows';
import { TextureGallery } from './textures';
import { VarianceTabs } from './VarianceTabs';

/** What the engine draws with now. */
export interface CurrentStroke {
  /**
   * In pixels, shown with one decimal: 31 becomes "31.0 px".
   */
  width: number;
  /**
   * A fraction: 0.5 is shown as "50%".
   */
  opacity: number;
  /**
   * Also a fraction, shown under the label "Flexibility": 0.25 becomes "25%".
   */
  smoothness: number;
  /** "#rrggbb" */
  color: string;
}

interface InspectorBodyProps {
  /**
   * The brush with the user's changes already applied; the rows show nothing else, so a change
   * that does not reach it is not seen.
   */
  config: BrushConfig;
  current: CurrentStroke;
  /** The folder of the shipped brushes. */
  basePath: string;
  /**
   * Takes a partial config. Fields that are left out are meant to stay as they are.
   */
  updateEdit: UpdateEdit;
}

/**
 * `low` and `high` name the two config fields that a range row edits; the rest of an entry goes to
 * the row as it is. `as const` keeps the names as literals, without which `config[low]` would not
 * type-check.
 */
const SPACING = [
  { label: 'Spacing', low: 'minShapeSpacing', high: 'maxShapeSpacing', min: 0, max: 4, step: 0.01 },
  { label: 'Scatter', low: 'minShapeScatter', high: 'maxShapeScatter', min: 0, max: 2, step: 0.01 },
  { label: 'Rotation', low: 'minRotation', high: 'maxRotation', min: -180, max: 180, step: 1, unit: '°' },
] as const;
/**
 * Same form as `SPACING`, so `ranges` can draw both.
 */
const SHAPE = [
  { label: 'Speed', low: 'forcedMinSpeed', high: 'forcedMaxSpeed', min: 0, max: 10, step: 0.1 },
  { label: 'Pressure', low: 'forcedMinPressure', high: 'forcedMaxPressure', min: 0, max: 1, step: 0.01 },
  { label: 'Tilt', low: 'forcedMinTilt', high: 'forcedMaxTilt', min: 0, max: 90, step: 1, unit: '°' },
] as const;

export function InspectorBody({ config, current, basePath, updateEdit }: InspectorBodyProps) {
  const styled = useStyled();
  const defaultColor = defaultColorOf(config);
  // Writes both ends in one edit, even if just one was moved, so the pair cannot be half updated.
  // The field name serves as the key because it is unique within a table.
  const ranges = (list: typeof SPACING | typeof SHAPE) =>
    list.map(({ low, high, ...scale }) => (
      <RangeRow
        key={low}
        {...scale}
        lo={config[low]}
        hi={config[high]}
        onChange={(lo, hi) => updateEdit({ [low]: lo, [high]: hi })}
      />
    ));
  // Nothing but a literal `true` counts as on, so a brush without the field shows the switch off.
  // The field is written once the user flips it.
  const switchFor = (label: string, field: 'rotateAlongPath' | 'lockGrainPosition' | 'filterShape') => (
    <SwitchRow label={label} value={config[field] === true} onChange={(on) => updateEdit({ [field]: on })} />
  );
  // The two galleries differ: shape textures are a list, and adding one builds a new array with
  // the path at the end. Grain takes a single texture, so `onAdd` is withheld as soon as there is
  // one. The default makes a brush without shape textures an empty list.
  const { shapeTextures = [], grainTexture } = config;
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styled(styles.content)}
    >
      <Section title="Identity">
        <View style={styled(styles.badges)}>
          {badgesOf(config).map((badge) => (
            <Text key={badge} style={styled(styles.badge)}>
              {badge}
            </Text>
          ))}
        </View>
        <Row label="Name" value={config.name || '—'} />
        <Row label="Pack" value={config.packName || '—'} />
      </Section>

      <Section title="Current">
        <Hint text="Width, opacity, flexibility and color are edited from the brush dock." />
        <Row label="Width" value={`${current.width.toFixed(1)} px`} />
        <Row label="Opacity" value={`${Math.round(current.opacity * 100)}%`} />
        <Row label="Flexibility" value={`${(current.smoothness * 100).toFixed(0)}%`} />
        <Row label="Color" value={current.color.toUpperCase()} color={current.color} />
        {defaultColor && <Row label="Default color" value={defaultColor} color={defaultColor} />}
      </Section>

      <Section title="Spacing & scatter">
        {ranges(SPACING)}
        {switchFor('Rotate along path', 'rotateAlongPath')}
      </Section>

      <Section title="Shape">
        <Hint text="Shape controls drive how each stamp is laid down along the stroke. Without a shape texture the stroke renders as pure color stamps." />
        {ranges(SHAPE)}
        <TextureGallery
          label="Shape textures"
          paths={shapeTextures}
          basePath={basePath}
          onAdd={(path) => updateEdit({ shapeTextures: [...shapeTextures, path] })}
        />
      </Section>

      <Section title="Grain">
        <SliderRow
          label="Scale"
          value={config.grainScale ?? 1}
          min={0}
          max={4}
          step={0.01}
          onChange={(grainScale) => updateEdit({ grainScale })}
        />
        <SliderRow
          label="Rotation"
          value={config.grainRotation ?? 0}
          min={-180}
          max={180}
          step={1}
          unit="°"
          onChange={(grainRotation) => updateEdit({ grainRotation })}
        />
        {switchFor('Lock position', 'lockGrainPosition')}
        {switchFor('Filter shape', 'filterShape')}
        <TextureGallery
          label="Grain texture"
          paths={grainTexture ? [grainTexture] : []}
          basePath={basePath}
          onAdd={grainTexture ? undefined : (path) => updateEdit({ grainTexture: path })}
        />
      </Section>

      <Section title="Variance">
        <Hint text="Tap a bar to select it, then drag the slider above to set its value live. Identity = 1.0 (no effect)." />
        <VarianceTabs config={config} updateEdit={updateEdit} />
      </Section>
    </ScrollView>
  );
}

/**
 * Conditions that fail leave `false`, `undefined` or `null` in the list, and the filter drops
 * these together with empty names. `brushType` is compared with `undefined` and `null` instead of
 * being tested for truth, so type 0 still gives "TYPE 0".
 */
const badgesOf = ({ renderTypeName, brushType, isEraser, isSlice }: BrushConfig) =>
  [
    renderTypeName,
    brushType !== undefined && brushType !== null && `TYPE ${brushType}`,
    isEraser === true && 'ERASER',
    isSlice === true && 'SLICE',
  ].filter((badge) => typeof badge === 'string' && badge !== '') as string[];

const styles = StyleSheet.create({
  // The larger padding at the bottom lets the last section scroll clear of the panel's edge.
  content: ({ theme }) => ({ gap: theme.spacing.lg, padding: theme.spacing.lg, paddingBottom: 64 }),
  // Wraps, so that a brush with many badges uses a second line instead of running out of the
  // panel.
  badges: ({ theme }) => ({ flexDirection: 'row', flexWrap: 'wrap', gap: theme.spacing.sm }),
  // `overflow` clips the background to the rounded corners.
  badge: ({ theme, colors }) => ({
    overflow: 'hidden',
    paddingVertical: theme.spacing.xxs,
    paddingHorizontal: theme.spacing.sm,
    borderRadius: theme.borderRadius.sm,
    fontSize: theme.fontSize.meta,
    fontWeight: theme.fontWeight.semibold,
    color: colors['active-foreground'],
    backgroundColor: colors['active-bg'],
  }),
});
