/** What the liquid editor asks: the default liquid, its limits, and the changes to a list of layers. */
import { mixed } from '../drawing/parts';
import { isHex } from '../piece';
import type { LabLiquid, LiquidColors, LiquidLayer, LiquidTools } from '../types';

/**
 * Serves both as the starting liquid and as the source of most fallbacks in `cleanLiquid`, so a
 * change here also alters what incomplete data turns into.
 */
export const liquidDefaults: { data: LabLiquid; opacityRange: [number, number] } = {
  data: {
    amountRatio: 0.4,
    viscosity: 0,
    color: '#80cce6',
    alpha: 0.6,
    layers: [],
    pouring: { enabled: false, flowLength: 100, flowStrength: 0.4, fade: false },
    draining: { enabled: false, flowLength: 80, fade: false, thinning: true },
    meniscus: { enabled: false, convex: false, radius: 5 },
  },
  opacityRange: [0.1, 1],
};

/** More than the editor makes. */
const LAYERS = 12;
const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

/** Brought into -180 to 180. */
const turned = (tilt: number) => {
  // The remainder keeps the sign in JavaScript, hence the second round: -300 becomes 60, and 300
  // first stays 300 and then becomes -60. Both 180 and -180 end as 180.
  const rest = ((tilt % 360) + 360) % 360;
  return rest > 180 ? rest - 360 : rest;
};

/** The layers moved so that none begins below the one before and the first begins at the bottom. */
function inOrder(layers: LiquidLayer[]): LiquidLayer[] {
  let reached = 0;
  return layers.map((layer, i) => {
    // Positions 0.2, 0.6 and 0.4 become 0, 0.6 and 0.6: a layer that is too low is lifted, and the
    // list is not sorted. `stopsOf` relies on this order for thicknesses that are not negative.
    reached = i === 0 ? 0 : Math.max(reached, layer.position);
    return { ...layer, position: reached };
  });
}

/** Adjusted: the layers on either side give way no further than to touch. */
function adjustNumeric(
  layers: LiquidLayer[],
  index: number,
  field: 'position' | 'alpha' | 'blending',
  to: number,
): LiquidLayer[] {
  // An unknown index or a number that is not finite changes nothing, but the caller still gets a
  // new list.
  if (!layers[index] || !Number.isFinite(to)) return [...layers];
  let value = clamp(to, field === 'alpha' ? liquidDefaults.opacityRange[0] : 0, 1);
  // Without a neighbour the limit is the bottom or the surface. Two neighbours at the same height
  // leave the layer no room to move.
  if (field === 'position') value = clamp(value, layers[index - 1]?.position ?? 0, layers[index + 1]?.position ?? 1);
  // The lowest layer stays at the bottom whatever is asked, as in `inOrder`.
  if (field === 'position' && index === 0) value = 0;
  return layers.map((layer, i) => (i === index ? { ...layer, [field]: value } : layer));
}

export const liquidTools: LiquidTools = {
  // Each new layer takes the upper half of the top one: 0, 0.5, 0.75 and so on. It gets the first
  // colour that no layer has, and the first of the list again once all five are taken.
  addLayer(layers) {
    const last = layers[layers.length - 1];
    const colors = ['#80cce6', '#f09a3e', '#3ac433', '#ca57a4', '#d7d725'];
    const color = colors.find((one) => layers.every((layer) => layer.color !== one)) ?? colors[0];
    return [...layers, { position: last ? (last.position + 1) / 2 : 0, color, alpha: 0.6, blending: 0 }];
  },
  removeBottomLayer: (layers) => inOrder(layers.slice(1)),
  // With a blending of 1 and two layers of equal thickness, the colours mix from a quarter to
  // three quarters of the depth.
  createSimpleGradient: (color, alpha) => [
    { position: 0, color, alpha, blending: 0 },
    { position: 0.5, color: '#f5a3c7', alpha, blending: 1 },
  ],
  adjustNumeric,
  // A value that is no hex colour leaves the layers as they were.
  adjustString: (layers, index, field, to) =>
    layers.map((layer, i) => (i === index && isHex(to) ? { ...layer, [field]: to } : layer)),
  // Both ends count, and the side to which the vessel leans does not. The limits here and in the
  // two checks below stand again as constants at the end of this object, so both places must
  // change together.
  isWithinPouringAngles: (tilt) => Math.abs(turned(tilt)) >= 30 && Math.abs(turned(tilt)) <= 150,
  isWithinDrainingAngles: (tilt) => Math.abs(turned(tilt)) <= 45,
  isLiquidLevelSufficientForDraining: (liquid) => liquid.amountRatio >= 0.05,
  LIQUID_POURING_MIN_ROTATION_ANGLE: 30,
  LIQUID_POURING_MAX_ROTATION_ANGLE: 150,
  LIQUID_DRAINING_MAX_ROTATION_ANGLE: 45,
  LIQUID_DRAINING_MIN_LIQUID_LEVEL: 0.05,
};

