/** The phone's back button; in the browser the Escape key. */
type Handler = () => boolean | null | undefined;

const handlers: Handler[] = [];

export const BackHandler = {
  addEventListener(_type: 'hardwareBackPress', handler: Handler) {
    handlers.push(handler);
    return {
      remove() {
        const at = handlers.indexOf(handler);
        if (at >= 0) handlers.splice(at, 1);
      },
    };
  },
  // A browser window is closed by its owner.
  exitApp() {},
};

if (typeof document !== 'undefined') {
  const goBack = (event: KeyboardEvent) => {
    // While a text is composed, Escape belongs to the composition.
    if (event.key !== 'Escape' || event.isComposing) return;
    // The one added last stands on top; who answers true has acted.
    for (const handler of [...handlers].reverse()) if (handler()) return;
  };
  // On the way down: text fields let no key come up again.
  document.addEventListener('keydown', goBack, { capture: true });
}
