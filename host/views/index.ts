/** The native view classes of this phone. */
import { View } from 'react-native';
import { registerNativeView } from '../nativeViews';
import { VynAccordion } from './VynAccordion';
import { VynAnimatedView } from './VynAnimatedView';
import { VynBind } from './VynBind';
import { VynBlurView } from './VynBlurView';
import { VynGestureHandler } from './VynGestureHandler';
import { VynKeyboard } from './VynKeyboard';
import { VynLiquidGlass } from './VynLiquidGlass';
import { VynLottie } from './VynLottie';
import { VynBrushPreview, VynLayerThumb } from './VynPicture';
import { VynSurface } from './VynSurface';
import { VynSwatches } from './VynSwatches';
import { VynSwipeable } from './VynSwipeable';
import { VynTable } from './VynTable';
import { VynTiming } from './VynTiming';
import { VynVideoTrack } from './VynVideoTrack';
import { VynWebView } from './VynWebView';
import { VynWheel } from './VynWheel';

/**
 * The keys are the names the views get registered under. With the shorthand entries the imported
 * name is that key, so renaming an import changes the registered name as well.
 */
const views = {
  VynAccordion,
  VynAnimatedView,
  VynBind,
  VynBlurView,
  VynBrushPreview,
  VynGestureHandler,
  VynKeyboard,
  VynLayerThumb,
  VynLiquidGlass,
  VynLottie,
  VynSurface,
  VynSwatches,
  VynSwipeable,
  VynTable,
  VynTiming,
  VynVideoTrack,
  VynWebView,
  VynWheel,
  // No screen uses these.
  VynCamera: View,
  VynLayerList: View,
  VynLayoutTransition: View,
  VynShadow: View,
};

// Runs while the module loads. Nothing is exported, so it has to be imported for this effect
// alone, and a name can't be found through the registry until that import has run.
for (const [name, view] of Object.entries(views)) registerNativeView(name, view);
