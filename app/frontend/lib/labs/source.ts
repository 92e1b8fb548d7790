/**
 * The text that describes a piece of apparatus: it is the image source of its item, and thus what is saved and sent. It
 * names only what differs from the defaults.
 */
import type { Appearance, LabLiquid } from '../../../../apparatus';
import { labItemBySlug, labItemByType } from './catalog';
import type { LabsRuntime } from './runtime';

export interface LabState {
  type: string;
  appearance: Appearance;
  liquid: LabLiquid | null;
}

export interface DecodedLabSrc {
  type: string;
  appearance?: Appearance;
  /** Null = emptied on purpose. */
  liquid?: Partial<LabLiquid> | null;
}

const SCHEME = 'lab://';
/** Longer ones come from no piece of ours: they are refused, and never shortened. */
const LONGEST = 16_384;

export const isLabSrc = (src: string) => src.startsWith(SCHEME);

/** Also for types that the catalogue lacks. */
const slugOf = (type: string) =>
  labItemByType(type)?.slug ??
  type
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

const differ = (a: unknown, b: unknown) => JSON.stringify(a) !== JSON.stringify(b);

/** The entries of a record that the base has otherwise. */
function diffFlat(own: object, base: object): object {
  const known = base as Record<string, unknown>;
  return Object.fromEntries(Object.entries(own).filter(([key, value]) => differ(value, known[key])));
}

const RECORDS = ['pouring', 'meniscus', 'draining'] as const;

function diffLiquid(own: LabLiquid, base: LabLiquid): object {
  const { amountRatio, color, alpha, viscosity = 0, layers } = own;
  const thickness = viscosity === (base.viscosity ?? 0) ? {} : { viscosity };
  const records = RECORDS.map((name) => [name, diffFlat(own[name] ?? {}, base[name] ?? {})] as const);
  return {
    ...diffFlat({ amountRatio, color, alpha }, base),
    ...thickness,
    ...(layers.length > 0 && { layers }),
    ...Object.fromEntries(records.filter(([, diff]) => Object.keys(diff).length > 0)),
  };
}

export function defaultLiquidFor(runtime: LabsRuntime, type: string): LabLiquid | null {
  const props = runtime.apparatusProperties(type);
  return props?.canContainLiquids ? (props.defaultLiquidData ?? runtime.liquidDefaults.data) : null;
}

const part = (name: string, value: object | null) =>
  value === null || Object.keys(value).length > 0 ? [`${name}=${encodeURIComponent(JSON.stringify(value))}`] : [];

export function encodeLabSrc(runtime: LabsRuntime, { type, appearance, liquid }: LabState): string {
  const base = defaultLiquidFor(runtime, type);
  const parts = [
    ...part('a', diffFlat(appearance, runtime.apparatusProperties(type)?.defaultAppearance ?? {})),
    ...(base ? part('l', liquid && diffLiquid(liquid, base)) : []),
  ];
  return SCHEME + slugOf(type) + (parts.length ? `?${parts.join('&')}` : '');
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function readPart(text: string): unknown {
  try {
    return JSON.parse(decodeURIComponent(text));
  } catch {
    // Unreadable: the piece has its defaults there.
    return undefined;
  }
}

export function decodeLabSrc(src: string): DecodedLabSrc | null {
  if (!isLabSrc(src) || src.length > LONGEST) return null;
  const [, slug, query = ''] = /^([^?]*)\??(.*)$/s.exec(src.slice(SCHEME.length))!;
  const decoded: DecodedLabSrc = { type: labItemBySlug(slug)?.type ?? slug.replaceAll('-', ' ') };
  for (const each of query.split('&')) {
    const [, name, text] = /^([^=]*)=?(.*)$/s.exec(each)!;
    const value = readPart(text);
    if (name === 'a') decoded.appearance = isRecord(value) ? (value as Appearance) : undefined;
    if (name === 'l') decoded.liquid = value === null || isRecord(value) ? value : undefined;
  }
  return decoded;
}

/** Who can't be read again must not be written either. */
export const isBearableSrc = (src: string) => src.length <= LONGEST;

function mergeLiquid(base: LabLiquid, diff: Partial<LabLiquid> = {}): LabLiquid {
  const merged: LabLiquid = JSON.parse(JSON.stringify(base));
  for (const name of ['amountRatio', 'alpha', 'viscosity'] as const) {
    if (typeof diff[name] === 'number') merged[name] = diff[name];
  }
  if (typeof diff.color === 'string') merged.color = diff.color;
  if (Array.isArray(diff.layers)) merged.layers = diff.layers;
  for (const name of RECORDS) {
    if (isRecord(diff[name])) merged[name] = { ...merged[name], ...diff[name] } as never;
  }
  return merged;
}

/** The whole description, in the keys of this version. */
export function resolveLabState(runtime: LabsRuntime, { type, appearance, liquid }: DecodedLabSrc): LabState {
  const base = defaultLiquidFor(runtime, type);
  return {
    type,
    appearance: runtime.fullAppearance(type, runtime.convertToLatest(type, appearance ?? {})),
    liquid: base && liquid !== null ? mergeLiquid(base, liquid) : null,
  };
}
