/** The value of a JSON text, or `fallback` for an empty or broken one. */
export function parseJson<T>(text: string, fallback: T): T {
  if (text === '') return fallback;
  try {
    return JSON.parse(text) as T;
  } catch {
    return fallback;
  }
}
