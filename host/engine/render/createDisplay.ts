/** The drawing side of one engine: its canvases in the mounted surface, and the gestures that touch them. */

import type { Item } from '#/native-package/engineTypes';
import { currentSurface, onSurface } from '../../views/surface.ts';
import { createExporter } from '../export/exporter.ts';
import { createLayerThumbnails } from '../export/layerThumbnails.ts';
import { areFormulasComing, onFormulas } from '../formulas/formulas.ts';
import { createGuideFinder } from '../input/dragGuide.ts';
import { createGestures } from '../input/gestures.ts';
import type { Core, Display, Inker } from '../model.ts';
import { forgetLayouts } from '../text/layout.ts';
import { createBackdrop } from './backdrop.ts';
import { createPictures } from './decodedPictures.ts';
import { FILL } from './frame.ts';
import { createOverlay } from './overlay.ts';
import { createOverview } from './overview.ts';
import { createPace } from './pace.ts';
import { createLeafPainter } from './paintItem.ts';
import { createPeerInk } from './peerInk.ts';
import { createPreviews } from './previews.ts';
import { createScreen } from './screen.ts';
import { makeSpare } from './tilePicture.ts';
import { createWetInk } from './wetInk.ts';

/** Whether the fingers have let go, ms. */
const ASK_AGAIN = 30;

/**
 * Builds the canvases and wires the painters together. Changes from content, view and overlay end
 * in invalidate, which asks for one frame; the frame shows what is ready and then plans work,
 * which paints what is missing in slices until nothing is left. The parts refer to each other
 * through callbacks, some to constants declared further down, so those callbacks must not run
 * while the display is still being built.
 */
