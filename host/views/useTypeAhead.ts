import { type RefObject, useEffect } from 'react';

/**
 * The app gives a page the focus a moment after the press that asks for it. What is typed in between belongs to the page:
 * it gets it together with the focus.
 */
export function useTypeAhead(frame: RefObject<HTMLIFrameElement | null>, post: (message: { typed: string }) => void) {
  useEffect(() => {
    let typed = '';
    const keep = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      if (document.activeElement !== document.body || ctrlKey || metaKey || altKey) return;
      if (key === 'Backspace') typed = typed.slice(0, -1);
      else if (key === 'Enter') typed += '\n';
      else if (key.length === 1) typed += key;
    };
    const forget = () => {
      typed = '';
    };
    // The window loses the focus to the page inside it.
    const handOver = () => {
      if (typed && document.activeElement === frame.current) post({ typed });
      forget();
    };
    const listen = new AbortController();
    const { signal } = listen;
    window.addEventListener('keydown', keep, { signal });
    window.addEventListener('pointerdown', forget, { signal, capture: true });
    window.addEventListener('blur', handOver, { signal });
    return () => listen.abort();
  }, [frame, post]);
}
