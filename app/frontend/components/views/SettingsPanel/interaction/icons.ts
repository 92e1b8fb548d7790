/** One icon for each thing that a touch or a button can do. */
import { __iconData as compass } from 'lucide-react-native/icons/drafting-compass';
import { __iconData as hardMask } from 'lucide-react-native/icons/eraser';
import { __iconData as hand } from 'lucide-react-native/icons/hand';
import { __iconData as lasso } from 'lucide-react-native/icons/lasso';
import { __iconData as layers } from 'lucide-react-native/icons/layers';
import { __iconData as picker } from 'lucide-react-native/icons/mouse-pointer-click';
import { __iconData as pen } from 'lucide-react-native/icons/pen-tool';
import { __iconData as colors } from 'lucide-react-native/icons/pipette';
import { __iconData as tap } from 'lucide-react-native/icons/pointer';
import { __iconData as undo } from 'lucide-react-native/icons/rotate-ccw';
import { __iconData as redo } from 'lucide-react-native/icons/rotate-cw';
import { __iconData as rotate } from 'lucide-react-native/icons/rotate-cw-square';
import { __iconData as zoom } from 'lucide-react-native/icons/scan-search';
import { __iconData as slice } from 'lucide-react-native/icons/scissors';
import { __iconData as inspector } from 'lucide-react-native/icons/search';
import { __iconData as settings } from 'lucide-react-native/icons/settings';
import { __iconData as nudge } from 'lucide-react-native/icons/spline';
import { __iconData as select } from 'lucide-react-native/icons/square-dashed-plus';
import { __iconData as toggle } from 'lucide-react-native/icons/toggle-left';
import { __iconData as nothing } from 'lucide-react-native/icons/x';
import type { IconData } from '#/components/ui/Icon';

/** The eraser with a sparkle. */
const softMask: IconData = { node: [...hardMask.node, ['path', { d: 'M5 2v6M2 5h6' }]] };

/**
 * The keys name what an icon stands for, not what it depicts: `inspector` is a magnifying glass,
 * `colors` a pipette and `toggle` a switch. options.ts refers to these keys alone, so replacing an
 * import above changes that icon in each list that uses it, such as `undo` for both finger taps
 * and stylus buttons. One icon may serve two choices: `select` marks the Rect selection as well as
 * Select All. softMask is built from hardMask's drawing plus one path, so a new eraser changes
 * both. The keys are inferred from this object, so a misspelled one fails type checking.
 */
export const actionIcons = {
  nothing,
  tap,
  picker,
  colors,
  pen,
  hand,
  nudge,
  select,
  lasso,
  undo,
  redo,
  layers,
  inspector,
  toggle,
  rotate,
  zoom,
  compass,
  settings,
  softMask,
  hardMask,
  slice,
};
