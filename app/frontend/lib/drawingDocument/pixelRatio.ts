import type { VynEngine } from '#/native-package';
import type { DrawingDocument } from './document';

/**
 * Items are measured alike on every device, but view, artboard and guide stand at pixels of the device that saved them.
 * A document from a screen of another density gets them where they belong on this one.
 */
export function atOwnRatio(engine: Partial<VynEngine>, document: DrawingDocument): DrawingDocument {
  const { viewport, workspace, overlays } = document;
  const ratio = (engine.getDevicePixelRatio?.() ?? 0) / (workspace?.dpr ?? 0);
  if (!(ratio > 0) || !Number.isFinite(ratio) || ratio === 1) return document;
  const scaled = (value: number | undefined) => (value === undefined ? undefined : value * ratio);
  const { artboard } = workspace;
  const guide = overlays?.guide;
  return {
    ...document,
    viewport: viewport && { ...viewport, panX: viewport.panX * ratio, panY: viewport.panY * ratio },
    workspace: {
      ...workspace,
      artboard: artboard && { ...artboard, x: scaled(artboard.x), y: scaled(artboard.y) },
    },
    overlays: guide && {
      ...overlays,
      guide: { ...guide, originX: guide.originX * ratio, originY: guide.originY * ratio },
    },
  };
}
