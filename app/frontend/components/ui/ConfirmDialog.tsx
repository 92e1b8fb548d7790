/*
 * Shows a small modal card with a title, a text and two buttons, and reports the choice through
 * callbacks. It keeps no state of its own: the caller owns `open` and has to clear it in
 * `onClose`, which Cancel, a dismissal and a confirmation all run.
 */
import { View } from 'react-native';
import { StyleSheet, useStyled } from '#/styling';
import { Button } from './Button';
import { Dialog, DialogContent, DialogDescription, DialogOverlay, DialogPortal, DialogTitle } from './Dialog';
import { Text } from './Text';

interface ConfirmDialogProps {
  open: boolean;
  title: string;
  text: string;
  /** On the button that does it. */
  action: string;
  /** What screen readers say of the two buttons. */
  labels: { cancel: string; confirm: string };
  /**
   * Runs for Cancel, for a press beside the card or the back button, and also just before
   * `onConfirm`, so it can't be read as a refusal.
   */
  onClose(): void;
  onConfirm(): void;
}

/** Asks once before something is gone. */
export function ConfirmDialog({ open, title, text, action, labels, onClose, onConfirm }: ConfirmDialogProps) {
  const styled = useStyled();
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styled(styles.card)}>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{text}</DialogDescription>
          <View style={styled(styles.buttons)}>
            <Button variant="outline" size="sm" accessibilityLabel={labels.cancel} onPress={onClose}>
              <Text>Cancel</Text>
            </Button>
            <Button
              variant="destructive"
              size="sm"
              accessibilityLabel={labels.confirm}
              onPress={() => {
                // Closing comes first, so the caller has been asked to clear `open` even if
                // `onConfirm` throws or takes long.
                onClose();
                onConfirm();
              }}
            >
              <Text>{action}</Text>
            </Button>
          </View>
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  card: ({ theme }) => ({ width: 320, padding: theme.spacing['4'] }),
  buttons: ({ theme }) => ({
    flexDirection: 'row',
    justifyContent: 'flex-end',
    gap: theme.spacing.md,
    marginTop: theme.spacing['4'],
  }),
});
