/** The links that open the app: one at its launch, or none, and each later one while it runs. */
const listeners = new Set<(url: string) => void>();
let running = false;
let launchLink = typeof location === 'undefined' ? null : linkOfPage();

function linkOfPage(): string | null {
  const page = new URL(location.href);
  const link = page.searchParams.get('link');
  if (link !== null) return link || null;
  return page.searchParams.has('join') || page.searchParams.has('code') ? page.href : null;
}

export const getLaunchLink = () => launchLink;

/** From now on a link is an event, no longer the one that launches the app. */
export function appIsRunning() {
  running = true;
  const page = typeof location === 'undefined' ? null : new URL(location.href);
  if (!page?.searchParams.has('link')) return;
  // A reload is a new launch, and this link has been followed. While another window runs Vyn it has not.
  page.searchParams.delete('link');
  history.replaceState(history.state, '', page);
}

export function openLink(url: string) {
  if (!running) launchLink = url;
  else for (const listener of [...listeners]) listener(url);
}

export function onLink(listener: (url: string) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
