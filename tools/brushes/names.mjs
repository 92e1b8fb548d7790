/** Family and brush names in other languages, from `names.tsv`. */
import { readFileSync } from 'node:fs';

const [[, ...languages], ...rows] = readFileSync(new URL('./names.tsv', import.meta.url), 'utf8')
  .trimEnd()
  .split('\n')
  .map((line) => line.split('\t'));
const table = new Map(rows.map(([en, ...others]) => [en, others]));

/** Older tags under which some families carry the same names again. */
const twins = {
  regional: { 'es-ES': 'es', 'zh-CN': 'zh-Hans', 'zh-TW': 'zh-Hant' },
  short: { sc: 'zh-Hans', tc: 'zh-Hant' },
};

/** Language tag → name. "Dots 3" is the third of the "Dots", "Watercolor B2" a kind of "Watercolor". */
export function namesOf(name, more) {
  const [, kind, number] = name.trim().match(/^(.*?)((?: [A-M]?\d+)?)$/);
  const others = table.get(name.trim()) ?? table.get(kind);
  if (!others || more === 'none') return { en: name };
  const tail = table.has(name.trim()) ? '' : number;
  const names = { en: name, ...Object.fromEntries(languages.map((tag, i) => [tag, others[i] + tail])) };
  for (const [tag, same] of Object.entries(twins[more] ?? {})) names[tag] = names[same];
  return names;
}
