/** A small file that the start-up screen reads before there is an engine and its key-value store. */
import { type VynEngine, VynFs } from '#/native-package';

export interface BootView {
  px: number;
  py: number;
  z: number;
  r: number;
  dpr: number;
}

/** Fields that this version doesn't know are kept. */
export interface BootPrefs {
  /** The picture of the canvas shown while the engine starts. */
  veilThumbUri?: string;
  veilLastView?: BootView;
  lowLatency?: boolean;
  [more: string]: unknown;
}

const fileUri = async () => `${await VynFs.documentDirectoryAsync()}vyn_boot_prefs.json`;

let cached: Promise<BootPrefs> | null = null;
let lastWrite: Promise<void> = Promise.resolve();

/** Always fulfils; a missing or damaged file is an empty record. */
export function readBootPrefs(): Promise<BootPrefs> {
  if (cached) return cached;
  const read: Promise<BootPrefs> = readFile().catch((error: unknown) => {
    // No such file stays true for this run. Anything else, such as a module that isn't up yet, is worth another try.
    if (!isMissingFile(error) && cached === read) cached = null;
    return {};
  });
  cached = read;
  return read;
}

/** Readers see the patch at once; the file follows, one write after another. */
export async function writeBootPrefs(patch: BootPrefs): Promise<void> {
  const merged = readBootPrefs().then((prefs) => ({ ...prefs, ...patch }));
  cached = merged;
  lastWrite = lastWrite.then(async () => {
    try {
      await VynFs.writeAsStringAsync(await fileUri(), JSON.stringify(await merged));
    } catch {
      // The record serves this run, and the next write carries it whole.
    }
  });
  await lastWrite;
}

/** Where the canvas stands; null when the engine can't tell. */
export function readBootView(engine: VynEngine): BootView | null {
  if (!engine.getViewPanX || !engine.getViewZoom) return null;
  try {
    return {
      px: engine.getViewPanX(),
      py: engine.getViewPanY?.() ?? 0,
      z: engine.getViewZoom(),
      r: engine.getViewRotation?.() ?? 0,
      dpr: (globalThis as { devicePixelRatio?: number }).devicePixelRatio ?? 1,
    };
  } catch {
    return null;
  }
}

async function readFile(): Promise<BootPrefs> {
  const text = await VynFs.readAsStringAsync(await fileUri());
  try {
    const record: unknown = JSON.parse(text);
    return typeof record === 'object' && record !== null && !Array.isArray(record) ? (record as BootPrefs) : {};
  } catch {
    return {};
  }
}

function isMissingFile(error: unknown): boolean {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return code === 'vynfs_read' || String(message).includes('vynfs_read');
}
