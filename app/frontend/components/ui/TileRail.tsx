import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { type LayoutChangeEvent, ScrollView } from 'react-native';
import { StyleSheet, useStyled } from '#/styling';
import { settingsStyles, TILE_STEP } from './settingsStyles';

interface TileRailProps {
  /** The place of the chosen tile, from 0; −1 = none. */
  chosen: number;
  disabled?: boolean;
  children: ReactNode;
}

/** Round tiles that scroll sideways, up to the edges of their panel. The chosen one comes into sight. */
export function TileRail({ chosen, disabled = false, children }: TileRailProps) {
  const styled = useStyled();
  const rail = useRef<ScrollView>(null);
  const view = useRef({ start: 0, width: 0 });

  const showChosen = useEffectEvent((animated: boolean) => {
    const { start, width } = view.current;
    const place = chosen * TILE_STEP;
    if (chosen < 0 || width === 0 || (place >= start && place + TILE_STEP <= start + width)) return;
    const x = Math.max(0, place + TILE_STEP / 2 - width / 2);
    rail.current?.scrollTo({ x, animated });
    // The rail tells it late, and another tile may be chosen before.
    view.current.start = x;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs when another tile is chosen
  useEffect(() => showChosen(true), [chosen]);
  const onLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    view.current.width = layout.width;
    showChosen(false);
  };

  return (
    <ScrollView
      ref={rail}
      onLayout={onLayout}
      onScroll={({ nativeEvent: { contentOffset } }) => {
        view.current.start = contentOffset.x;
      }}
      scrollEventThrottle={100}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      scrollEnabled={!disabled}
      style={styled([settingsStyles.tileRailBleed, disabled && styles.faded])}
      contentContainerStyle={styled(settingsStyles.tileRail)}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ faded: { opacity: 0.4 } });
