import { vi } from 'vitest';

type Answer = unknown | ((body: never) => unknown);

/** In place of the app's server. What it has no answer for, it grants without data. */
export function startTestServer(answers: Record<string, Answer> = {}) {
  const requests: string[] = [];
  vi.stubGlobal('fetch', async (address: string, init: RequestInit = {}) => {
    const request = `${init.method ?? 'GET'} ${address.replace(/^https?:\/\/[^/]+/, '')}`;
    requests.push(init.body ? `${request} ${init.body}` : request);
    const answer = answers[request];
    const data = typeof answer === 'function' ? await answer(init.body && JSON.parse(init.body as string)) : answer;
    return data instanceof Response ? data : new Response(JSON.stringify({ success: true, data }));
  });
  /** `asked` takes the requests off the list. */
  return { answers, requests, asked: () => requests.splice(0) };
}

export const refuse =
  (status: number, message = 'No.') =>
  () =>
    new Response(JSON.stringify({ success: false, message }), { status });

/** An answer that is given later. */
export function later<T>() {
  let give!: (value: T) => void;
  const promise = new Promise<T>((resolve) => {
    give = resolve;
  });
  return { give, answer: () => promise };
}
