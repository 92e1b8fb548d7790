/** One set of measures for all form controls, in dp. */
import { appStyleConfig } from '#/styling/theme';

/**
 * The keys that every table below is indexed by.
 */
export type ControlSize = 'xs' | 'sm' | 'default' | 'lg';
/**
 * Record asks for a number under each ControlSize, so a size added there fails to compile until
 * every table has an entry for it.
 */
type Sizes = Readonly<Record<ControlSize, number>>;

export const RADII = appStyleConfig.theme.borderRadius;

export const CONTROL_H: Sizes = { xs: 24, sm: 32, default: 40, lg: 48 };
export const CONTROL_FONT: Sizes = { xs: 11, sm: 13, default: 14, lg: 16 };
export const CONTROL_PAD_H: Sizes = { xs: 8, sm: 10, default: 12, lg: 16 };
export const CONTROL_PAD_V: Sizes = { xs: 2, sm: 4, default: 6, lg: 8 };
/**
 * sm and default share one radius; only xs and lg differ from it.
 */
export const CONTROL_RADIUS: Sizes = { xs: RADII.xs, sm: RADII.sm, default: RADII.sm, lg: RADII.md };
export const CONTROL_ICON: Sizes = { xs: 12, sm: 14, default: 18, lg: 22 };
export const CONTROL_TEXTAREA_MIN_H: Sizes = { xs: 48, sm: 64, default: 88, lg: 112 };
