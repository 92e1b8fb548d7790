/** A text on its way to the other devices of a room. */
export interface WireText {
  id: string;
  kind: 'text';
  html: string;
  /** dp on the canvas. */
  x: number;
  y: number;
  fontSize: number;
  /** 0 to 1. */
  r: number;
  g: number;
  b: number;
  a: number;
  fontFamily: string;
}

/** The connection to a room. */
export interface CollabHub {
  /** A preview while it is typed; nobody waits for a reply. */
  textTyping(textId: string, text: WireText): Promise<unknown>;
  textFinalized(textId: string, text: WireText): Promise<unknown>;
  textRemoved(textId: string): Promise<unknown>;
}
