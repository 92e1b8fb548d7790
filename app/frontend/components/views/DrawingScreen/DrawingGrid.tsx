/*
 * Lays drawings out as square tiles in a scrolling list, with a header above and a replacement
 * when there are none. The tile size follows from the width and the column count, and
 * drawingCommon supplies the props of each tile.
 */
import { LegendList } from '@legendapp/list/react-native';
import type { ReactElement } from 'react';
import type { DrawingMeta } from '#/state/drawingStore';
import { DrawingTile } from './DrawingTile';
import type { DrawingItemProps } from './itemProps';
import { LIST_PAD } from './layout';

const GAP = 10;
/** The list puts half a gap on either side of each column. */
const PAD = LIST_PAD - GAP / 2;

interface DrawingGridProps {
  drawings: DrawingMeta[];
  columns: number;
  width: number;
  header: ReactElement;
  empty: ReactElement;
  drawingCommon(drawing: DrawingMeta): DrawingItemProps;
}

/** Draws only the tiles near the window. */
export function DrawingGrid({ drawings, columns, width, header, empty, drawingCommon }: DrawingGridProps) {
  // With LIST_PAD at 15, PAD is 10, and two columns in 420 give (420 - 20) / 2 - 10 = 190.
  const side = (width - 2 * PAD) / columns - GAP;
  // A new drawingCommon redraws the tiles through extraData. Tiles are recycled, so state kept
  // inside one would turn up under another drawing.
  return (
    <LegendList
      data={drawings}
      extraData={drawingCommon}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <DrawingTile {...drawingCommon(item)} />}
      numColumns={columns}
      columnWrapperStyle={{ gap: GAP }}
      getFixedItemSize={() => side}
      recycleItems
      ListHeaderComponent={header}
      ListHeaderComponentStyle={{ marginLeft: -PAD, marginRight: -PAD }}
      ListEmptyComponent={empty}
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flex: 1 }}
      contentContainerStyle={{ paddingLeft: PAD, paddingRight: PAD, paddingBottom: 24 }}
    />
  );
}
