/** Wordings that all views of tests share. */

export const CBT_TYPE_LABEL: Readonly<Record<string, string>> = {
  mcq: 'Multiple choice',
  theory: 'Theory',
  oral: 'Oral',
};

const REFUSALS: Readonly<Record<number, string>> = {
  401: 'Please sign in again.',
  403: "You don't have access to this CBT.",
  404: "The CBT service isn't available on this server yet.",
  405: "The CBT service isn't available on this server yet.",
  409: 'Not allowed right now.',
};
/** What a server says for itself tells people nothing. */
const EMPTY_WORDS = ['', 'Not Found', 'Method Not Allowed'];

/** Why a call failed, in words for the user: the server's own where it has any. */
export function describeApiError(error: unknown): string {
  const { body, message, status } = (error ?? {}) as { body?: unknown; message?: unknown; status?: number };
  const given = (body as { message?: unknown } | null | undefined)?.message;
  if (typeof given === 'string' && given.trim()) return given.trim();
  // Without a connection each phone has words of its own, and they help nobody.
  const words = (error instanceof TypeError ? '' : String(message ?? '')).replace(/^API \d*\s*/, '').trim();
  if (!EMPTY_WORDS.includes(words)) return words;
  if (!status) return 'Network error — check your connection.';
  return REFUSALS[status] ?? `Request failed (${status}).`;
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

export function formatClock(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  const [h, m, s] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60];
  return h > 0 ? `${h}:${twoDigits(m)}:${twoDigits(s)}` : `${m}:${twoDigits(s)}`;
}

/** In the device's own style; nothing for what is no date. */
export function formatDate(value?: string | null): string {
  const date = new Date(value || Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  return date.toLocaleDateString(undefined, { day: 'numeric', month: 'short', year: 'numeric' });
}

export const typeLabel = (type: string) => CBT_TYPE_LABEL[type] ?? type;

/** "1 mark", "2 marks" */
export const counted = (count: number, word: string) => `${count} ${word}${count === 1 ? '' : 's'}`;

const OPTION_LETTERS = 'ABCDEFGHIJ';

/** Options after the tenth are numbered. */
export const optionLetter = (at: number) => OPTION_LETTERS[at] ?? String(at + 1);
