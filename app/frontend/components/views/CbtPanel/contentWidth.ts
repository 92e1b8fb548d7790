import { LABS_PAD } from '#/components/views/SideBar/panelParts';
import { barWidth } from '#/components/views/SideBar/sideBarGeometry';
import { SIDEBAR_W } from '#/state/sidebarDock';
import { useTokenDerived } from '#/styling';

/** The width that the panel's content has in a wide window. */
export const CBT_CONTENT_W = SIDEBAR_W - 2 * LABS_PAD;

export const contentWidth = (windowWidth: number) => barWidth(SIDEBAR_W, windowWidth) - 2 * LABS_PAD;

/** The width that the panel's content has now. */
export const useContentWidth = () => useTokenDerived(({ settled }) => contentWidth(settled.width));
