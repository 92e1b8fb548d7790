import { useLayoutEffect } from 'react';
import { Toaster } from '#/components/ui/app/Toast';
import { toast } from '#/components/ui/toast/toast';
import { getToasterStore } from '#/components/ui/toast/toasterStore';
import { usePlivex } from '#/styling';

const ID = 'account';
/** From the window's edge: the dialog's own margin, and one within it. */
const SIDE = 28;
let isShown = false;

/** Notices within the dialog, which covers those of the app. They lie over its head, where nothing is typed or pressed. */
export function AccountToaster() {
  const { insets } = usePlivex();
  useLayoutEffect(() => {
    isShown = true;
    return () => {
      isShown = false;
      // Their time stands still unseen: they would be there again at the next opening.
      const { useToaster, remove } = getToasterStore(ID);
      for (const left of useToaster.getState().toasts) remove(left);
    };
  }, []);
  // The dialog keeps clear of the insets itself.
  return <Toaster id={ID} offset={{ top: 8 - insets.top, left: SIDE, right: SIDE }} />;
}

/** A notice where it can be seen, whether the account's screens stand in their dialog or in a panel. */
export const say = (text: string) =>
  // A field that goes away with the dialog speaks while that is closing.
  queueMicrotask(() => {
    // Nothing to press: the tabs beneath can be.
    toast(text, isShown ? { toasterId: ID, dismissible: false } : undefined);
  });
