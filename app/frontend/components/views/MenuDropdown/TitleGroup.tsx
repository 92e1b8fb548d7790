/*
 * Shows the menu button and the open drawing's name in one block, with the people beside it if
 * asked. Below the 'xl' breakpoint the row takes its position from the shared phone stack; above
 * it, it stands at the left of the upper or lower edge. The block's rectangle is reported as
 * 'title', so that other chrome can keep clear of it. The name is read in a component of its own,
 * so a save does not render the whole group.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Block, BlockSep } from '#/components/ui/Block';
import { CHROME_GAP, CHROME_INSET } from '#/components/ui/chromeMetrics';
import { Text } from '#/components/ui/Text';
import { useChromeRectReporter, usePhoneStackRow, usePhoneStackRows } from '#/state/canvas/chromeGeometry';
import { useActiveDrawingId, useDrawings } from '#/state/drawingStore';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { DocState } from './DocState';
import { PeoplePill } from './PeoplePill';
import { RetractingGroup, useEdges } from './RetractingGroup';

interface TitleGroupProps {
  atBottom: boolean;
  withPeople: boolean;
  /** The menu button. */
  children: ReactNode;
}

/** Apart from the rest of the bar, which stays as it is when the drawing is saved. */
function DrawingTitle({ isCompact }: { isCompact: boolean }) {
  const styled = useStyled();
  const activeId = useActiveDrawingId();
  // Undefined while no drawing is open or the list does not hold it yet; the name then falls back
  // to 'Untitled'.
  const drawing = useDrawings().find(({ id }) => id === activeId);
  return (
    <View style={styles.title}>
      <Text numberOfLines={1} style={styled([styles.name, { maxWidth: isCompact ? 88 : 160 }])}>
        {drawing?.name ?? 'Untitled'}
      </Text>
      <DocState updatedAt={drawing?.updatedAt} />
    </View>
  );
}

/** The menu, and which drawing this is. */
export function TitleGroup({ atBottom, withPeople, children }: TitleGroupProps) {
  const isCompact = usePlivex().breakpoint.down('xl');
  const reporter = useChromeRectReporter('title');
  // Called in wide windows too, because hooks must run in the same order on each render; the style
  // is used in compact ones.
  const phoneRow = usePhoneStackRow(usePhoneStackRows().title);
  // Holds either a `top` or a `bottom`, never both, so spreading it pins the row to one edge
  // without stretching it.
  const edge = useEdges()[atBottom ? 'bottom' : 'top'];
  // Growing makes sense just in the compact row and with people in it: the inner row and the pill
  // then take up the spare width together.
  const fill = isCompact && withPeople;
  return (
    <RetractingGroup atBottom={atBottom}>
      <View
        pointerEvents="box-none"
        style={[styles.row, isCompact ? phoneRow.style : { position: 'absolute', left: CHROME_INSET, ...edge }]}
      >
        <View {...reporter} pointerEvents="box-none" style={[styles.row, styles.shrinks, fill && styles.grows]}>
          <Block seg style={styles.shrinks}>
            {children}
            <BlockSep />
            <DrawingTitle isCompact={isCompact} />
          </Block>
          {withPeople && <PeoplePill fill={fill} />}
        </View>
      </View>
    </RetractingGroup>
  );
}

/**
 * A long name must be able to give way, so `shrinks` is set on the row and its block, and `title`
 * carries the same `flexShrink`.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: CHROME_GAP },
  shrinks: { flexShrink: 1 },
  grows: { flexGrow: 1 },
  title: { flexShrink: 1, justifyContent: 'center', paddingHorizontal: 4 },
  name: ({ theme }) => ({ fontSize: theme.fontSize.sm, lineHeight: 15, fontWeight: theme.fontWeight.semibold }),
});
