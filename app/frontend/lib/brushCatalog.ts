/** One list of brushes, here or to be downloaded, and the way to pick any of them. */
import { toast } from '#/components/ui/toast/toast';
import {
  type BrushPackManifest,
  type BrushRecord,
  brushPackFamilyOf,
  brushPackFamilyOrder,
  configureBrushPacks,
  ensureBrushAvailable,
  ensureMathFonts,
  isBrushAvailable,
  isMathFontsInstalled,
  isMathFontsPending,
  manifestBrushRows,
  mathFontsInfo,
  syncInstalledFamiliesFromEngine,
  textNeedsMathFonts,
  type VynEngine,
} from '#/native-package';
import shippedManifest from './brushManifest.json';
import { download } from './download';
import { API_BASE_URL } from './startup/buildSettings';

interface Downloadable {
  id: string;
  name: string;
  /** Name and id of its family. */
  packName: string;
  packId: string;
  loaded: false;
}

/** What the engine tells of a brush is known once its family is installed. */
export type BrushRow =
  (BrushRecord & { loaded: true }) | (Downloadable & { [K in keyof BrushRecord]?: BrushRecord[K] });

let started = false;

export function initBrushPacks() {
  if (started) return;
  started = true;
  const manifest = shippedManifest as BrushPackManifest;
  configureBrushPacks({ download, baseUrl: API_BASE_URL, manifest, mathFontsBundled: true });
}

function installedRows(engine: VynEngine): BrushRow[] {
  try {
    const brushes: BrushRecord[] = JSON.parse(engine.getBrushesJson());
    return brushes.map((brush) => ({ ...brush, loaded: true }));
  } catch {
    return []; // What can be downloaded is still worth showing.
  }
}

/** Family by family. Brushes of unknown families come last. */
export function readBrushCatalog(engine: VynEngine): BrushRow[] {
  const installed = installedRows(engine);
  syncInstalledFamiliesFromEngine(engine);
  const families = brushPackFamilyOrder();
  const rank = ({ packName }: BrushRow) => {
    const place = families.indexOf(packName);
    return place < 0 ? families.length : place;
  };
  return [...installed, ...manifestBrushRows()].sort((a, b) => rank(a) - rank(b));
}

const MB = 1024 * 1024;

function sizeSuffix(bytes: number): string {
  if (!bytes) return '';
  const size = bytes >= MB ? `${(bytes / MB).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1024))} KB`;
  return ` · ${size}`;
}

let picks = 0;
let latestSelected = 0;

/**
 * Selects the brush, after the download of its family where that is needed. `onSelected` doesn't run when the download
 * failed, or when another brush was picked and selected meanwhile: that one stays.
 */
export function selectBrushEnsured(engine: VynEngine, brushId: string, onSelected?: () => void) {
  const pick = ++picks;
  const select = () => {
    if (pick < latestSelected) return;
    latestSelected = pick;
    engine.selectBrush(brushId);
    onSelected?.();
  };
  if (isBrushAvailable(brushId)) return select();
  const family = brushPackFamilyOf(brushId);
  const label = family?.name ?? 'brushes';
  toast.promise(ensureBrushAvailable(engine, brushId).then(select), {
    loading: `Downloading ${label}${sizeSuffix(family?.bytes ?? 0)}`,
    success: `${label} ready`,
    error: `Couldn't download ${label}. Check your connection and pick it again.`,
  });
}

let isFontsToastShown = false;

/** The install that the text has to wait for; null when it needs none. */
export function ensureMathFontsFor(engine: Partial<VynEngine>, text: string): Promise<unknown> | null {
  if (isMathFontsInstalled() || !textNeedsMathFonts(text)) return null;
  const install = ensureMathFonts(engine as VynEngine);
  if (!isMathFontsPending() || isFontsToastShown) return install;
  isFontsToastShown = true;
  install.catch(() => {
    isFontsToastShown = false;
  });
  toast.promise(install, {
    loading: `Downloading Greek & Cyrillic maths fonts${sizeSuffix(mathFontsInfo()?.bytes ?? 0)}`,
    success: 'Maths fonts ready',
    error: "Couldn't download the maths fonts. Check your connection and try again.",
  });
  return install;
}
