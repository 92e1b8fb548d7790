/** The app's files. Whole files travel as one text; failures of the device reach the caller. */
import type { VynFs } from './moduleTypes';
import { NativeVynFs } from './nativeModules';

export const EncodingType = { UTF8: 'utf8', Base64: 'base64' } as const;

export interface EncodingOptions {
  encoding?: (typeof EncodingType)[keyof typeof EncodingType];
}

export interface TranscodeOptions {
  /** An image type: "webp" unless given. */
  format?: string;
  /** 0 to 100. */
  quality?: number;
  /** Limit for the longer side; 0 = none. */
  maxDim?: number;
}

let folders: Awaited<ReturnType<VynFs['dirs']>> | undefined;

function native(): VynFs {
  const module = NativeVynFs();
  if (!module) throw new Error('[VynFs] native module is not linked');
  return module;
}

async function appFolders() {
  const module = native();
  folders ??= await module.dirs();
  return folders;
}

const isBase64 = (options?: EncodingOptions) => options?.encoding === EncodingType.Base64;

export const documentDirectoryAsync = async () => (await appFolders()).document;
export const cacheDirectoryAsync = async () => (await appFolders()).cache;

export const readAsStringAsync = async (uri: string, options?: EncodingOptions) =>
  native().read(uri, isBase64(options));
export const writeAsStringAsync = async (uri: string, content: string, options?: EncodingOptions) =>
  native().write(uri, content, isBase64(options));
export const copyAsync = async (from: string, to: string) => native().copy(from, to);
/** A missing file is no failure. */
export const deleteAsync = async (uri: string, _options?: { idempotent?: boolean }) => native().remove(uri);
export const getInfoAsync = async (uri: string) => native().info(uri);
/** Makes missing parent folders too. */
export const makeDirectoryAsync = async (uri: string, _options?: { intermediates?: boolean }) => native().mkdir(uri);
/** An address of the file that other apps may open. */
export const getContentUriAsync = async (uri: string) => native().contentUri(uri);

/** Writes the image anew at `destination`; null when this device cannot. */
export async function transcodeImageAsync(
  source: string,
  destination: string,
  { format = 'webp', quality = 80, maxDim = 0 }: TranscodeOptions = {},
) {
  const module = NativeVynFs();
  if (!module?.transcodeImage) return null;
  return module.transcodeImage(source, destination, format, Math.round(quality), Math.round(maxDim));
}

/**
 * One file or folder name out of a name that others chose (documents, peers, the server), safe to append to an address:
 * it neither leaves its folder nor names the folder itself.
 */
export function safeFileName(name: string): string {
  // "%", "?" and "#" have a meaning of their own in addresses.
  const safe = name.replace(/[/\\%?#\p{Cc}]/gu, '_').replace(/\.\.+/g, '_');
  return /^[\s.]*$/.test(safe) ? '_' : safe;
}
