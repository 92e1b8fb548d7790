/** Items that came from another device of the room. */
import { roomTools } from './roomTools';

/** While the engine tells of an item: whether somebody else has made it. */
export const isPeerAppliedItem = (itemId: number): boolean => roomTools()?.isPeerApplied(itemId) ?? false;
