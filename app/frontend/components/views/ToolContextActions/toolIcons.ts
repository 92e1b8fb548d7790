/*
 * Chooses the icon of the badge beside the tool pills.
 */
import { __iconData as guideIcon } from 'lucide-react-native/icons/drafting-compass';
import { MODES, TOOL_ENTRIES } from '../Puck/entries';

export { guideIcon };

const drawIcon = MODES[0].icon;
/**
 * Entries not named here, and an index without an entry, get the first mode's icon.
 */
const BADGED = new Set(['pan', 'text', 'select', 'nudge']);

/** By the puck's active entry: the tool in hand. */
export function activeToolIcon(index: number) {
  const entry = TOOL_ENTRIES[index];
  if (entry?.key === 'collab') return guideIcon;
  return entry && BADGED.has(entry.key) ? entry.icon : drawIcon;
}
