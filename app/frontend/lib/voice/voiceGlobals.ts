/** What the media client takes for granted, as in a browser, and React Native lacks. */
import { readUtf8 } from '#/lib/text/utf8';
import { callAudio } from './callAudio';
import { SimpleReadableStream, SimpleWritableStream } from './streams';

const OWN = {
  DOMException: class extends Error {
    constructor(message = '', name = 'Error') {
      super(message);
      this.name = name;
    }
  },
  TextDecoder: class {
    decode = readUtf8;
  },
  ReadableStream: SimpleReadableStream,
  WritableStream: SimpleWritableStream,
};

/** This phone can do neither voice nor video, and never will while the app runs. */
export class NoVoiceError extends Error {
  constructor() {
    super('This phone can do neither voice nor video.');
  }
}

let isDone = false;

/** Comes before the client is loaded: it looks at once. */
export function ensureVoiceGlobals() {
  if (isDone) return;
  // WebRTC itself is native.
  if (!globalThis.RTCPeerConnection) callAudio()?.installWebRtc?.();
  if (!globalThis.RTCPeerConnection) throw new NoVoiceError();
  const scope = globalThis as unknown as Record<string, unknown>;
  for (const [name, own] of Object.entries(OWN)) scope[name] ??= own;
  // It asks each time which browser it runs in.
  (navigator as { userAgent?: string }).userAgent ??= 'ReactNative';
  isDone = true;
}
