import { ensureMathFonts, isMathFontsInstalled, textNeedsMathFonts, type VynEngine } from '#/native-package';

/** The install that a text has to wait for, or null. */
export function ensureMathFontsFor(engine: Partial<VynEngine>, text: string): Promise<unknown> | null {
  if (isMathFontsInstalled() || !textNeedsMathFonts(text)) return null;
  return ensureMathFonts(engine as VynEngine);
}
