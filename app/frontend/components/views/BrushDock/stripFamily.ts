const clean = (word: string) => word.toLowerCase().replace(/[^a-z0-9]/g, '');
const singular = (word: string) => word.replace(/ies$/, 'y').replace(/e?s$/, '');
const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);

/** At least four letters of the shorter word begin the longer one. */
function areRelated(one: string, other: string) {
  const [short, long] = one.length < other.length ? [one, other] : [other, one];
  return short.length >= 4 && long.startsWith(short);
}

/** The brush's name without the words that its family says already. */
export function stripFamily(name: string, familyName: string): string {
  const family = wordsOf(familyName)
    .map(clean)
    .filter(Boolean)
    .flatMap((word) => [word, singular(word)]);
  const own = wordsOf(name).filter((text) => {
    const word = clean(text);
    return word && !family.some((known) => known === word || known === singular(word) || areRelated(word, known));
  });
  return own.join(' ') || name.trim();
}
