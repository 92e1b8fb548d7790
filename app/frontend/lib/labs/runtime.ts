/** The renderer of apparatus: loaded when the first piece is needed, and asked for drawings through a small cache. */
import { createVynStore } from '#/native-package';
import type { ApparatusRender, Appearance, LabLiquid } from '../../../../apparatus';
import type { LabPose } from './itemInfo';
import type { LabState } from './source';

export type LabsRuntime = typeof import('../../../../apparatus');
export type LabStrokeTheme = 's' | 'm' | 'l';
export type LabStateStyle = 'normal' | 'subscript';

export const labsSettings = createVynStore(
  'labsSettings',
  { strokeTheme: 'm' as LabStrokeTheme, stateOfMatterStyle: 'normal' as LabStateStyle },
  { persist: true },
);

let runtime: LabsRuntime | null = null;
let loading: Promise<LabsRuntime> | null = null;

/** The renderer, once it has arrived. */
export const labsRuntime = () => runtime;

export function loadLabsRuntime(): Promise<LabsRuntime> {
  // Calls made while the renderer is loading share one promise, and later ones get the same,
  // already settled.
  loading ??= load().catch((error) => {
    // The next call tries again: the network may be back.
    loading = null;
    throw error;
  });
  return loading;
}

async function load(): Promise<LabsRuntime> {
  const loaded: LabsRuntime = await import('../../../../apparatus');
  runtime = loaded;
  // The stored settings have to be there before they are applied, so that whoever awaits the load
  // draws with them and not with the defaults.
  await labsSettings.whenHydrated();
  applyLabsSettings(loaded);
  return loaded;
}

/**
 * The keys in renderFor take these settings from the store, while the renderer draws with what was
 * set here. After a change this has to run again, or drawings are cached under settings they
 * weren't made with.
 */
export function applyLabsSettings(renderer: LabsRuntime) {
  renderer.setStrokeTheme(labsSettings.get('strokeTheme'));
  renderer.setChemMarkConfig({ stateOfMatterStyle: labsSettings.get('stateOfMatterStyle') });
}

const MOST_RENDERS = 96;
const renders = new Map<string, ApparatusRender>();

export const forgetRenders = () => renders.clear();

/**
 * Goes past the cache, as when resize.ts measures a slider with probe values. Without a pose the
 * piece is drawn at 0 degrees and not mirrored.
 */
export function drawApparatus(
  renderer: LabsRuntime,
  type: string,
  appearance: Appearance,
  liquid: LabLiquid | null = null,
  { rotation, flipped }: LabPose = { rotation: 0, flipped: false },
): ApparatusRender | null {
  return renderer.renderApparatus(type, {
    appearance,
    liquid,
    rotation,
    flipped,
    engineLiquid: true,
    mesh3d: true,
  });
}

/** Null when the renderer can't draw that type. */
export function renderFor(renderer: LabsRuntime, state: LabState, pose: LabPose): ApparatusRender | null {
  const { type, appearance, liquid } = state;
  const key = [
    type,
    labsSettings.get('strokeTheme'),
    labsSettings.get('stateOfMatterStyle'),
    JSON.stringify(appearance),
    liquid ? JSON.stringify(liquid) : '-',
    pose.rotation,
    pose.flipped ? 1 : 0,
  ].join('|');
  const known = renders.get(key);
  if (known) return known;
  const render = drawApparatus(renderer, type, appearance, liquid, pose);
  if (!render) return null;
  // The entry that was put in first goes first; being found again doesn't renew its place.
  if (renders.size >= MOST_RENDERS) renders.delete(renders.keys().next().value!);
  renders.set(key, render);
  return render;
}

/**
 * Keyed by the drawing object itself: a cached drawing is hashed once, and its number can go when
 * the drawing does.
 */
const hashes = new WeakMap<ApparatusRender, number>();

/** By this number the engine tells which drawing an item shows. */
export function renderHash(render: ApparatusRender): number {
  let hash = hashes.get(render);
  if (hash === undefined) {
    hash = fnv1a(render.svg);
    hashes.set(render, hash);
  }
  return hash;
}

/** Over the text's UTF-8 bytes. */
export function fnv1a(text: string): number {
  let hash = 2_166_136_261;
  const take = (byte: number) => {
    hash = Math.imul(hash ^ byte, 16_777_619);
  };
  // Goes by code points, so a surrogate pair counts as one letter of four bytes. For é (0xE9)
  // `more` is 1: the first byte is 0xC0 | 3 = 0xC3, the second 0x80 | 0x29 = 0xA9.
  for (const letter of text) {
    const code = letter.codePointAt(0)!;
    if (code < 0x80) take(code);
    else {
      const more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
      take([0, 0xc0, 0xe0, 0xf0][more] | (code >> (6 * more)));
      for (let rest = more - 1; rest >= 0; rest--) take(0x80 | ((code >> (6 * rest)) & 0x3f));
    }
  }
  // Math.imul leaves a signed number; the shift brings it into 0 to 2^32 - 1, the form in which
  // hashes are compared.
  return hash >>> 0;
}
