/*
 * Builds the controls for a piece's liquid: amount, colour or layers, and the pouring, draining
 * and meniscus parts that its props allow. The values shown come from one piece, while a change is
 * a function from a liquid to a partial liquid, wrapped by liquidPatch and applied to each target.
 * That lets targets with different liquids keep whatever the control does not touch. Warnings
 * stand beside a part that is switched on while the tilt, the level or the layers limit it.
 */
import { __iconData as warningIcon } from 'lucide-react-native/icons/triangle-exclamation-point';
import { View } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { ActionButton, EqualRow, OptionTabs } from '#/components/views/SideBar/panelParts';
import type { LabLiquid, LiquidLayer } from '#/lib/labs/apparatusTypes';
import { type LabItem, labItem } from '#/lib/labs/registry';
import { labsRuntime } from '#/lib/labs/runtime';
import { StyleSheet, useStyled } from '#/styling';
import { ColorRow } from './ColorRow';
import { rowStyles } from './rowStyles';
import { Section } from './Section';
import { SliderRow, type SliderRowProps } from './SliderRow';
import { SectionHead, ToggleRow } from './SpecControl';
import { liquidPatch, type PatchOf, useApply } from './useApply';

/**
 * Below this number Add is offered. With no layers Quick blend stands beside it, with one to three
 * Remove does, and with four Remove stands alone.
 */
const MOST_LAYERS = 4;

interface LiquidBodyProps {
  /** Whose liquid is shown; each target changes from its own. */
  item: LabItem;
  /**
   * The pieces written to; the first is also asked for its current number of layers.
   */
  targets: readonly number[];
}

/** What a vessel holds, and what runs out of it. */
export function LiquidBody({ item, targets }: LiquidBodyProps) {
  const renderer = labsRuntime();
  const { liquid, props, pose } = item;
  // The components below read the runtime with a non-null assertion and rely on this check.
  if (!renderer || !liquid) return null;
  const tools = renderer.liquidTools;
  // Mirroring reverses the sense of rotation, so a flipped piece at 30 counts as -30 when it is
  // compared with the angle limits.
  const tilt = pose.flipped ? -pose.rotation : pose.rotation;
  const hasLayers = liquid.layers.length > 0;
  // Taken from the renderer, so the angles in the warning text agree with its own limits.
  const { LIQUID_POURING_MIN_ROTATION_ANGLE: least, LIQUID_POURING_MAX_ROTATION_ANGLE: most } = tools;
  // The level is a share from 0 to 1. Rounding removes the error of the product: 0.07 * 100 gives
  // slightly more than 7 and would be printed in full.
  const lowest = Math.round(tools.LIQUID_DRAINING_MIN_LIQUID_LEVEL * 100);
  return (
    <>
      <Amount {...{ liquid, targets }} />
      {props.pourable && (
        <Part name="pouring" title="Pouring" {...{ liquid, targets }}>
          <Length name="pouring" min={10} max={400} {...{ liquid, targets }} />
          <LiquidSlider
            label="Flow strength"
            value={liquid.pouring.flowStrength}
            change={(flowStrength) => (own) => ({ pouring: { ...own.pouring, flowStrength } })}
            targets={targets}
          />
          <Check label="Fading" name="pouring" field="fade" {...{ liquid, targets }} />
          {!tools.isWithinPouringAngles(tilt) && (
            <Warning text={`Tilt the apparatus between ${least}° and ${most}° (either way) to pour.`} />
          )}
          {hasLayers && <Warning text="Pouring uses the base colour only — layers are not poured." />}
        </Part>
      )}
      {props.drainable && (
        <Part name="draining" title="Draining" {...{ liquid, targets }}>
          <Length name="draining" min={20} max={250} {...{ liquid, targets }} />
          <Check label="Fade" name="draining" field="fade" {...{ liquid, targets }} />
          <Check label="Thinning" name="draining" field="thinning" {...{ liquid, targets }} />
          {!tools.isWithinDrainingAngles(tilt) && (
            <Warning text={`The rotation must be less than ${tools.LIQUID_DRAINING_MAX_ROTATION_ANGLE}°.`} />
          )}
          {!tools.isLiquidLevelSufficientForDraining(liquid) && (
            <Warning text={`Set the liquid amount to at least ${lowest} %.`} />
          )}
        </Part>
      )}
      {props.meniscus && (
        <Part name="meniscus" title="Meniscus" {...{ liquid, targets }}>
          <MeniscusType {...{ liquid, targets }} />
          <SliderRow
            label="Radius"
            value={liquid.meniscus.radius}
            min={2}
            max={20}
            step={1}
            unit="mm"
            onPatch={(radius) => liquidPatch(({ meniscus }) => ({ meniscus: { ...meniscus, radius } }))}
            targets={targets}
          />
          {tilt !== 0 && <Warning text="The meniscus shows when the apparatus is upright (rotation 0°)." />}
        </Part>
      )}
    </>
  );
}

