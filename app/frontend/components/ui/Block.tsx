import { View, type ViewProps } from 'react-native';
import { StyleSheet, useStyled } from '#/styling';
import { BLOCK_RADIUS, SEG_GAP, SEG_H, SEG_PAD } from './chromeMetrics';

export interface BlockProps extends ViewProps {
  /** Lays out square buttons in a row, or with `vertical` in a column. */
  seg?: boolean;
  vertical?: boolean;
}

/** A framed group of chrome over the canvas. */
export function Block({ seg, vertical, style, ...view }: BlockProps) {
  const styled = useStyled();
  return <View {...view} style={styled([styles.block, seg && (vertical ? styles.column : styles.row), style])} />;
}

/** The line between the buttons of a block. */
export function BlockSep({ vertical, style }: Pick<BlockProps, 'vertical' | 'style'>) {
  const styled = useStyled();
  return <View style={styled([styles.line, vertical ? styles.lineAcross : styles.lineDown, style])} />;
}

const styles = StyleSheet.create({
  block: ({ theme, colors }) => ({
    backgroundColor: colors.surface,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.edge,
    borderRadius: BLOCK_RADIUS,
  }),
  row: { flexDirection: 'row', alignItems: 'center', height: SEG_H, paddingHorizontal: SEG_PAD, gap: SEG_GAP },
  column: { alignItems: 'center', width: SEG_H, paddingVertical: SEG_PAD, gap: SEG_GAP },
  line: ({ colors }) => ({ backgroundColor: colors.border }),
  lineDown: { width: 1, height: 22, marginHorizontal: 3 },
  lineAcross: { width: 22, height: 1, marginVertical: 3 },
});
