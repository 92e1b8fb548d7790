import { answerOr, NativeVynFonts, NativeVynSystemModule } from './nativeModules';

export const vynFonts = {
  /** Makes a font file ("asset://fonts/…") known to every text under its family name; false when it did not work. */
  registerFont: (family: string, source: string, style = 'normal') =>
    answerOr(false, () => {
      const fonts = NativeVynFonts();
      if (fonts?.registerFont) return fonts.registerFont(family, source, style);
      return NativeVynSystemModule()?.registerFont?.(family, source);
    }),
};
