import { __iconData as guideIcon } from 'lucide-react-native/icons/drafting-compass';
import { __iconData as panIcon } from 'lucide-react-native/icons/hand';
import { __iconData as nudgeIcon } from 'lucide-react-native/icons/magnet';
import { __iconData as drawIcon } from 'lucide-react-native/icons/pencil';
import { __iconData as selectIcon } from 'lucide-react-native/icons/square-dashed-mouse-pointer';
import { __iconData as textIcon } from 'lucide-react-native/icons/type';

export { drawIcon, guideIcon, nudgeIcon, panIcon, selectIcon, textIcon };

/** By the puck's active entry. */
const ACTIVE_TOOL_ICONS = [panIcon, textIcon, selectIcon, guideIcon, nudgeIcon];

export const activeToolIcon = (index: number) => ACTIVE_TOOL_ICONS[index] ?? drawIcon;
