/** Life cycle, surface and view. */
import type { VynEngine } from '#/native-package/engineTypes';
import { BUNDLE } from '../../files.ts';
import type { Modules } from '../assemble.ts';
import { tidy } from '../document/geometry.ts';
import { coveredBox } from '../document/nodes.ts';
import { formulaPicture } from '../formulas/picture.ts';
import { isOn } from './convert.ts';

/** A plain path: the script puts "file://" before it. */
const SHIPPED = BUNDLE.replace(/^file:\/\/|\/$/g, '');

export function surfaceCalls(modules: Modules) {
  const { context, tools, boot, screen, workspace } = modules;
  const { drawing, events, view, mode } = context;
  return {
    setOnEvent(listener) {
      events.setListener(listener);
      // Boot hears of it only once the listener is in place, so what it then sends has somewhere
      // to go.
      boot.listenerSet();
    },
    initGLES(width, height) {
      // The size has to be known to the view before the display opens.
      view.setSurface(width, height);
      return modules.openDisplay();
    },
    // The view learns the size even when there is no display yet. The event comes last, so a
    // listener that asks for the render size gets the new one.
    resize(width, height) {
      view.setSurface(width, height);
      screen.display?.resize(width, height);
      events.emit('viewportSizeChanged');
    },
    setDevicePixelRatio(ratio) {
      view.setDpr(ratio);
      // The workspace keeps a copy of its own. It is taken from the view and not from the
      // argument, so the two agree whatever setDpr makes of the ratio.
      workspace.state.dpr = view.dpr;
    },
    getDevicePixelRatio: () => view.dpr,
    setRenderScale(scale) {
      // Written as a negation because NaN fails every comparison: `scale <= 0` would let it
      // through. A scale that is turned away leaves the old one.
      if (!(scale > 0) || !Number.isFinite(scale)) return;
      tools.renderScale = scale;
      view.changed();
    },
    getRenderScale: () => tools.renderScale,
    // Worked out at each call: a view 800 wide at a render scale of 1.5 gives 1200.
    getRenderWidth: () => view.width * tools.renderScale,
    getRenderHeight: () => view.height * tools.renderScale,
    getBundledBrushPacksPath: () => `${SHIPPED}/brushpacks`,
    getBundledMicroTexResPath: () => `${SHIPPED}/formulas`,
    getBundledTexturesPath: () => `${SHIPPED}/textures`,
    // The library behind formulas comes with the first one.
    initTex() {},
    renderLatexPng: formulaPicture,
    setEventForwardedToJs: events.forward,
    setViewStreamLive(on) {
      view.streams = on;
    },
    setProgressiveFill(on) {
      mode.filling = on;
    },
    requestBootRefresh: boot.request,
    isAnyGestureActive: () => (screen.display?.gestureActive ? 1 : 0),
    setFollowFrame(on) {
      tools.followFrame = on;
      modules.overlay.changed();
    },

    getViewPanX: () => view.panX,
    getViewPanY: () => view.panY,
    getViewZoom: () => view.zoom,
    getViewRotation: () => view.rotation,
    setViewTransform: (panX, panY, zoom, rotation) => view.set(panX, panY, zoom, rotation),
    applyRemoteViewport: (width, height, panX, panY, zoom, rotation) =>
      view.follow(width, height, panX, panY, zoom, rotation),
    screenToWorld(surfX, surfY) {
      const { x, y } = view.toCanvas(surfX, surfY);
      // Outside, canvas positions are counted multiplied by the pixel ratio: with a ratio of 2, a
      // canvas point at 10, 4 goes out as "20,8".
      return `${tidy(x * view.dpr)},${tidy(y * view.dpr)}`;
    },
    focusItem(id) {
      // An id whose item is gone leaves the view where it is.
      const node = drawing.get(id);
      if (node) view.bringIntoView(coveredBox(node));
    },
    setViewLocks(zoom, rotation, pan) {
      // The three locks are set together, so a caller who changes one has to send the others too.
      Object.assign(tools, { lockZoom: isOn(zoom), lockRotation: isOn(rotation), lockPan: isOn(pan) });
    },
    setZoomSnap(on) {
      tools.zoomSnap = on;
    },
    setRotationSnap(on) {
      tools.rotationSnap = on;
    },
  } satisfies Partial<VynEngine>;
}
