import type { AlertButton } from 'react-native';

/** The browser's own alert; with a choice of two, its question: "Cancel" takes the cancelling button. */
export const Alert = {
  alert(title: string, message?: string, buttons: AlertButton[] = []) {
    const text = [title, message].filter(Boolean).join('\n\n');
    // Later, as on a phone: the caller runs on before the user answers.
    setTimeout(() => {
      const cancel = buttons.find((button) => button.style === 'cancel') ?? buttons[0];
      const accept = buttons.findLast((button) => button !== cancel) ?? cancel;
      if (buttons.length < 2) {
        window.alert(text);
        accept?.onPress?.();
      } else if (window.confirm(text)) accept?.onPress?.();
      else cancel?.onPress?.();
    });
  },
};
