import { useVynValueState } from '#/native-package';
import { useCollabStore } from '#/state/collab/collabStore';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { BLOCK_RADIUS, CHROME_GAP, CHROME_INSET, SEG_H } from '../chromeMetrics';
import { Toaster as BaseToaster, type ToasterProps } from '../toast/Toaster';
import { getToasterStore } from '../toast/toasterStore';

export { toast } from '../toast/toast';

/** How much room below the top chrome something else needs, dp; toasts stand beneath it. */
export const TOAST_FREE = 'ui:toastFree';

/** The app's toasts: below the chrome at the top, and in its look. */
export function Toaster({ toastOptions, ...props }: ToasterProps) {
  const styled = useStyled();
  const narrow = usePlivex().breakpoint.down('xl');
  /** The room's controls, and the banner of whoever follows a view. */
  const rows = useCollabStore(({ isInRoom, followingUserId }) => (isInRoom ? (followingUserId ? 2 : 1) : 0));
  const oneRow = SEG_H + CHROME_GAP;
  const free = useVynValueState(TOAST_FREE);
  // A later notice would lie over the buttons.
  const hasButtons = getToasterStore(props.id).useToaster(({ toasts }) => toasts.some(({ action }) => action));
  return (
    <BaseToaster
      position="top-center"
      expand={hasButtons}
      offset={{
        top: CHROME_INSET + SEG_H + 12 + Math.max(narrow ? rows * oneRow : 0, free),
        right: CHROME_INSET + (narrow ? oneRow : 0),
        bottom: CHROME_INSET,
        left: CHROME_INSET,
      }}
      {...props}
      toastOptions={{ ...toastOptions, style: styled([styles.toast, toastOptions?.style]) }}
    />
  );
}

const styles = StyleSheet.create({
  toast: ({ colors }) => ({
    borderRadius: BLOCK_RADIUS,
    borderColor: colors.edge,
    backgroundColor: colors.surface,
    boxShadow: '0px 0px 0px 0px rgba(0, 0, 0, 0)',
  }),
});
