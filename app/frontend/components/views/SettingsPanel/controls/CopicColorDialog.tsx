/*
 * Shows the colour wheel in a round dialog that shrinks to fit the window. The caller owns `open`:
 * a dismissal through the dialog and a picked colour both end in `onClose`, and the dialog stays
 * until the caller changes `open`. Card and wheel share one side length, from which the corner
 * radius and the rings are derived.
 */
import type { StyleProp, ViewStyle } from 'react-native';
import { Dialog, DialogContent, DialogOverlay, DialogPortal } from '#/components/ui/Dialog';
import { CopicWheelNative } from '#/components/views/ColorController/CopicWheelNative';
import type { VynWheelPick } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';

/** Between the wheel and the window's edge, dp. */
const MARGIN = 16;

interface CopicColorDialogProps {
  open: boolean;
  onClose(): void;
  onPick(pick: VynWheelPick): void;
  /**
   * The largest side, dp; a small window makes it less.
   */
  size?: number;
  selectedColor?: string;
  cardStyle?: StyleProp<ViewStyle>;
}

/** The marker colours; picking one closes the dialog. */
export function CopicColorDialog({
  open,
  onClose,
  onPick,
  size = 340,
  selectedColor,
  cardStyle,
}: CopicColorDialogProps) {
  const styled = useStyled();
  const { settled } = usePlivex();
  // In a window of 360 by 800 the side is min(340, 328, 768) = 328.
  const side = Math.min(size, settled.width - 2 * MARGIN, settled.height - 2 * MARGIN);
  const pick = (color: VynWheelPick) => {
    // The caller has the colour before it is told to close.
    onPick(color);
    onClose();
  };
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styled([styles.card, { width: side, height: side, borderRadius: side / 2 }, cardStyle])}>
          <CopicWheelNative
            size={side}
            innerRadius={0.16 * side}
            outerRadius={0.46 * side}
            showLabels
            reveal={1}
            selectedColor={selectedColor}
            onColorChange={pick}
          />
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

export default CopicColorDialog;

const styles = StyleSheet.create({ card: { minWidth: 0, padding: 0 } });
