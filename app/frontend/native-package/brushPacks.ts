/**
 * Brushes come in families, one pack file each. A few are shipped with the app; the others are downloaded the first time
 * one of their brushes is needed, and installed into the running engine. What is installed is remembered for this run.
 */
import type { VynEngine } from './engineTypes';

export interface BrushPackManifest {
  version?: string;
  /** Folder of the preview images. Paths are relative to the brush-pack root. */
  previews?: string;
  previewExt?: string;
  mathFonts?: { pack: string; bytes: number; dirs?: string[] };
  families: BrushPackFamily[];
}

export interface BrushPackFamily {
  id: string;
  name: string;
  order: number;
  /** Shipped with the app: never downloaded. */
  bundled: boolean;
  pack: string | null;
  bytes: number;
  brushes: { id: string; name: string }[];
}

export interface BrushPackProgress {
  familyId: string;
  familyName: string;
  loaded: number;
  /** 0 when nothing tells. */
  total: number;
  phase: 'download' | 'install' | 'done';
}

type OnProgress = (progress: BrushPackProgress) => void;

/** A pack to download, and where a newer manifest says it went. */
interface PackRef {
  id: string;
  name: string;
  pack: string;
  bytes: number;
  findIn(manifest: BrushPackManifest): string | null | undefined;
}

export interface DownloadOptions {
  headers?: Record<string, string>;
  /** `total` is 0 when nothing tells. */
  onProgress?(loaded: number, total: number): void;
}

type Download = (address: string, options?: DownloadOptions) => Promise<Response>;

const MATH_FONTS = 'mathfonts';

let baseUrl = '';
let download: Download = (address) => fetch(address);
let manifest: BrushPackManifest | null = null;
let manifestLoad: Promise<BrushPackManifest | null> | null = null;
let mathFontsBundled = false;
let mathFontsInstalled = false;
const installedFamilies = new Set<string>();
/** Installs under way, by family id or `MATH_FONTS`. */
const installs = new Map<string, Promise<number>>();
const listeners = new Set<() => void>();

function notify() {
  for (const listener of [...listeners]) listener();
}

