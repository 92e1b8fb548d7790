/** How the engine's items stand on the canvas, as apparatus sees it. */
import { PixelRatio } from 'react-native';
import type { ItemInfo, VynEngine } from '#/native-package';
import { isLabSrc } from './source';

/** Centre, size and turn in world pixels and radians. */
export interface LabItemInfo extends Omit<ItemInfo, 'src' | 'mirrorY' | 'locked' | 'visible' | 'svg'> {
  src: string;
  mirrorY: boolean;
}

/** How a piece is to be drawn: first mirrored left to right, then turned. */
export interface LabPose {
  /** Degrees, 0 to 360. */
  rotation: number;
  flipped: boolean;
}

export function readItemInfo(engine: Partial<VynEngine>, id: number): LabItemInfo | null {
  try {
    const text = engine.getItemInfo?.(id);
    if (!text) return null;
    const info: ItemInfo = JSON.parse(text);
    return { ...info, src: info.src ?? '', mirrorY: info.mirrorY === 1 };
  } catch {
    // As good as gone.
    return null;
  }
}

/** Null also when the item is no apparatus: nobody may then write to it in the name of the labs. */
export function readLabInfo(engine: Partial<VynEngine>, id: number): LabItemInfo | null {
  const info = readItemInfo(engine, id);
  return info && isLabSrc(info.src) ? info : null;
}

export const toDegrees = (radians: number) => (radians * 180) / Math.PI;
export const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
export const wrapDegrees = (degrees: number) => ((degrees % 360) + 360) % 360;

/** A mirror image of the engine's swaps top and bottom: with half a turn it swaps left and right. */
const HALF_TURN = 180;

export const poseAt = (degrees: number, flipped: boolean): LabPose => ({
  rotation: wrapDegrees(Math.round(degrees * 1e4) / 1e4),
  flipped,
});

export const poseOf = ({ rotation, mirrorY }: Pick<LabItemInfo, 'rotation' | 'mirrorY'>): LabPose =>
  poseAt(toDegrees(rotation) + (mirrorY ? HALF_TURN : 0), mirrorY);

export const isSamePose = (a: LabPose, b: LabPose) =>
  a.flipped === b.flipped && Math.abs(a.rotation - b.rotation) < 1e-4;

/** The turn as a person sees it, and back to the engine's. */
export const shownRotation = ({ rotation, mirrorY }: Pick<LabItemInfo, 'rotation' | 'mirrorY'>) =>
  wrapDegrees(toDegrees(rotation) - (mirrorY ? HALF_TURN : 0));
export const engineRotation = (degrees: number, { mirrorY }: Pick<LabItemInfo, 'mirrorY'>) =>
  toRadians(degrees - (mirrorY ? HALF_TURN : 0));

/** World pixels for one unit of a drawing placed at zoom 1. */
export function unitScale(engine: Partial<VynEngine>): number {
  const ratio = engine.getDevicePixelRatio?.();
  return ratio && ratio > 0 ? ratio : PixelRatio.get();
}
