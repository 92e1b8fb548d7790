/**
 * Takes the outlines of the letters that apparatus is labelled with out of open fonts, later ones filling the gaps of
 * earlier ones. Accented letters aren't taken: the renderer puts the marks on. Run it only to change the letters:
 * node tools/apparatus/letters.mjs NotoSans-Regular.ttf IBMPlexSans-Regular.ttf
 */
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { openFont } from '../signature/font.mjs';

const range = (from, to) => Array.from({ length: to - from + 1 }, (_, i) => String.fromCodePoint(from + i));
const characters = [
  ...range(0x20, 0x7e),
  ...range(0x300, 0x304),
  ...'\u0306\u0307\u0308\u030a\u030b\u030c\u0323\u0327\u0328\u0331',
  ...'¡¢£¥§©«¬®°±²³µ¶·¹»¼½¾¿Æ×ØÞßæð÷øþĐđıŁłŋŊŒœƆɔƐɛƁɓƊɗƉɖƘƙƔɣƝɲƲʋƳƴ',
  ...range(0x391, 0x3a1),
  ...range(0x3a3, 0x3a9),
  ...range(0x3b1, 0x3c9),
  ...'ϑϕ‐–—‘’“”„†•…‰′″‹›⁰⁴⁵⁶⁷⁸⁹⁺⁻₀₁₂₃₄₅₆₇₈₉₦₵€Ω℃−',
  ...'←↑→↓↔√∞≈≠≤≥∆∂∑',
];

const fonts = process.argv.slice(2).map(openFont);
const round = Math.round;

/** Path text with y downwards, in thousandths of the letter size. */
function pathOf(contours) {
  return contours
    .map((ring) => {
      const first = ring.findIndex((point) => point.on);
      const points = [...ring.slice(first), ...ring.slice(0, first), ring[first]];
      let path = `M${round(points[0].x)} ${round(-points[0].y)}`;
      for (let i = 1; i < points.length; i++) {
        const [point, next] = [points[i], points[i + 1]];
        if (point.on) path += `L${round(point.x)} ${round(-point.y)}`;
        else {
          const end = next.on ? next : { x: (point.x + next.x) / 2, y: (point.y + next.y) / 2 };
          path += `Q${round(point.x)} ${round(-point.y)} ${round(end.x)} ${round(-end.y)}`;
          if (next.on) i++;
        }
      }
      return path;
    })
    .join('');
}

const glyphs = {};
for (const character of characters) {
  for (const font of fonts) {
    let glyph = 0;
    try {
      glyph = font.glyphOf(character);
    } catch {
      // The next font may have it.
    }
    if (!glyph) continue;
    glyphs[character] = [font.advance(glyph), pathOf(font.contours(glyph))];
    break;
  }
  if (!glyphs[character]) throw new Error(`No font has "${character}"`);
}
// Two half-headed arrows, which few fonts have.
glyphs['⇌'] = [1000, 'M80 -330L920 -330L700 -500L700 -386L80 -386ZM920 -230L80 -230L300 -60L300 -174L920 -174Z'];

const file = fileURLToPath(new URL('../../apparatus/letters/generated/glyphs.json', import.meta.url));
writeFileSync(file, `${JSON.stringify(glyphs).replaceAll('],"', '],\n"')}\n`);
