/** How long a finger rests on a tile, a row or the table's header before their menu opens. */
export const HOLD_MS = 420;
/** A press of this length is no tap any more. */
export const TAP_MS = 380;

/** Press handlers for what has a menu too: whoever lets go before it opens does nothing. */
export const tap = (onPress: () => void) => ({ onPress, delayLongPress: TAP_MS, onLongPress: () => {} });
