/** The precision guide that lies over the canvas. */
import { isBearable } from '#/native-package/bearable';
import type { Overlays } from '#/native-package/engineTypes';

export type Guide = Overlays['guide'];
export type GuideState = ReturnType<typeof createGuide>;

/**
 * Nobody else holds the object made here at first, and `set` changes it in place, so whoever has
 * `overlays` sees each accepted change.
 */
export function createGuide(report: (event: 'guideChanged' | 'guideVisibleChanged') => void) {
  const overlays: Overlays = {
    guide: {
      visible: false,
      originX: 0,
      originY: 0,
      rotation: 0,
      radius1: 120,
      radius2: 200,
      viewScale: 1,
      sectorStart: 0,
      sectorEnd: 90,
      showRuler: true,
      showProtractor: true,
      showCrosshair: true,
      showRadii: false,
      showChord: false,
      showArc: false,
      showCircle1: false,
      showCircle2: false,
      showEllipse: false,
      showRect: false,
      autoColor: true,
    },
    copic: { visible: false },
    knob: { visible: false },
  };

  return {
    overlays,
    set(fields: Partial<Guide>) {
      // The zeros stand in for fields not given, so that a partial update passes the sign check.
      // They are not stored: only `fields` is merged.
      const { radius1 = 0, radius2 = 0, viewScale = 0 } = fields;
      // One bad field refuses the whole update, silently: radii of -5 and 10 have the minimum -5,
      // so the 10 is dropped too.
      if (!isBearable(fields) || Math.min(radius1, radius2, viewScale) < 0) return;
      Object.assign(overlays.guide, fields);
      report('guideChanged');
      if (fields.visible !== undefined) report('guideVisibleChanged');
    },
  };
}
