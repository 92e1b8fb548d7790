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

function watch() {
  observer?.observe(document, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['class', 'style', 'd', 'cx', 'cy', 'stroke-dashoffset', 'data-testid', 'id'],
  });
}

/** Hears of every write inside `root` that is not a native view's. */
export function onFrameworkWrite(root: Node, listener: () => void): () => void {
  listeners.set(root, listener);
  if (listeners.size === 1) watch();
  return () => {
    listeners.delete(root);
    if (listeners.size === 0) observer?.disconnect();
  };
}

/** Every write of a native view to the page goes through here; many at once are cheaper than one by one. */
export function writeNatively(write: () => void) {
  if (writing === 0 && observer) {
    // What the framework wrote before is still waiting.
    tell(observer.takeRecords());
    // Not even noted: moving views write hundreds of times a second.
    observer.disconnect();
  }
  writing++;
  try {
    write();
  } finally {
    writing--;
    if (writing === 0 && listeners.size > 0) watch();
  }
}