export function createDisplay(core: Core, inker: Inker, surface = currentSurface()): Display {
  if (!surface) throw new Error('No surface is mounted');
  const stage = document.createElement('div');
  // Ink and overlays never catch a touch: the host element does.
  stage.style.cssText = `${FILL};overflow:hidden;pointer-events:none;contain:strict`;
  const picture = stage.appendChild(document.createElement('canvas'));
  picture.style.cssText = FILL;
  const inkHolder = stage.appendChild(document.createElement('div'));
  inkHolder.style.cssText = FILL;
  surface.canvasHost.append(stage);

  // Shared with the previews. Items in it are left out when tiles look for what to paint, through
  // `isElsewhere`.
  const lifted = new Set<Item>();
  // A picture that has been decoded is treated as damage to its node's box, so it takes the same
  // way to the screen as an edit. The last function tells whether a node is still the one in the
  // content and in sight.
  const pictures = createPictures(
    core.pictures,
    (nodes) => {
      for (const node of nodes) contentChanged({ type: 'damaged', layer: node.layer, box: node.bounds });
    },
    (node) => core.content.get(node.id) === node && screen.rectOf(node.bounds) !== null,
  );
  const paintLeaf = createLeafPainter(inker, pictures, core.shelf);
  const backdrop = createBackdrop(core, () => {
    screen.backdropChanged();
    invalidate();
  });
  const tools = {
    content: core.content,
    paintLeaf,
    paintBackdrop: backdrop.paint,
    isPlain: backdrop.isPlain,
    isElsewhere: (id: Item) => lifted.has(id) || peers.has(id),
  };
  const overview = createOverview(core.content, paintLeaf);
  const thumbnails = createLayerThumbnails(core.content, core.view, paintLeaf, pictures);
  // The arrow calls sketch on the backdrop itself, because sketch needs `this` to reach paint.
  const screen = createScreen(core, picture, tools, overview, (...what) => backdrop.sketch(...what), invalidate);
  const ink = createWetInk(core, inker, inkHolder, screen);
  const peers = createPeerInk(core, inker, screen, invalidate);
  const previews = createPreviews(core, paintLeaf, screen, lifted);
  const overlay = createOverlay(core, stage, () => screen.frame, invalidate);
  const exporter = createExporter(core, { inker, paintLeaf, backdrop, pictures, screen });
  const gestures = createGestures(core, surface.canvasHost, {
    ink,
    overlay,
    pickColor,
    thickness: inker.thickness,
    invalidate,
  });

  // A timer would wait at least 4 ms between two slices.
  const turn = new MessageChannel();
  turn.port2.onmessage = work;
  let closed = false;
  let frameDue = false;
  let workDue = false;
  /** New pictures for a view that moves under the fingers; begun, they are finished. */
  const renewal = createPace(() => core.tools.rates.viewport);
  // True from an unfinished slice until the work is done. It lifts the pause, so a renewal that
  // has begun isn't held up halfway.
  let isRenewing = false;
  let waiting: (() => void)[] = [];
  /** A picture to be taken once the canvas is at rest. */
  let capture: (() => void) | null = null;

  function invalidate() {
    if (frameDue || closed) return;
    frameDue = true;
    requestAnimationFrame(drawFrame);
  }

  function drawFrame() {
    // Cleared before drawing, so that an invalidate from within this frame gets a frame of its
    // own.
    frameDue = false;
    if (closed) return;
    peers.update(ink.ink !== null);
    // The screen comes before the wet ink, which is told how the presenting went.
    const sharp = screen.present();
    ink.presented(sharp);
    overlay.draw();
    planWork();
  }

  // At most one slice is planned at a time, and a later call doesn't bring it forward. The longer
  // wait counts: a pause of 30 with `restsIn` at 10 waits 30 ms. Without any wait a message starts
  // the work.
  function planWork(pause = 0) {
    if (workDue || closed) return;
    workDue = true;
    const wait = Math.max(pause, screen.restsIn);
    if (wait > 0) setTimeout(work, wait);
    else turn.port1.postMessage(null);
  }

  /** Milliseconds for which a held view is only shifted and scaled. */
  function pauseOfHeldView(): number {
    if (!core.view.isHeld) return 0;
    // No pace to follow here: the work just looks again every 30 ms until the snapshot or the hold
    // is over.
    if (core.tools.snapshot) return ASK_AGAIN;
    return isRenewing ? 0 : renewal.wait();
  }

  /** Paints what is missing; between two slices frames and touches have their turn. */
  function work() {
    workDue = false;
    if (closed) return;
    const pause = pauseOfHeldView();
    if (pause > 0) return planWork(pause);
    const done = screen.work(gestures.touched);
    isRenewing = !done;
    if (done) renewal.took();
    // A frame comes first if the screen is outdated; drawFrame then plans the next slice itself.
    if (screen.outdated) invalidate();
    else if (!done) planWork();
    else {
      void tellSettled();
      // Captures and work ahead wait until nothing touches the surface. This return plans nothing,
      // so the next slice comes with the next frame or plan.
      if (gestures.touched) return;
      capture?.();
      capture = null;
      // Spare pictures are made only once `workAhead` has nothing left, and the ink prepares last.
      // Then the loop ends until something invalidates.
      if (screen.workAhead() && makeSpare()) ink.prepare();
      else planWork();
    }
  }

  async function tellSettled() {
    if (waiting.length === 0) return;
    const settled = waiting;
    // Emptied before the await: whoever asks in the meantime waits for the next time the work is
    // done.
    waiting = [];
    await pictures.settled();
    for (const each of settled) each();
  }

  function contentChanged(change: Parameters<typeof screen.contentChanged>[0]) {
    // A stroke that only grew concerns the peers' ink alone; overview, thumbnails and tiles are
    // left as they are.
    if (change.type === 'grown') {
      peers.grew(change.stroke, change.count);
      return;
    }
    // Another drawing, perhaps.
    if (change.type === 'reset') captureAgain = null;
    overview.contentChanged(change);
    thumbnails.contentChanged(change);
    screen.contentChanged(peers.forPictures(change));
    // What is selected may have another size now, and its frame with it.
    if (core.selection.length > 0) overlay.outdated();
    invalidate();
  }

  function pickColor(x: number, y: number): [number, number, number] {
    const scale = core.tools.renderScale;
    const pixel = document.createElement('canvas');
    pixel.width = pixel.height = 1;
    const context = pixel.getContext('2d', { willReadFrequently: true })!;
    // Shifts the canvas so that the wanted pixel falls on the only one of the small canvas. For x
    // = 10.4 at scale 2 that is pixel 20, drawn at -20.
    context.drawImage(picture, -Math.floor(x * scale), -Math.floor(y * scale));
    const [r, g, b] = context.getImageData(0, 0, 1, 1).data;
    return [r / 255, g / 255, b / 255];
  }

  function fitCanvas() {
    const width = Math.max(1, Math.round(core.view.width * core.tools.renderScale));
    const height = Math.max(1, Math.round(core.view.height * core.tools.renderScale));
    // Compared first, because setting a canvas size clears it even when the size is the same. The
    // lower bound of 1 keeps a view without extent from making an empty canvas.
    if (picture.width !== width || picture.height !== height) screen.resize(width, height);
  }

  /** Fonts, or the library behind formulas: texts take other room than before. */
  const fontsArrived = () => {
    forgetLayouts();
    core.fontsArrived();
  };
  document.fonts.addEventListener('loadingdone', fontsArrived);

  /** For the last picture in a file, while it shows formulas as they are written. */
  let captureAgain: (() => void) | null = null;
  const formulasArrived = () => {
    fontsArrived();
    captureAgain?.();
    if (!areFormulasComing()) captureAgain = null;
  };

  const findGuide = createGuideFinder(core);
  const removers = [
    () => document.fonts.removeEventListener('loadingdone', fontsArrived),
    onFormulas(formulasArrived),
    core.content.subscribe(contentChanged),
    onSurface(({ canvasHost, scale, width, height }) => {
      // Reports about other surfaces are ignored.
      if (canvasHost === surface.canvasHost) core.moveToDensity(scale, width, height);
    }),
    core.view.subscribe(() => {
      // The size is settled first, so that screen and ink handle the moved view with the new
      // canvas.
      fitCanvas();
      screen.viewMoved();
      ink.viewMoved();
      overlay.outdated();
      invalidate();
    }),
    core.onOverlayChange(() => {
      fitCanvas();
      findGuide();
      backdrop.check();
      previews.update();
      overlay.outdated();
      invalidate();
    }),
  ];
  fitCanvas();
  invalidate();

  return {
    resize() {
      fitCanvas();
      invalidate();
    },
    refresh(settled) {
      // Called after the work is done and the pictures have settled; the invalidate below makes
      // sure that a round of work follows.
      if (settled) waiting.push(settled);
      invalidate();
    },
    capture(path, scale) {
      // While formulas are still coming the same capture is kept, to be repeated when they arrive.
      // A capture without any coming drops an older one.
      captureAgain = areFormulasComing() ? () => exporter.capture(path, scale) : null;
      return exporter.capture(path, scale);
    },
    captureSoon(path, scale) {
      // A page that nobody sees draws no more frames, and may end.
      if (document.hidden) return exporter.captureSoon(path, scale);
      // Taken by work once all is painted and no finger is down. A later call replaces one that
      // still waits.
      capture = () => exporter.captureSoon(path, scale);
      invalidate();
      return true;
    },
    thumbnail: thumbnails.make,
    export: exporter.export,
    cancelExport: exporter.cancel,
    get gestureActive() {
      return gestures.active;
    },
    takeBack: gestures.takeBack,
    get activeStroke() {
      return ink.ink;
    },
    dispose() {
      // Set first: frames, timers and messages already on their way see it and do nothing.
      closed = true;
      turn.port1.close();
      gestures.dispose();
      exporter.cancel();
      pictures.dispose();
      peers.dispose();
      for (const remove of removers) remove();
      stage.remove();
    },
  };
}
