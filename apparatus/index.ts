/**
 * Draws laboratory apparatus as SVG and answers questions about it. Plain data in, plain data out: equal input gives
 * equal text on every device, and nothing throws, whatever comes in.
 */
import { turn } from './drawing/geometry';
import { cleanLiquid, liquidColors, liquidDefaults, liquidTools } from './liquid/tools';
import { CHEM, type Companion, type Piece } from './piece';
import { pieceOf, pieces } from './pieces';
import { clean, isGrip, partsOf, render, setStates, setTheme } from './render';
import type {
  ApparatusAction,
  ApparatusProperties,
  ApparatusRender,
  Appearance,
  AppearanceSpec,
  Deg,
  LabLiquid,
  Pt,
  RenderOptions,
  Unit,
} from './types';

export type * from './types';
export { liquidColors, liquidDefaults, liquidTools };

export const setStrokeTheme = (theme: 's' | 'm' | 'l') => setTheme(theme === 's' || theme === 'l' ? theme : 'm');
export const setChemMarkConfig = (config: { stateOfMatterStyle: 'normal' | 'subscript' }) =>
  setStates(config?.stateOfMatterStyle === 'subscript' ? 'subscript' : 'normal');

export function renderApparatus(type: string, options: RenderOptions): ApparatusRender | null {
  const piece = pieceOf(type);
  return piece ? render(piece, options) : null;
}

const defaultsOf = (piece: Piece): Appearance => clean(piece, {});
const liquidOf = ({ liquid }: Piece): LabLiquid | undefined =>
  liquid && { ...cleanLiquid({}), amountRatio: liquid.amount ?? (liquid.pours ? 0.4 : 0) };

const specsOf = ({ options }: Piece): AppearanceSpec[] =>
  Object.entries(options).flatMap(([key, { spec }]) => (spec ? [spec(key)] : []));

/** Adds the companion where it belongs, turned with the piece. */
function actionOf(piece: Piece, { label, type, place }: Companion<Appearance>): ApparatusAction {
  return {
    label,
    type: 'add',
    action(given, _origin, rotation) {
      const companion = pieceOf(type);
      if (!companion) return undefined;
      const values = clean(piece, given);
      const { at, angle = 0, with: appearance = {} } = place({ size: 1, ...values }, rotation);
      const own = { ...defaultsOf(companion), ...appearance };
      const turned = rotation + angle;
      const options = { appearance: own, liquid: null, rotation: turned, flipped: false } as const;
      const { x0, y0, w, h } = render(companion, { ...options, engineLiquid: true, mesh3d: true });
      const [pivot, centre] = [turn(at, rotation), turn([x0 + w / 2, y0 + h / 2], turned)];
      return { type, x: pivot[0] + centre[0], y: pivot[1] + centre[1], appearance: own, rotation: turned };
    },
  };
}

const properties = new Map<string, ApparatusProperties>();

export function apparatusProperties(type: string): ApparatusProperties | null {
  const known = properties.get(type);
  const piece = pieceOf(type);
  if (known || !piece) return known ?? null;
  const { label, kind, liquid, options, companions } = piece;
  const result: ApparatusProperties = {
    label,
    ...(kind && { kind }),
    appearanceSpecs: specsOf(piece),
    defaultAppearance: defaultsOf(piece),
    ...(CHEM in options && { chemMarkAppearanceKey: CHEM }),
    actions: companions.map((companion) => actionOf(piece, companion)),
    canContainLiquids: Boolean(liquid),
    ...(liquid && { defaultLiquidData: liquidOf(piece) }),
    pourable: Boolean(liquid?.pours),
    drainable: Boolean(liquid?.drains),
    meniscus: Boolean(liquid?.meniscus),
  };
  properties.set(type, result);
  return result;
}

export function defaultItem(type: string): { appearance: Appearance; liquid?: LabLiquid; rotation?: Deg } {
  const piece = pieceOf(type);
  if (!piece) return { appearance: {} };
  const liquid = liquidOf(piece);
  return { appearance: defaultsOf(piece), ...(liquid && { liquid }) };
}

/** No key has changed its meaning yet. */
export const convertToLatest = (_type: string, a: Appearance): Appearance => ({ ...a });

export function fullAppearance(type: string, a: Appearance): Appearance {
  const piece = pieceOf(type);
  return piece ? clean(piece, a) : { ...a };
}

/** What all types of a family share, sliders with the range that all allow. */
export function commonSpecsForKind(kind: string): AppearanceSpec[] {
  const family = pieces.filter((piece) => piece.kind === kind).map(specsOf);
  return (family[0] ?? []).flatMap((spec): AppearanceSpec[] => {
    if (!('key' in spec)) return [];
    const same = family.map((specs) =>
      specs.find((one) => 'key' in one && one.key === spec.key && one.spec === spec.spec),
    );
    if (same.includes(undefined)) return [];
    if (spec.spec !== 'slider') return [spec];
    const sliders = same.filter((one) => one?.spec === 'slider');
    const min = Math.max(...sliders.map((one) => one.min));
    const max = Math.min(...sliders.map((one) => one.max));
    return max > min ? [{ ...spec, min, max }] : [];
  });
}

/** Values for handles and fits: within the slider, on its steps, and only where they change something. */
function changes(piece: Piece, now: Appearance, wanted: Record<string, number>): Appearance | null {
  const result = Object.entries(wanted).flatMap(([key, value]): [string, number][] => {
    const option = piece.options[key];
    if (!option?.range || !Number.isFinite(value)) return [];
    const { step } = option.range;
    // A typed value may lie between the steps: it stays until the handle has really moved.
    if (Math.abs(value - Number(now[key])) < step / 2) return [];
    const stepped = option.clean(Number((Math.round(value / step) * step).toFixed(6)));
    return stepped === now[key] ? [] : [[key, stepped]];
  });
  return result.length ? Object.fromEntries(result) : null;
}

export function driverAppearance(type: string, index: number, a: Appearance, at: Pt): Appearance | null {
  const piece = pieceOf(type);
  if (!piece || !Number.isFinite(at?.x) || !Number.isFinite(at?.y)) return null;
  const now = clean(piece, a);
  const grip = partsOf(piece, now).parts.filter(isGrip)[index];
  return grip ? changes(piece, now, grip.to([at.x, at.y])) : null;
}

export function pluggableFit(type: string, a: Appearance, d: Unit): Appearance | null {
  const piece = pieceOf(type);
  return piece?.fits ? changes(piece, clean(piece, a), { [piece.fits]: d }) : null;
}

/** No render has a template yet: measured, a whole new drawing is quick enough for every frame of a drag. */
export const vectorProbeStep = () => null;
export const vectorCurves = () => null;
