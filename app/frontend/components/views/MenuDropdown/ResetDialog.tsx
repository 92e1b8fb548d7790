/*
 * Asks before the strokes are cleared and says whom it concerns; the clearing itself is left to
 * `onReset`.
 */
import { ConfirmDialog } from '#/components/ui/ConfirmDialog';
import { useCollabStore } from '#/state/collab/collabStore';

interface ResetDialogProps {
  open: boolean;
  onClose(): void;
  onReset(): void;
}

export function ResetDialog({ open, onClose, onReset }: ResetDialogProps) {
  // The same field that `resetCanvas` checks, so the wording matches what a confirmation will do.
  const isInRoom = useCollabStore((room) => room.isInRoom);
  return (
    <ConfirmDialog
      open={open}
      title="Reset canvas?"
      text={`Clears every stroke ${isInRoom ? 'for everyone in the room' : 'on this canvas'}. Text and images stay.`}
      action="Reset"
      labels={{ cancel: 'Cancel reset', confirm: 'Confirm reset' }}
      onClose={onClose}
      onConfirm={onReset}
    />
  );
}
