export interface HostRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

let rect: HostRect | undefined;

/** Remembers where the overlay host stands in the window, in dp. A host not laid out yet changes nothing. */
export function reportPortalHostRect(x: number, y: number, width: number, height: number) {
  if (width > 0 && height > 0) rect = { x, y, width, height };
}

/** Overlays take their anchors in window coordinates and subtract the host's place. */
export const getPortalHostRect = (): HostRect | undefined => rect;