/**
 * What most parts of this body need: the liquid to show, and the pieces to change.
 */
interface Held {
  liquid: LabLiquid;
  targets: readonly number[];
}

/**
 * The base colour gives way to the layers once there is one. Layers are stored from the bottom up
 * and reversed for display, so the top one comes first, as in the vessel.
 */
function Amount({ liquid, targets }: Held) {
  const { set } = useApply(targets);
  // Asserted because LiquidBody renders this just when the runtime is there.
  const { liquidTools, liquidDefaults } = labsRuntime()!;
  // The rows are keyed by the number of layers and their index, so adding or removing one remounts
  // them all instead of letting a row carry its state over to another layer.
  const { layers } = liquid;
  // Returns a press handler. The next list is worked out from each target's own liquid, so two
  // vessels with different layers both gain or lose one of their own.
  const change = (next: (own: LabLiquid) => LiquidLayer[]) => () => set(liquidPatch((own) => ({ layers: next(own) })));
  return (
    <Section title="Liquid">
      <LiquidSlider
        label="Amount"
        value={liquid.amountRatio}
        step={0.001}
        change={(amountRatio) => () => ({ amountRatio })}
        targets={targets}
      />
      <LiquidSlider
        label="Viscosity"
        value={liquid.viscosity ?? 0}
        change={(viscosity) => () => ({ viscosity })}
        targets={targets}
      />
      {layers.length === 0 && (
        <ColorRow
          label="Colour"
          value={liquid.color}
          onPatch={(color) => liquidPatch(() => ({ color }))}
          opacity={{
            value: liquid.alpha,
            range: liquidDefaults.opacityRange,
            // Opacity is a separate patch from the colour, so moving it leaves each target's own
            // colour as it is.
            patch: (alpha) => liquidPatch(() => ({ alpha })),
          }}
          targets={targets}
        />
      )}
      {layers
        .map((layer, index) => (
          <LiquidLayerRows key={`${layers.length} ${index}`} {...{ index, layer, targets }} count={layers.length} />
        ))
        .reverse()}
      <EqualRow>
        {layers.length < MOST_LAYERS && (
          <ActionButton
            label="Add layer"
            testID="lab-liquid-add-layer"
            onPress={change((own) => liquidTools.addLayer(own.layers))}
          />
        )}
        {layers.length === 0 ? (
          <ActionButton
            label="Quick blend"
            testID="lab-liquid-quick-blend"
            onPress={change(({ color, alpha }) => liquidTools.createSimpleGradient(color, alpha))}
          />
        ) : (
          <ActionButton
            label="Remove layer"
            testID="lab-liquid-remove-layer"
            onPress={change((own) => liquidTools.removeBottomLayer(own.layers))}
          />
        )}
      </EqualRow>
    </Section>
  );
}

interface LiquidLayerRowsProps {
  /**
   * Position in the stored list, where 0 is the bottom layer.
   */
  index: number;
  /**
   * The number of layers when the row was rendered. place compares it with the present number:
   * index 2 of 3 becomes 2 - (3 - 2) = 1 after the bottom one went. A list that has grown shifts
   * nothing.
   */
  count: number;
  layer: LiquidLayer;
  targets: readonly number[];
}

/** The last layer of the list is the first one here. */
function LiquidLayerRows({ index, count, layer, targets }: LiquidLayerRowsProps) {
  // The title counts from the top: of three layers, index 2 is "Layer 1" and index 0 is "Layer 3".
  const styled = useStyled();
  const { liquidTools, liquidDefaults } = labsRuntime()!;
  /** What was typed may come when the bottom layer has just gone: the others lie one lower then. */
  const place = () => index - Math.max(0, count - (labItem(targets[0])?.liquid?.layers.length ?? 0));
  // Takes the field, then the value, then a liquid. place is called in the last step, so the index
  // is worked out when the patch is applied and not when the row is drawn.
  const number = (field: 'position' | 'alpha' | 'blending') => (value: number) => (own: LabLiquid) => ({
    layers: liquidTools.adjustNumeric(own.layers, place(), field, value),
  });
  return (
    <View style={styled(styles.layer)}>
      <Text style={styled(styles.layerTitle)}>{`Layer ${count - index}`}</Text>
      <LiquidSlider label="Position" value={layer.position} change={number('position')} targets={targets} />
      <ColorRow
        label="Colour"
        value={layer.color}
        onPatch={(color) =>
          liquidPatch((own) => ({ layers: liquidTools.adjustString(own.layers, place(), 'color', color) }))
        }
        opacity={{
          value: layer.alpha,
          range: liquidDefaults.opacityRange,
          // The slider wraps its change itself; ColorRow expects a finished patch, so the same
          // function is wrapped here.
          patch: (alpha) => liquidPatch(number('alpha')(alpha)),
        }}
        targets={targets}
      />
      <LiquidSlider label="Blending" value={layer.blending} change={number('blending')} targets={targets} />
    </View>
  );
}

