/** How the library divides the window. */
import { useTokenDerived } from '#/styling';
import { useRailCollapsed } from './libraryStores';

export const RAIL_WIDTH = 320;
export const RAIL_COLLAPSED_WIDTH = 76;
/** Beside the list, on either side. */
export const LIST_PAD = 12;

const TILE_WIDTH = 190;

/** Phones have no rail, tablets a strip of icons, wide windows the whole of it. */
export type LibraryLayout = 'phone' | 'strip' | 'docked';

export function useLibraryLayout() {
  const isCollapsed = useRailCollapsed();
  const layout = useTokenDerived(({ breakpoint }): LibraryLayout => {
    if (breakpoint.down('xl')) return 'phone';
    return breakpoint.down('2xl') ? 'strip' : 'docked';
  });
  const full = isCollapsed ? RAIL_COLLAPSED_WIDTH : RAIL_WIDTH;
  const railWidth = { phone: 0, strip: RAIL_COLLAPSED_WIDTH, docked: full }[layout];
  const listWidth = useTokenDerived(({ width }) => width - railWidth);
  const columns = Math.max(2, Math.min(6, Math.floor((listWidth - 2 * LIST_PAD) / TILE_WIDTH)));
  return { layout, railWidth, listWidth, columns };
}
