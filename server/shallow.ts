/** Far deeper than anything an app sends; writing it out as JSON goes as deep. */
const DEEPEST = 64;

/** Whether data from outside can be kept and told to others: what is nested too deeply can't be written. */
export function isShallow(value: unknown, levels = DEEPEST): boolean {
  if (typeof value !== 'object' || value === null) return true;
  return levels > 0 && Object.values(value).every((member) => isShallow(member, levels - 1));
}
