/** What a touch means, felt the same everywhere. */
import { performHaptic } from '../systemActions';

/** A wish is granted. */
export const hapticAllowed = () => performHaptic('success');
/** A wish is refused. */
export const hapticDenied = () => performHaptic('warning');
/** A control crosses a point that matters. */
export const hapticTick = () => performHaptic('tick');
/** Something held is given up. */
export const hapticHeavy = () => performHaptic('heavy');
