/** With the accents, joined pictures and skin tones that belong to it. The phone's script engine has no other way to tell. */
const LETTER = /(?:\p{RI}{2}|.)(?:[\p{M}\p{EMod}]|\u200d.)*/gsu;

/** As many letters as have room in so many characters; none is torn. */
export function firstLetters(text: string, length: number): string {
  if (text.length <= length) return text;
  let end = 0;
  for (const [letter] of text.matchAll(LETTER)) {
    if (end + letter.length > length) break;
    end += letter.length;
  }
  return text.slice(0, end);
}