export function subscribeBrushPacks(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function takeIn(next: BrushPackManifest): BrushPackManifest {
  const families = [...next.families].sort((a, b) => a.order - b.order || a.name.localeCompare(b.name));
  manifest = { ...next, families };
  notify();
  return manifest;
}

export function configureBrushPacks(options: {
  /** How files are fetched: the app knows when a slow line is a dead one. */
  download?: Download;
  baseUrl?: string;
  manifest?: BrushPackManifest;
  mathFontsBundled?: boolean;
}) {
  if (options.download) download = options.download;
  baseUrl = (options.baseUrl ?? '').trim().replace(/\/+$/, '');
  if (typeof options.mathFontsBundled === 'boolean') mathFontsBundled = options.mathFontsBundled;
  if (Array.isArray(options.manifest?.families)) takeIn(options.manifest);
}

const urlOf = (path: string) => `${baseUrl}/brushpacks/${path.replace(/^\/+/, '')}`;

async function fetchManifest(): Promise<BrushPackManifest | null> {
  try {
    const reply = await download(urlOf('manifest.json'), { headers: { 'Cache-Control': 'no-cache' } });
    const live = reply.ok ? ((await reply.json()) as BrushPackManifest) : null;
    return Array.isArray(live?.families) ? takeIn(live) : null;
  } catch {
    return null; // The manifest at hand stays in force.
  }
}

/** The server's present manifest, which replaces the one at hand; null when it cannot be had. */
export function loadBrushPackManifest(): Promise<BrushPackManifest | null> {
  manifestLoad ??= fetchManifest().finally(() => {
    manifestLoad = null;
  });
  return manifestLoad;
}

export const getBrushPackManifest = () => manifest;
const families = () => manifest?.families ?? [];
const familyById = (id: string) => families().find((family) => family.id === id);

export const brushPackFamilyOf = (brushId: string) =>
  families().find(({ brushes }) => brushes.some(({ id }) => id === brushId));
export const brushPackFamilyOrder = () => families().map(({ name }) => name);

export function brushPackPreviewUrl(familyName: string): string | null {
  if (!manifest?.previews) return null;
  return urlOf(`${manifest.previews}/${encodeURIComponent(familyName)}.${manifest.previewExt || 'avif'}`);
}

export const isBrushFamilyInstalled = (familyId: string) =>
  installedFamilies.has(familyId) || familyById(familyId)?.bundled === true;

/** True also for a brush that no family lists: whether it exists is the engine's business. */
export function isBrushAvailable(brushId: string): boolean {
  const family = brushPackFamilyOf(brushId);
  return !family || isBrushFamilyInstalled(family.id);
}

/** The brushes that could be downloaded. */
export const manifestBrushRows = () =>
  families()
    .filter(({ id }) => !isBrushFamilyInstalled(id))
    .flatMap((family) =>
      family.brushes.map(({ id, name }) => ({
        id,
        name,
        packName: family.name,
        packId: family.id,
        loaded: false as const,
      })),
    );

export function syncInstalledFamiliesFromEngine(engine: Pick<VynEngine, 'getBrushesJson'>) {
  const before = installedFamilies.size;
  try {
    const brushes: { packId?: string }[] = JSON.parse(engine.getBrushesJson());
    for (const { packId } of brushes) if (packId) installedFamilies.add(packId);
  } catch {
    // An engine without a brush list tells nothing new.
  }
  if (installedFamilies.size > before) notify();
}

async function fetchPack(ref: PackRef, report: (loaded: number, total: number) => void) {
  if (!ref.pack) throw new Error(`brushPacks: ${ref.id} is bundled — nothing to fetch`);
  const get = (path: string) =>
    download(urlOf(path), { onProgress: (loaded, total) => report(loaded, total || ref.bytes || 0) });
  let reply = await get(ref.pack);
  if (reply.status === 404) {
    // The server may have published the packs anew, in another folder.
    const live = await loadBrushPackManifest();
    const path = live && ref.findIn(live);
    if (path && path !== ref.pack) reply = await get(path);
  }
  if (!reply.ok) throw new Error(`brushPacks: ${ref.name} → HTTP ${reply.status}`);
  return new Uint8Array(await reply.arrayBuffer());
}

/** Downloads a pack and hands it to the engine, once for all who ask meanwhile; `installed` notes the success. */
function install(
  ref: PackRef,
  hand: (bytes: Uint8Array) => number | Promise<number>,
  refusal: (code: number) => string,
  installed: () => void,
  onProgress?: OnProgress,
) {
  const report = (phase: BrushPackProgress['phase'], loaded: number, total: number) =>
    onProgress?.({ familyId: ref.id, familyName: ref.name, loaded, total, phase });
  return (async () => {
    const bytes = await fetchPack(ref, (loaded, total) => report('download', loaded, total));
    report('install', bytes.length, bytes.length);
    const result = Number(await hand(bytes));
    if (result < 0) throw new Error(refusal(result));
    installed();
    report('done', bytes.length, bytes.length);
    notify();
    return result;
  })();
}

/** One install per key at a time; whoever asks meanwhile gets the same. */
function once(key: string, start: () => Promise<number>): Promise<number> {
  const running = installs.get(key) ?? start().finally(() => installs.delete(key));
  installs.set(key, running);
  return running;
}

const knownManifest = async () => manifest ?? (await loadBrushPackManifest());

type PackEngine = Pick<VynEngine, 'getBrushesJson' | 'installBrushPack'>;

/** The engine's answer, 0 when there was nothing to install. */
export async function ensureBrushFamily(engine: PackEngine, familyId: string, onProgress?: OnProgress) {
  if (isBrushFamilyInstalled(familyId)) return 0;
  return once(familyId, async () => {
    await knownManifest();
    const family = familyById(familyId);
    if (!family) throw new Error(`brushPacks: unknown family ${familyId}`);
    if (family.bundled) return 0;
    return install(
      { ...family, pack: family.pack ?? '', findIn: (live) => live.families.find(({ id }) => id === familyId)?.pack },
      (bytes) => engine.installBrushPack(bytes),
      (code) => `brushPacks: engine refused ${family.name} (${code})`,
      () => {
        installedFamilies.add(familyId);
        syncInstalledFamiliesFromEngine(engine);
      },
      onProgress,
    );
  });
}

/** False when no family lists the brush, so that there is nothing to install. */
export async function ensureBrushAvailable(engine: PackEngine, brushId: string, onProgress?: OnProgress) {
  const family = brushPackFamilyOf(brushId);
  if (!family) return false;
  await ensureBrushFamily(engine, family.id, onProgress);
  return true;
}

export const mathFontsInfo = () => {
  const fonts = manifest?.mathFonts;
  return fonts?.pack ? { pack: fonts.pack, bytes: fonts.bytes } : null;
};
export const isMathFontsInstalled = () => mathFontsBundled || mathFontsInstalled;
export const isMathFontsPending = () => installs.has(MATH_FONTS);

export async function ensureMathFonts(engine: Pick<VynEngine, 'installMathFonts'>, onProgress?: OnProgress) {
  if (isMathFontsInstalled()) return 0;
  return once(MATH_FONTS, async () => {
    await knownManifest();
    const fonts = mathFontsInfo();
    if (!fonts) throw new Error("brushPacks: this build's manifest has no maths fonts pack");
    return install(
      { ...fonts, id: MATH_FONTS, name: 'Greek & Cyrillic maths fonts', findIn: (live) => live.mathFonts?.pack },
      (bytes) => engine.installMathFonts(bytes),
      (code) => `brushPacks: engine refused the maths fonts (${code})`,
      () => {
        mathFontsInstalled = true;
      },
      onProgress,
    );
  });
}

const GREEK_OR_CYRILLIC = /[\u0370-\u04ff\u1f00-\u1fff]/;
const MATHS = /[$\\]|"kind":\s*"latex"/;

export const textNeedsMathFonts = (text: string) => GREEK_OR_CYRILLIC.test(text) && MATHS.test(text);
