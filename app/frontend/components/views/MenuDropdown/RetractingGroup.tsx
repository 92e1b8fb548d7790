import type { ReactNode } from 'react';
import type { ViewStyle } from 'react-native';
import { CHROME_GAP, CHROME_INSET, chromeBottomInset, SEG_H } from '#/components/ui/chromeMetrics';
import { usePlivex } from '#/styling';
import { RetractingLayer } from '../RetractingLayer';

/** Slides out of the window while a side panel covers the chrome. */
export function RetractingGroup({ atBottom, children }: { atBottom: boolean; children: ReactNode }) {
  const { insets } = usePlivex();
  const inset = atBottom ? chromeBottomInset(insets) : insets.top;
  const way = (SEG_H + CHROME_INSET + CHROME_GAP + 12 + inset) * (atBottom ? 1 : -1);
  return <RetractingLayer way={way}>{children}</RetractingLayer>;
}

/** Where chrome stands at the upper and the lower edge of the window. */
export function useEdges(): { top: ViewStyle; bottom: { bottom: number } } {
  const { insets } = usePlivex();
  return { top: { top: insets.top + CHROME_INSET }, bottom: { bottom: chromeBottomInset(insets) + CHROME_INSET } };
}