/** A darker shade, for the line of the surface. */
export const darker = (color: string) => mixed(color, '#000000', 0.38);

/** A liquid from anywhere, with every field of its kind and within its limits. */
export function cleanLiquid(given: unknown): LabLiquid {
  // Anything that is no object reads as an empty record, so its fields fall back one by one
  // instead of throwing.
  const record = (value: unknown) =>
    (typeof value === 'object' && value !== null ? value : {}) as Record<string, never>;
  // A finite number is brought within the limits, and anything else gives the default: an
  // `amountRatio` of 7 becomes 1, but the text '7' becomes 0.4.
  const number = (value: unknown, normal: number, min: number, max: number) =>
    typeof value === 'number' && Number.isFinite(value) ? clamp(value, min, max) : normal;
  const flag = (value: unknown, normal: boolean) => (typeof value === 'boolean' ? value : normal);
  // Lower case matters to `addLayer`, which compares colours as plain strings.
  const color = (value: unknown, normal: string) => (isHex(value) ? value.toLowerCase() : normal);
  const normal = liquidDefaults.data;
  const liquid = record(given);
  const [pouring, draining, meniscus] = [record(liquid.pouring), record(liquid.draining), record(liquid.meniscus)];
  const layers: unknown[] = Array.isArray(liquid.layers) ? liquid.layers : [];
  // Built field by field, so unknown keys drop out and the given object is not changed. Of a long
  // list the lowest 12 layers stay, and `inOrder` runs last because a missing position becomes 0
  // and must be lifted to the layer before.
  return {
    amountRatio: number(liquid.amountRatio, normal.amountRatio, 0, 1),
    viscosity: number(liquid.viscosity, 0, 0, 1),
    color: color(liquid.color, normal.color),
    alpha: number(liquid.alpha, normal.alpha, 0.1, 1),
    layers: inOrder(
      layers
        .slice(0, LAYERS)
        .map(record)
        .map((layer) => ({
          position: number(layer.position, 0, 0, 1),
          color: color(layer.color, normal.color),
          alpha: number(layer.alpha, normal.alpha, 0.1, 1),
          blending: number(layer.blending, 0, 0, 1),
        })),
    ),
    pouring: {
      enabled: flag(pouring.enabled, false),
      flowLength: number(pouring.flowLength, normal.pouring.flowLength, 10, 400),
      flowStrength: number(pouring.flowStrength, normal.pouring.flowStrength, 0, 1),
      fade: flag(pouring.fade, false),
    },
    draining: {
      enabled: flag(draining.enabled, false),
      flowLength: number(draining.flowLength, normal.draining.flowLength, 20, 250),
      fade: flag(draining.fade, false),
      thinning: flag(draining.thinning, true),
    },
    meniscus: {
      enabled: flag(meniscus.enabled, false),
      convex: flag(meniscus.convex, false),
      radius: number(meniscus.radius, normal.meniscus.radius, 2, 20),
    },
  };
}

/**
 * Cleans the liquid first, so it also takes incomplete data. The two keys for the first layer are
 * absent, not undefined, when there are no layers.
 */
export function liquidColors(given: LabLiquid): LiquidColors {
  const { color, layers } = cleanLiquid(given);
  const [first] = layers;
  return {
    body: color,
    stroke: darker(color),
    stops: layers,
    ...(first && { layer0Fill: first.color, layer0Stroke: darker(first.color) }),
  };
}
