import { View } from 'react-native';
import { CHROME_GAP, CHROME_INSET, chromeBottomInset } from '#/components/ui/chromeMetrics';
import {
  BP,
  chromeCorners,
  useChromeRect,
  useChromeRectReporter,
  usePhoneStackRow,
  usePhoneStackRows,
  usePuckCorner,
} from '#/state/canvas/chromeGeometry';
import { usePlivex } from '#/styling';
import { LivePill } from '../LivePill/LivePill';

/** Of the speak slider where there is room for it. */
export const SPEAK_W = 136;
const LEAST_SPEAK_W = 80;
/** All else in the row. */
const BESIDE_SLIDER = 262;

/** On narrow windows the live pill has a place of its own, which neither panels nor the keyboard move. */
export function LiveRow() {
  const { settled, insets } = usePlivex();
  const reporter = useChromeRectReporter('live');
  const corners = chromeCorners(usePuckCorner());
  const tools = useChromeRect('tools');
  const row = usePhoneStackRow(usePhoneStackRows().live);
  const besideTools = {
    position: 'absolute',
    bottom: chromeBottomInset(insets) + CHROME_INSET,
    [corners.tools === 'bl' ? 'left' : 'right']: CHROME_INSET + (tools?.w ?? 0) + CHROME_GAP,
    zIndex: 10,
  } as const;
  const hasRoomThere = settled.width >= BP.lg && corners.title !== 'bl';
  return (
    <View {...reporter} pointerEvents="box-none" style={hasRoomThere ? besideTools : row.style}>
      {hasRoomThere ? (
        <LivePill speakW={SPEAK_W} />
      ) : (
        <LivePill
          speakW={Math.max(LEAST_SPEAK_W, Math.min(SPEAK_W, settled.width - BESIDE_SLIDER))}
          fillW={row.width}
        />
      )}
    </View>
  );
}
