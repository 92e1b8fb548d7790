export { __LayoutView, type LayoutTokens } from './LayoutView';
export { StyleProvider } from './StyleProvider';
export { getSettledWindow, reportMeasuredWindowSize } from './settledWindow';
export { StyleSheet } from './styleSheet';
export type { ColorName, Insets, TokenStore } from './tokens';
export { type Styled, usePlivex, useStyled, useTheme, useTokenDerived } from './useStyled';
