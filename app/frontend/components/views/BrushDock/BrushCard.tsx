/*
 * Draws one brush as a button: its preview in a circle with a flat bottom, and its name on an arc.
 * The circle is made of views, as the preview is one, while the outline and the name are drawn in
 * an Svg laid over them. Both layers take their measures from geo and must describe the same
 * shape, or the preview would show outside its outline.
 */
import { __iconData as sliceIcon } from 'lucide-react-native/icons/slice';
import { useEffect } from 'react';
import { Pressable, View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { ArcText } from '#/components/ui/ArcText';
import { Icon } from '#/components/ui/Icon';
import type { BrushRow } from '#/lib/brushCatalog';
import { VynBrushPreview } from '#/native-package';
import { requestBrushPreview } from '#/state/brushes/brushPreviews';
import { StyleSheet, useStyled } from '#/styling';
import { BRUSH_CARD_DIMS, type CardGeometry, FLAT_FRAC, flatBottomCircle, nameArc } from './cardGeometry';
import { isSliceBrush } from './dockRules';

interface BrushCardProps {
  brush: BrushRow;
  displayName: string;
  active: boolean;
  onPick(brushId: string): void;
  geo: CardGeometry;
}

export function BrushCard({ brush, displayName, active, onPick, geo }: BrushCardProps) {
  const styled = useStyled();
  const { S, R, cx, cy, nameBand, flatY, cardH, nameR } = geo;
  // At flatY the circle reaches sqrt(R² - (flatY - cy)²) to either side of its middle. With R = 50
  // and flatY 30 below cy that is 40, so the window's side lies 10 further out, and these 10 are
  // added to flatCorner. flatY must lie within R of cy, or the root is NaN.
  const { flatCorner } = BRUSH_CARD_DIMS;
  // As round as the outline where the flat bottom meets the circle.
  const bottomRadius = flatCorner + R - Math.sqrt(R ** 2 - (flatY - cy) ** 2);
  // Cuts off at flatY the full circle that lies inside it.
  const window = {
    left: cx - R,
    top: nameBand,
    width: 2 * R,
    height: flatY - nameBand,
    borderBottomLeftRadius: bottomRadius,
    borderBottomRightRadius: bottomRadius,
  };
  // Runs again for another brush, not when the card is redrawn as active.
  useEffect(() => {
    void requestBrushPreview(brush.id);
  }, [brush.id]);
  return (
    <Pressable
      role="button"
      accessibilityLabel={brush.name}
      aria-selected={active}
      onPress={() => onPick(brush.id)}
      style={{ width: S, height: cardH }}
    >
      <View style={[styles.window, window]}>
        <View style={styled([styles.circle, active && styles.activeCircle, { width: 2 * R, height: 2 * R }])}>
          {isSliceBrush(brush) ? (
            // It leaves no ink that a picture could show.
            <View style={[styles.glyph, { height: window.height }]}>
              <Icon as={sliceIcon} size={26} color={({ colors }) => colors['muted-foreground']} />
            </View>
          ) : (
            <VynBrushPreview brushId={brush.id} style={StyleSheet.absoluteFill} />
          )}
        </View>
      </View>
      <Svg width={S} height={cardH} pointerEvents="none" style={styles.drawing}>
        <Path
          d={flatBottomCircle(cx, cy, R, FLAT_FRAC, flatCorner)}
          fill="none"
          stroke={styled.prop(({ colors }) => colors[active ? 'active-foreground' : 'border'])}
          strokeWidth={active ? 1.5 : 1}
        />
        <ArcText
          path={nameArc(cx, cy, nameR)}
          {...fitName(displayName.toUpperCase())}
          color={styled.prop(({ colors }) => colors[active ? 'active-foreground' : 'text'])}
        />
      </Svg>
    </Pressable>
  );
}

/** Letters of full size on the arc. */
const ROOM = 14;
const LEAST_SIZE = 0.7;

/** Long names are set smaller, the longest are cut short. */
function fitName(name: string) {
  // Up to 14 letters keep full size, and so does an empty name, where the division gives Infinity.
  // 16 letters are set at 0.875, and 25 stop at 0.7.
  const part = Math.max(LEAST_SIZE, Math.min(1, ROOM / name.length));
  // Smaller letters leave room for more: 14 / 0.7 is 20, so a name of 25 letters keeps at most 19
  // and ends in the ellipsis.
  const room = Math.floor(ROOM / part);
  return {
    text: name.length > room ? `${name.slice(0, room - 1).trimEnd()}…` : name,
    size: part * BRUSH_CARD_DIMS.fName,
    spacing: part * BRUSH_CARD_DIMS.nameSpacing,
  };
}

const styles = StyleSheet.create({
  window: { position: 'absolute', overflow: 'hidden' },
  circle: ({ colors }) => ({ borderRadius: 9999, overflow: 'hidden', backgroundColor: colors.muted }),
  // Comes after circle in the style list, so its background wins.
  activeCircle: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  glyph: { alignItems: 'center', justifyContent: 'center' },
  drawing: { position: 'absolute', overflow: 'visible' },
});
