import type { DownloadOptions } from '#/native-package';
import { withTimeLimit } from './time/timeLimit';

const SILENCE_MS = 20_000;
/** Browsers and phones keep few connections to one server, and its answers need some of them. */
const MOST_AT_ONCE = 3;

let running = 0;
const waiting: (() => void)[] = [];

async function takeTurn() {
  if (running < MOST_AT_ONCE) running += 1;
  else await new Promise<void>((start) => waiting.push(start));
}

function endTurn() {
  const next = waiting.shift();
  if (next) next();
  else running -= 1;
}

/**
 * Fetches a file, however long that takes: only 20 s without a new byte end it. They begin when it is its turn. The reply
 * comes whole, whatever its status.
 */
export async function download(address: string, options: DownloadOptions = {}): Promise<Response> {
  await takeTurn();
  try {
    return await withTimeLimit(SILENCE_MS, (signal, startAnew) => request(address, options, signal, startAnew));
  } finally {
    endTurn();
  }
}

/** React Native's `fetch` tells nothing before the end. */
const request = (
  address: string,
  { headers = {}, onProgress }: DownloadOptions,
  signal: AbortSignal,
  onBytes: () => void,
) =>
  new Promise<Response>((resolve, reject) => {
    const xhr = new XMLHttpRequest();
    signal.addEventListener('abort', () => xhr.abort());
    xhr.onprogress = ({ loaded, total, lengthComputable }) => {
      onBytes();
      if (xhr.status === 200) onProgress?.(loaded, lengthComputable ? total : 0);
    };
    xhr.onload = () => {
      const contentType = xhr.getResponseHeader('Content-Type');
      resolve(
        new Response(xhr.response, { status: xhr.status, headers: contentType ? { 'Content-Type': contentType } : {} }),
      );
    };
    xhr.onerror = () => reject(new TypeError('Network request failed'));
    xhr.open('GET', address);
    xhr.responseType = 'arraybuffer';
    for (const [name, value] of Object.entries(headers)) xhr.setRequestHeader(name, value);
    xhr.send();
  });
