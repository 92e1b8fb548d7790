/** What stands on the puck's inner rings. */
import { __iconData as brushIcon } from 'lucide-react-native/icons/brush';
import { __iconData as eraserIcon } from 'lucide-react-native/icons/eraser';
import { __iconData as moveIcon } from 'lucide-react-native/icons/move';
import { __iconData as pencilIcon } from 'lucide-react-native/icons/pencil';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as extensionsIcon } from 'lucide-react-native/icons/puzzle';
import { __iconData as nudgeIcon } from 'lucide-react-native/icons/spline-pointer';
import { __iconData as selectionIcon } from 'lucide-react-native/icons/square-dashed-mouse-pointer';
import { __iconData as textIcon } from 'lucide-react-native/icons/type';
import { __iconData as undoIcon } from 'lucide-react-native/icons/undo-2';
import { __iconData as peopleIcon } from 'lucide-react-native/icons/users';
import { __iconData as toolsIcon } from 'lucide-react-native/icons/wrench';
import type { IconData } from '#/components/ui/Icon';
import type { PuckSlot } from '#/state/puckStore';
import { configOf, ERASER_SLOT, slotLabel } from './brushSlots';

/**
 * The place in the list matters as much as the key: `toolIndexAt` turns an angle into an index.
 */
export interface RingEntry {
  key: string;
  label: string;
  icon: IconData;
  /** Not turned with its place: a plus that stands askew would read as a cross. */
  upright?: boolean;
}

export type PuckMode = 'draw' | 'tools';

export const MODES: readonly (RingEntry & { key: PuckMode })[] = [
  { key: 'draw', label: 'Draw', icon: pencilIcon },
  { key: 'tools', label: 'Tools', icon: toolsIcon },
];

/**
 * Closes both rings, so undo is at index 6 and redo at 7, whether six tools or five brushes and
 * the eraser come before them.
 */
const HISTORY: readonly RingEntry[] = [
  { key: 'undo', label: 'Undo', icon: undoIcon },
  { key: 'redo', label: 'Redo', icon: undoIcon },
];

/**
 * Eight entries, since the ring has eight places of 45 degrees. The first spans 247.5 to 292.5, so
 * Pan stands straight up at 270 and the others follow clockwise; a ninth would have no place.
 */
export const TOOL_ENTRIES: readonly RingEntry[] = [
  { key: 'pan', label: 'Pan', icon: moveIcon },
  { key: 'text', label: 'Text', icon: textIcon },
  { key: 'select', label: 'Select', icon: selectionIcon },
  { key: 'collab', label: 'Collab', icon: peopleIcon },
  { key: 'nudge', label: 'Nudge', icon: nudgeIcon },
  { key: 'extensions', label: 'Extensions', icon: extensionsIcon },
  ...HISTORY,
];
/**
 * -1 for a key that is not on the tools ring, such as `eraser`.
 */
export const toolIndexOf = (key: string) => TOOL_ENTRIES.findIndex((entry) => entry.key === key);

/** The ring's entries while drawing: what each slot holds. */
export const drawEntries = (slots: readonly PuckSlot[]): RingEntry[] => [
  ...Array.from({ length: ERASER_SLOT }, (_, n) => {
    // `slots` may be shorter than the ring: a missing slot 2 still gives the key `brush3` and the
    // label "Brush 3".
    const entry = { key: `brush${n + 1}`, label: slotLabel(n, slots[n]) };
    // A slot with a brush id but no remembered settings counts as empty too, and gets the plus.
    return configOf(slots[n]) ? { ...entry, icon: brushIcon } : { ...entry, icon: plusIcon, upright: true };
  }),
  { key: 'eraser', label: slotLabel(ERASER_SLOT, slots[ERASER_SLOT]), icon: eraserIcon },
  ...HISTORY,
];
