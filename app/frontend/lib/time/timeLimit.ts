/**
 * Gives `work` at most `ms`, then aborts its signal and fails; the caller's own signal ends it, too. Each call of
 * `startAnew` gives it the whole time again. Requests that somebody waits for need this: phones let a silent server hang
 * for ever.
 */
export async function withTimeLimit<T>(
  ms: number,
  work: (signal: AbortSignal, startAnew: () => void) => Promise<T>,
  callersSignal?: AbortSignal | null,
): Promise<T> {
  const abort = new AbortController();
  const end = () => abort.abort();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let startAnew = () => {};
  const limit = new Promise<never>((_, reject) => {
    startAnew = () => {
      clearTimeout(timer);
      timer = setTimeout(() => {
        reject(new Error('The server does not answer. Check your connection and try again.'));
        end();
      }, ms);
    };
  });
  startAnew();
  // React Native lacks `AbortSignal.any`.
  if (callersSignal?.aborted) end();
  callersSignal?.addEventListener('abort', end);
  try {
    return await Promise.race([work(abort.signal, startAnew), limit]);
  } finally {
    clearTimeout(timer);
    callersSignal?.removeEventListener('abort', end);
  }
}
