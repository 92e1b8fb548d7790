/*
 * Frames the rich text editor in a card that rises into place. The text, the format and the height
 * live with the parent, which also steers the editor through the ref.
 */
import type { Ref } from 'react';
import { View } from 'react-native';
import { BLOCK_RADIUS } from '#/components/ui/chromeMetrics';
import { VynAnimatedView, type VynAnimConfig } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { PellEditor, type PellEditorHandle, type PellEditorProps } from '../PellEditor/PellEditor';

interface TextInputCardProps
  extends Pick<PellEditorProps, 'initialHtml' | 'onChange' | 'onSelectionChange' | 'onContentHeightChange'> {
  editorRef: Ref<PellEditorHandle>;
  /**
   * Comes back round: the editor reports its content's height, `useTextEditor` clamps it to 44 to
   * 134, and it arrives here.
   */
  editorHeight: number;
}

/**
 * Lasts as long as `FOCUS_MS` in `useTextEditor`, which delays the focus until the card has
 * arrived; change both together.
 */
const RISE: VynAnimConfig = {
  durationMs: 220,
  easing: 'easeOut',
  props: [
    { p: 'translateY', from: 80, to: 0 },
    { p: 'opacity', from: 0, to: 1 },
  ],
};

/** Where a text for the canvas is typed. */
export function TextInputCard({ editorRef, editorHeight, ...editor }: TextInputCardProps) {
  const styled = useStyled();
  return (
    <VynAnimatedView animConfig={RISE} progress={1} style={styled(styles.card)}>
      <View style={{ height: editorHeight }}>
        <PellEditor ref={editorRef} placeholder="Type your text…" {...editor} />
      </View>
    </VynAnimatedView>
  );
}

const styles = StyleSheet.create({
  // In a parent 320 wide the 86% wins, at about 275; from about 396 on the card has its full 340.
  card: ({ theme, colors }) => ({
    width: 340,
    maxWidth: '86%',
    padding: theme.spacing.sm,
    borderRadius: BLOCK_RADIUS,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.edge,
    backgroundColor: colors.surface,
  }),
});
