/**
 * The framework writes styles, texts and paths over what native views have put there. One observer of the page tells
 * them, before anything is drawn; their own writes are kept out of it.
 */
const listeners = new Map<Node, () => void>();
let writing = 0;
let rounds = 0;

/** Grows whenever the framework has written: as long as it stands, the page is as native views left it. */
export const frameworkRounds = () => rounds;

const observer = typeof MutationObserver === 'undefined' ? null : new MutationObserver(tell);

function tell(records: MutationRecord[]) {
  if (records.length === 0) return;
  rounds++;
  const seen = new Set<Node>();
  const concerned = new Set<() => void>();
  for (const { target } of records) {
    for (let node: Node | null = target; node && !seen.has(node); node = node.parentNode) {
      seen.add(node);
      const listener = listeners.get(node);
      if (listener) concerned.add(listener);
    }
  }
  for (const listener of concerned) listener();
}

/** Hears of every write inside `root` that is not a native view's. */
export function onFrameworkWrite(root: Node, listener: () => void): () => void {
  if (listeners.size === 0) {
    observer?.observe(document, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ['class', 'style', 'd', 'cx', 'cy', 'stroke-dashoffset', 'data-testid', 'id'],
    });
  }
  listeners.set(root, listener);
  return () => {
    listeners.delete(root);
    if (listeners.size === 0) observer?.disconnect();
  };
}

/** Every write of a native view to the page goes through here. */
export function writeNatively(write: () => void) {
  // What the framework wrote before is still waiting in the same queue.
  if (writing === 0 && observer) tell(observer.takeRecords());
  writing++;
  try {
    write();
  } finally {
    writing--;
    if (writing === 0) observer?.takeRecords();
  }
}