interface LiquidSliderProps extends Pick<SliderRowProps, 'label' | 'value' | 'targets'> {
  /**
   * In shares of 1: the default 0.01 is one percent, and the 0.001 used for the amount is a tenth
   * of one.
   */
  step?: number;
  /**
   * Gets the value first and the target's own liquid second, so nested records such as pouring can
   * be spread from that target.
   */
  change(value: number): (own: LabLiquid) => Partial<LabLiquid>;
}

/** A share of the whole. */
function LiquidSlider({ change, step = 0.01, ...row }: LiquidSliderProps) {
  // Joins the two steps: the value is fixed here, and each target's liquid is filled in later.
  const onPatch = (value: number): PatchOf => liquidPatch(change(value));
  return <SliderRow {...row} min={0} max={1} step={step} unit="%" onPatch={onPatch} />;
}

/**
 * Each name is a key of the liquid whose record has an enabled flag; Part depends on that.
 */
type PartName = 'pouring' | 'draining' | 'meniscus';

/**
 * The children are created by the caller even when the part is off, but Part renders them just
 * when it is on.
 */
interface PartProps extends Held {
  name: PartName;
  title: string;
  children: React.ReactNode;
}

/** A section that can be switched off. */
function Part({ name, title, liquid, targets, children }: PartProps) {
  const { set } = useApply(targets);
  const { enabled } = liquid[name];
  // Every target gets the opposite of the state on display, not of its own. If the shown piece is
  // on and another is off, one press leaves both off. The spread keeps the part's other settings.
  const toggle = () => set(liquidPatch((own) => ({ [name]: { ...own[name], enabled: !enabled } })));
  return (
    <Section head={<SectionHead title={title} checked={enabled} onToggle={toggle} />}>{enabled && children}</Section>
  );
}

/**
 * The meniscus is left out because it has no flow length.
 */
interface LengthProps extends Held {
  name: 'pouring' | 'draining';
  min: number;
  max: number;
}

/**
 * The limits differ between pouring and draining and come from the caller. The patch spreads each
 * target's own record, so its enabled flag and fade survive.
 */
function Length({ name, min, max, liquid, targets }: LengthProps) {
  return (
    <SliderRow
      label="Flow length"
      value={liquid[name].flowLength}
      {...{ min, max, targets }}
      step={1}
      unit="mm"
      onPatch={(flowLength) => liquidPatch((own) => ({ [name]: { ...own[name], flowLength } }))}
    />
  );
}

interface CheckProps extends Held {
  label: string;
  name: 'pouring' | 'draining';
  /**
   * Thinning is passed for draining and not for pouring.
   */
  field: 'fade' | 'thinning';
}

function Check({ label, name, field, liquid, targets }: CheckProps) {
  const { set } = useApply(targets);
  // Widened to a plain object first, because the two records do not share all fields and could not
  // be indexed by either name. A missing field reads as unchecked.
  const record: object = liquid[name];
  const checked = Boolean((record as Record<string, unknown>)[field]);
  // As with a part's switch, all targets take the opposite of what is shown, so a mixed selection
  // ends up alike.
  const toggle = () => set(liquidPatch((own) => ({ [name]: { ...own[name], [field]: !checked } })));
  return <ToggleRow {...{ label, checked }} onToggle={toggle} />;
}

const MENISCUS = [
  { value: false, label: 'Concave', testID: 'lab-meniscus-concave' },
  { value: true, label: 'Convex', testID: 'lab-meniscus-convex' },
];

/**
 * The choice is stored as a boolean, convex or not, so the tabs carry true and false as values.
 * Each target keeps its own radius and enabled flag.
 */
function MeniscusType({ liquid, targets }: Held) {
  const styled = useStyled();
  const { set } = useApply(targets);
  return (
    <View style={styled(rowStyles.stack)}>
      <Text style={styled(rowStyles.heading)}>Type</Text>
      <OptionTabs
        value={liquid.meniscus.convex}
        options={MENISCUS}
        onChange={(convex) => set(liquidPatch(({ meniscus }) => ({ meniscus: { ...meniscus, convex } })))}
      />
    </View>
  );
}

/** It is switched on, and something keeps it from showing. */
function Warning({ text }: { text: string }) {
  // Tests nothing itself: the condition stands with the caller, next to the controls that it
  // concerns.
  const styled = useStyled();
  return (
    <View style={styled(styles.warning)}>
      <Icon as={warningIcon} size={14} color={({ colors }) => colors['text-muted']} />
      <Text style={styled([rowStyles.sub, rowStyles.copy])}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  // The line above each layer parts it from the layer before, and the first one from the sliders.
  layer: ({ theme, colors }) => ({
    gap: theme.spacing.md,
    paddingTop: theme.spacing.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  }),
  layerTitle: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  warning: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.sm }),
});
