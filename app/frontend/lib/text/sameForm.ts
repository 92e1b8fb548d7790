const digitOf = (digit: string) => {
  const code = digit.codePointAt(0)!;
  let zero = code;
  // Each script has its ten digits in a row.
  while (/\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--;
  return String((code - zero) % 10);
};

/**
 * What somebody typed, in the form that all keyboards share: １２０, ١٢٠ and 120 are one number, é is one letter however it
 * is stored, and m/s² is m/s^2. Not for accounts, codes or tokens, where each character counts.
 */
export const sameForm = (text: string) =>
  text
    // Before the rest, which would make 10² a 102 and 1½ an 11/2.
    .replace(/[⁺⁻]?[⁰¹²³⁴-⁹]+/g, '^$&')
    .replace(/[¼-¾⅐-⅞](?<=\d\s*.)/g, '+$&')
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .replace(/(?![0-9])\p{Nd}/gu, digitOf)
    .replace(/[‐-―−ー]/g, '-')
    .replace(/[‘’]/g, "'")
    .replace(/[“”]/g, '"')
    .replace(/⁄/g, '/')
    .replace(/٪/g, '%')
    .replace(/[٬،、]/g, ',')
    .replace(/[٫。]/g, '.');

/** To look for `sameWords(query)` in the `sameWords` of a text. */
export const sameWords = (text: string) => sameForm(text).toLowerCase();
