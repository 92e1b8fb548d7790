/** Whether all that was drawn is kept. A full device answers a save at once and refuses it a moment later. */
import { toast } from '#/components/ui/toast/toast';
import { create } from '#/native-package';

const NOTICE = 'drawing-not-kept';

export const useKept = create(() => ({
  /** The last save went through. */
  isSaved: true,
  /** So did what the storage wrote behind it. */
  isStored: true,
}));

export const isKept = ({ isSaved, isStored }: ReturnType<typeof useKept.getState>) => isSaved && isStored;

// One notice, for as long as it is true.
useKept.subscribe((state, previous) => {
  if (isKept(state) === isKept(previous)) return;
  if (isKept(state)) toast.dismiss(NOTICE);
  else
    toast.warning("Your drawing isn't saved", {
      id: NOTICE,
      description: 'The storage of this device may be full. Free some space and keep Vyn open: it goes on trying.',
      duration: Number.POSITIVE_INFINITY,
    });
});
