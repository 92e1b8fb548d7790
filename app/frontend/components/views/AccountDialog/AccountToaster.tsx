import { useEffect } from 'react';
import { Toaster } from '#/components/ui/app/Toast';
import { toast } from '#/components/ui/toast/toast';
import { usePlivex } from '#/styling';

const ID = 'account';
/** From the window's edge: the dialog's own margin, and one within it. */
const SIDE = 28;
let isShown = false;

/** Notices within the dialog, which covers those of the app. They lie over its head, where nothing is typed or pressed. */
export function AccountToaster() {
  const { insets } = usePlivex();
  useEffect(() => {
    isShown = true;
    return () => {
      isShown = false;
    };
  }, []);
  // The dialog keeps clear of the insets itself.
  return <Toaster id={ID} offset={{ top: 8 - insets.top, left: SIDE, right: SIDE }} />;
}

/** A notice where it can be seen, whether the account's screens stand in their dialog or in a panel. */
export const say = (text: string) => toast(text, isShown ? { toasterId: ID } : undefined);
