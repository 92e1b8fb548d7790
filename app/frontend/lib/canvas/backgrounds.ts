/** What a canvas can lie on. */
import { BACKGROUND_TYPE as BG_TYPE } from '#/native-package/engineCodes';

export { BG_TYPE };

export interface BackgroundPreset {
  id: string;
  label: string;
  type: number;
  kind: 'solid' | 'transparent' | 'texture';
  isDark: boolean;
  /** Solid ones only. */
  rgb?: readonly [number, number, number];
  swatch?: string;
  /** Textures only: a file among the engine's textures. */
  imageFile?: string;
}

/** Shown through what is transparent. */
const TRANSPARENCY_PATTERN = 'Background_TransparencyPattern.avif';

const solid = (
  id: string,
  label: string,
  type: number,
  isDark: boolean,
  swatch: string,
  r: number,
  g: number,
  b: number,
) => ({ id, label, type, kind: 'solid', isDark, swatch, rgb: [r, g, b] }) as const;
const texture = (id: string, label: string, type: number, isDark: boolean, imageFile: string) =>
  ({ id, label, type, kind: 'texture', isDark, imageFile }) as const;

/** In the order in which they are offered; the first is the default. */
export const BG_PRESETS: readonly BackgroundPreset[] = [
  solid('white', 'White', BG_TYPE.White, false, '#ffffff', 1, 1, 1),
  { id: 'transparent', label: 'Transparent', type: BG_TYPE.Transparent, kind: 'transparent', isDark: true },
  solid('cream', 'Cream', BG_TYPE.CustomColor, false, '#f8f1e3', 0.973, 0.945, 0.89),
  solid('navy', 'Navy', BG_TYPE.CustomColor, true, '#0f1a2e', 0.06, 0.1, 0.18),
  solid('black', 'Black', BG_TYPE.CustomColor, true, '#000000', 0, 0, 0),
  texture('crumpled', 'Crumpled', BG_TYPE.Crumpled, false, 'Background_Crumpled.avif'),
  texture('lightweight', 'Lightweight', BG_TYPE.Lightweight, false, 'Background_Lightweight.avif'),
  texture('heavyweight', 'Heavyweight', BG_TYPE.Heavyweight, false, 'Background_Heavyweight.avif'),
  texture('rippled', 'Rippled', BG_TYPE.Rippled, false, 'Background_Rippled.avif'),
  texture('blueprint', 'Blueprint', BG_TYPE.Blueprint, true, 'Background_Blueprint.avif'),
  texture('brown_paper', 'Brown Paper', BG_TYPE.BrownPaper, false, 'Background_BrownPaper.avif'),
  texture('dark_print', 'Dark Print', BG_TYPE.DarkPrint, true, 'Background_DarkPrint.avif'),
];

/** The texture file that a background of this type is drawn with; "" for plain colours. */
export function backgroundFileOf(type: number): string {
  const preset = BG_PRESETS.find((entry) => entry.type === type);
  return preset?.kind === 'transparent' ? TRANSPARENCY_PATTERN : (preset?.imageFile ?? '');
}
