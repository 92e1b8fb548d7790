/** Red, green and blue as whole numbers from 0 to 255. */
export function bytesOf(color: readonly number[] | undefined): number[] {
  return [0, 1, 2].map((i) => Math.round(Math.min(1, Math.max(0, Number(color?.[i]) || 0)) * 255));
}
