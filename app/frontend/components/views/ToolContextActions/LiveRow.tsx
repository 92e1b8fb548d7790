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
      <LivePill />
    </View>
  );
}
