/*
 * Draws the sectors of the brush families, a highlight on the active one and the names along the
 * arcs. It takes no touches itself. The turn does not rotate anything here; it only decides which
 * way each name runs, so that it can be read where the ring rests.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { ArcText } from '#/components/ui/ArcText';
import { StyleSheet, useStyled } from '#/styling';
import type { FamilySector } from './families';
import { arc, BOX, FAMILY_RING, isUpper, middleOf, type Span, sector, shortestTurn } from './geometry';
import { Highlight } from './Highlight';
import { faint, hairline } from './tints';

/** The part of its sector over which a name may run. */
const LABEL_SHARE = 0.92;

/**
 * A span from 0 to 60 gives a middle of 30 and a reach of 27.6, so the name has the arc from 2.4
 * to 57.6.
 */
function labelPath(span: Span, turn: number): string {
  const middle = middleOf(span);
  const reach = ((span.end - span.start) / 2) * LABEL_SHARE;
  // In the lower half the arc runs backwards, or the name would stand on its head. Its letters
  // then point inwards from the line, hence the larger radius.
  return isUpper(middle + turn) ? arc(116, middle - reach, middle + reach) : arc(121, middle + reach, middle - reach);
}

interface FamilyRingProps {
  sectors: readonly FamilySector[];
  activeIndex: number;
  lastIndex: number;
  /** Degrees by which the ring is turned. */
  turn: number;
  scale: number;
}

export const FamilyRing = memo(function FamilyRing({ sectors, activeIndex, lastIndex, turn, scale }: FamilyRingProps) {
  const { prop } = useStyled();
  const fill = prop(faint);
  const line = prop(hairline);
  const plain = prop(({ colors }) => colors['muted-foreground']);
  const onHighlight = prop(({ colors }) => colors['primary-foreground']);
  const active = sectors[activeIndex];
  // Without a previous family the highlight starts from the active one, a turn of 0, and so does
  // not travel.
  const last = sectors[lastIndex] ?? active;
  const size = BOX * scale;
  // Shared by two drawings: the highlight lies between them, over the sectors but under the names.
  const drawing = { width: size, height: size, viewBox: `0 0 ${BOX} ${BOX}`, style: StyleSheet.absoluteFill };
  return (
    <View pointerEvents="none" style={StyleSheet.absoluteFill}>
      <Svg {...drawing}>
        {sectors.map((family) => (
          <Path key={family.name} d={sector(FAMILY_RING, family)} fill={fill} stroke={line} strokeWidth={1} />
        ))}
      </Svg>
      {active && (
        <Highlight
          key={active.name}
          ring={FAMILY_RING}
          span={active}
          size={size}
          from={shortestTurn(middleOf(last) - middleOf(active))}
        />
      )}
      <Svg {...drawing}>
        {sectors.map((family) => (
          <ArcText
            key={family.name}
            path={labelPath(family, turn)}
            text={family.name}
            size={7}
            color={family === active ? onHighlight : plain}
          />
        ))}
      </Svg>
    </View>
  );
});
