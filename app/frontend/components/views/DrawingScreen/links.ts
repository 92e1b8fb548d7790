/** Links to drawings and folders, and document files that reach the app from outside. */
import { addDeepLinkListener, getInitialDeepLink } from '#/lib/device/deepLinks';
import { getVynValue, subscribeVynValue } from '#/native-package';
import { COLLAB_ENGINE_READY_SLOT } from '#/state/collab/collabStore';

export interface LinkTargets {
  openDrawing(id: string): void;
  openFolder(id: string): void;
  importFile(address: string): void;
}

const ITEM_LINK = /^(?:vyn:\/\/brellowmarsh\/|brellowmarsh:\/\/)(drawing|folder)\/(.+)$/s;

/** Other kinds of links are somebody else's. */
export function followLink(url: string, targets: LinkTargets) {
  if (/\.vyn$/i.test(url) || url.startsWith('content://')) {
    targets.importFile(url);
    return;
  }
  const [, kind, id] = ITEM_LINK.exec(url) ?? [];
  if (kind === 'drawing') targets.openDrawing(id!);
  else if (kind === 'folder') targets.openFolder(id!);
}

/** With the last drawing on it. */
function whenCanvasIsReady(): Promise<void> {
  const isReady = () => getVynValue(COLLAB_ENGINE_READY_SLOT) >= 1;
  if (isReady()) return Promise.resolve();
  return new Promise((resolve) => {
    const remove = subscribeVynValue(COLLAB_ENGINE_READY_SLOT, () => {
      if (!isReady()) return;
      remove();
      resolve();
    });
  });
}

/** Signing in again is no new launch. */
let isLaunchLinkUsed = false;

/** Until the last drawing is back on the canvas, every link waits: half of it would be saved as the whole. */
export function startLibraryLinks(targets: LinkTargets): () => void {
  let isStopped = false;
  const follow = async (url: string) => {
    await whenCanvasIsReady();
    if (!isStopped) followLink(url, targets);
  };
  const followLaunch = async () => {
    const [url] = await Promise.all([getInitialDeepLink(), whenCanvasIsReady()]);
    if (isStopped || isLaunchLinkUsed) return;
    isLaunchLinkUsed = true;
    if (url) followLink(url, targets);
  };
  void followLaunch();
  const subscription = addDeepLinkListener((url) => void follow(url));
  return () => {
    isStopped = true;
    subscription.remove();
  };
}
