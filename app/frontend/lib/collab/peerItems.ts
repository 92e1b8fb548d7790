/** Items that came from another device of the room. */

/** Outside a room every item is the user's own. */
export const isPeerAppliedItem = (_itemId: number): boolean => false;
