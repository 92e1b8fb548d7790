/** A field with a greatest length cuts what comes in by characters; an emoji or an accented letter may be several of them. */
const letters = new Intl.Segmenter();

let offered = '';

function note({ target, data }: InputEvent) {
  // A single line takes breaks as blanks.
  offered = data?.replace(/\r?\n/g, target instanceof HTMLInputElement ? ' ' : '\n') ?? '';
}

/** What is left of a letter goes as well, before the app hears of it. */
function dropTorn({ target, data }: Event & { data?: string | null }) {
  const whole = offered;
  offered = '';
  if (!data || !whole.startsWith(data)) return;
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return;
  const torn = letters.segment(whole).containing(data.length);
  if (!torn || torn.index === data.length || target.selectionEnd === null) return;
  // Browsers may set the caret as if all of it were there.
  const start = target.value.lastIndexOf(data, target.selectionEnd - data.length);
  if (start >= 0) target.setRangeText('', start + torn.index, start + data.length, 'end');
}

export function keepLettersWhole() {
  document.addEventListener('beforeinput', note, { capture: true });
  document.addEventListener('input', dropTorn, { capture: true });
}
