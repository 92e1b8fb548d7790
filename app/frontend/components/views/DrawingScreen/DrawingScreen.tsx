/*
 * Mounts the library over the canvas while the managerOpen flag in drawingStore is set, and keeps
 * listening for links while it is not. Dialog and peek state live here: the commands get the
 * setters and Library gets the values, so a command shows a dialog by setting state that comes
 * back down as a prop. Opening the flag also switches the system bars and starts the thumbnail and
 * size upkeep. Link targets open or close the library through the same flag.
 */
import { useEffect, useMemo } from 'react';
import { later } from '#/components/ui/later';
import { toast } from '#/components/ui/toast/toast';
import type { ItemDialogMode } from '#/components/views/NewItemDialog';
import { attempt } from '#/lib/drawingDocument/attempt';
import { setSystemBars } from '#/lib/systemActions';
import { whenIdle } from '#/lib/time/whenIdle';
import { useEngine, useVynJsonState } from '#/native-package';
import { drawingStore, findDrawing, useDrawingManagerOpen } from '#/state/drawingStore';
import { storeCanvas } from '#/state/drawings/activeDrawing';
import { backfillVynSizes } from '#/state/drawings/files/sizes';
import { backfillThumbAspects, requestThumbnail } from '#/state/drawings/thumbnails';
import { createLibraryCommands } from './libraryCommands';
import { navigateTo } from './libraryStores';
import { type LinkTargets, startLibraryLinks } from './links';
import { isCanvasShared, openDrawing } from './openDrawing';
import { useLongWork } from './useLongWork';

/**
 * The import sits inside the callback, so this module does not pull in Library's code by itself.
 */
const Library = later(async () => (await import('./Library')).Library);

/** The library of drawings, over the whole window while it is open. Links find their way as long as the canvas is there. */
export function DrawingScreen() {
  const { getEngine } = useEngine();
  const isOpen = useDrawingManagerOpen();
  const [dialogMode, ask] = useVynJsonState<ItemDialogMode | null>('chrome:DrawingManager:dialogMode', null);
  const [peekId, peek] = useVynJsonState<string | null>('chrome:DrawingManager:peekId', null);
  const [peekFolderId, peekFolder] = useVynJsonState<string | null>('chrome:DrawingManager:peekFolderId', null);
  const [busy, work] = useLongWork();
  const commands = useMemo(
    () => createLibraryCommands({ getEngine, work, ask, peek, peekFolder }),
    [getEngine, work, ask, peek, peekFolder],
  );

  useEffect(() => setSystemBars(isOpen ? 'normal' : 'immersive'), [isOpen]);
  // Whoever signs in next starts on the canvas.
  useEffect(() => () => drawingStore.set('managerOpen', false), []);

  useEffect(() => {
    if (!isOpen) return;
    backfillThumbAspects();
    const engine = getEngine();
    // Refreshing a thumbnail, storing the canvas and filling in sizes need an engine; the aspects
    // above do not, so they come before this check.
    if (!engine) return;
    const activeId = drawingStore.get('activeId');
    if (activeId) requestThumbnail(engine, activeId, true);
    // What was just begun is missed in the list. Should the device refuse it, the autosave says so.
    else attempt(() => storeCanvas(engine, true));
    // What whenIdle returns becomes the effect's cleanup, run when the library closes or the
    // screen unmounts.
    return whenIdle(() => void backfillVynSizes(engine));
  }, [isOpen, getEngine]);

  useEffect(() => {
    const targets: LinkTargets = {
      async openDrawing(id) {
        const engine = getEngine();
        const drawing = findDrawing(id);
        // Any page can send a link.
        if (!engine || !drawing || drawing.deletedAt) {
          toast.error("This drawing isn't in your library");
          return;
        }
        // While the canvas is shared the link is dropped without a message, and the library stays
        // as it was.
        if (isCanvasShared()) return;
        // Closed before the wait, so the canvas is in view while the drawing loads. If opening
        // fails, the library stays closed and the toast tells of it.
        drawingStore.set('managerOpen', false);
        try {
          await openDrawing(engine, id);
        } catch (error) {
          console.error('A linked drawing could not be opened', error);
          toast.error("Couldn't open the drawing");
        }
      },
      openFolder(id) {
        drawingStore.set('managerOpen', true);
        navigateTo('folder', id);
      },
      importFile(address) {
        drawingStore.set('managerOpen', true);
        // The name is what follows the last slash: "files/plan" gives "plan". Without a slash
        // lastIndexOf is -1, so the slice starts at 0 and keeps the whole address.
        commands.importFrom(address, address.slice(address.lastIndexOf('/') + 1));
      },
    };
    return startLibraryLinks(targets);
  }, [getEngine, commands]);

  // Must stay below the hooks: React needs them in the same order on each render, and the link
  // effect has to run while the library is closed.
  if (!isOpen) return null;
  return (
    <Library
      commands={commands}
      busy={busy}
      dialogMode={dialogMode}
      onDialogClose={() => ask(null)}
      peekId={peekId}
      onPeekClose={() => peek(null)}
      peekFolderId={peekFolderId}
      onPeekFolderClose={() => peekFolder(null)}
    />
  );
}
