import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogOverlay,
  DialogPortal,
  DialogTitle,
} from '#/components/ui/Dialog';
import { Text } from '#/components/ui/Text';
import { useCollabStore } from '#/state/collab/collabStore';
import { StyleSheet, useStyled } from '#/styling';

interface ResetDialogProps {
  open: boolean;
  onClose(): void;
  onReset(): void;
}

export function ResetDialog({ open, onClose, onReset }: ResetDialogProps) {
  const styled = useStyled();
  const isInRoom = useCollabStore((room) => room.isInRoom);
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styled(styles.card)}>
          <DialogTitle>Reset canvas?</DialogTitle>
          <DialogDescription>
            {`Clears every stroke ${isInRoom ? 'for everyone in the room' : 'on this canvas'}. Text and images stay.`}
          </DialogDescription>
          <View style={styled(styles.buttons)}>
            <Button variant="outline" size="sm" accessibilityLabel="Cancel reset" onPress={onClose}>
              <Text>Cancel</Text>
            </Button>
            <Button
              variant="destructive"
              size="sm"
              accessibilityLabel="Confirm reset"
              onPress={() => {
                onClose();
                onReset();
              }}
            >
              <Text>Reset</Text>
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
