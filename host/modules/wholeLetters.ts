/** A field with a greatest length cuts what comes in by characters; an emoji or an accented letter may be several of them. */
const letters = new Intl.Segmenter();

let offered = '';

const isField = (target: EventTarget | null) =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/** Only whole letters come in: what is taken away again later would leave nothing for Undo. */
function fit(event: InputEvent) {
  const { target, data } = event;
  // A single line takes breaks as blanks.
  offered = data?.replace(/\r?\n/g, target instanceof HTMLInputElement ? ' ' : '\n') ?? '';
  if (!event.cancelable || !isField(target) || target.maxLength < 0 || target.selectionEnd === null) return;
  const room = target.maxLength - target.value.length + target.selectionEnd - target.selectionStart!;
  const torn = letters.segment(offered).containing(room);
  if (!torn || torn.index === room) return;
  event.preventDefault();
  document.execCommand('insertText', false, offered.slice(0, torn.index));
}

/** What is composed can't be held up. What is left of a letter goes as well, before the app hears of it. */
function dropTorn({ target, data }: Event & { data?: string | null }) {
  const whole = offered;
  offered = '';
  if (!data || !whole.startsWith(data)) return;
  if (!isField(target)) return;
  const torn = letters.segment(whole).containing(data.length);
  if (!torn || torn.index === data.length || target.selectionEnd === null) return;
  // Browsers may set the caret as if all of it were there.
  const start = target.value.lastIndexOf(data, target.selectionEnd - data.length);
  if (start >= 0) target.setRangeText('', start + torn.index, start + data.length, 'end');
}

export function keepLettersWhole() {
  document.addEventListener('beforeinput', fit, { capture: true });
  document.addEventListener('input', dropTorn, { capture: true });
}
