/** What a phone's accessibility services do for whoever has no finger on the glass: here the keys do it. */
import { isTextField } from './browserWindow';

const MODAL = '[aria-modal="true"]';
const FOCUSABLE = 'a[href], button, input, textarea, iframe, [tabindex="0"]';

/** react-native-web lets the space bar press buttons only, Enter everything. */
function pressWithSpace(event: KeyboardEvent) {
  const { target, type } = event;
  if (event.key !== ' ' || !(target instanceof HTMLElement) || isTextField(target)) return;
  if (target.tagName === 'BUTTON' || target.role === 'button' || target.tabIndex < 0) return;
  event.preventDefault();
  event.stopPropagation();
  target.dispatchEvent(new KeyboardEvent(type, { key: 'Enter', bubbles: true, cancelable: true }));
}

/** What lies on top: each later one covers those before it. */
const topModal = () => [...document.querySelectorAll<HTMLElement>(MODAL)].at(-1);

const fieldsOf = (view: HTMLElement) =>
  [...view.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (field) =>
      field.checkVisibility({ visibilityProperty: true }) && !field.matches(':disabled, [aria-disabled="true"]'),
  );

/** Tab goes round inside whatever lies on top. */
function keepInside(event: KeyboardEvent) {
  const modal = event.key === 'Tab' ? topModal() : undefined;
  if (!modal) return;
  const fields = fieldsOf(modal);
  const [first, last] = [fields[0] ?? modal, fields.at(-1) ?? modal];
  const at = document.activeElement;
  const leaves = at === (event.shiftKey ? first : last) || at === modal || !modal.contains(at);
  if (!leaves) return;
  event.preventDefault();
  (event.shiftKey ? last : first).focus();
}

/** A list of choices is walked through with the arrow keys. */
function walkList(event: KeyboardEvent) {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  const modal = step && !event.defaultPrevented ? topModal() : undefined;
  if (!step || !modal) return;
  const choices = fieldsOf(modal);
  if (
    choices.length === 0 ||
    !choices.every(({ role, tagName }) => tagName === 'BUTTON' || role?.match(/^(button|menuitem|tab)/))
  )
    return;
  event.preventDefault();
  const at = choices.indexOf(document.activeElement as HTMLElement);
  const chosen = choices.findIndex(({ ariaSelected, role }) => ariaSelected === 'true' && role !== 'tab');
  const next = at < 0 ? Math.max(0, chosen) : (at + step + choices.length) % choices.length;
  choices[next].focus();
}

/** Who had the focus before each open modal took it. */
const openers = new Map<HTMLElement, EventTarget | null>();
let before: EventTarget | null = null;

/** A modal takes the focus as it opens, and gives it back. */
function followModals() {
  for (const [modal, opener] of openers) {
    if (modal.isConnected && modal.matches(MODAL)) continue;
    openers.delete(modal);
    const isLost = document.activeElement === document.body || modal.contains(document.activeElement);
    if (isLost && opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
  }
  const modal = topModal();
  if (!modal || openers.has(modal)) return;
  const at = document.activeElement;
  const isInside = modal.contains(at);
  openers.set(modal, isInside ? before : at);
  if (isInside) return;
  modal.tabIndex = -1;
  modal.style.outline = 'none';
  modal.focus({ preventScroll: true });
}

export function assistKeys() {
  document.addEventListener('keydown', pressWithSpace, { capture: true });
  document.addEventListener('keyup', pressWithSpace, { capture: true });
  document.addEventListener('keydown', keepInside);
  document.addEventListener('keydown', walkList);
  document.addEventListener('focusin', ({ relatedTarget }) => {
    before = relatedTarget;
  });
  new MutationObserver(followModals).observe(document.body, {
    subtree: true,
    childList: true,
    attributeFilter: ['aria-modal'],
  });
}
