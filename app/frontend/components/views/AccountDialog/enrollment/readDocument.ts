/*
 * Sends a picked photo or PDF to the server as Base64 and has an assistant job work on it by its
 * file id. All of it runs inside whileReading, which marks the kind as being read and reloads the
 * store afterwards, so that what the job wrote shows.
 */
import { ApiError, apiJson } from '#/lib/api';
import { VynFs } from '#/native-package';
import { type DocumentKind, whileReading } from './enrollmentStore';

const LARGEST_FILE = 7 * 1024 * 1024;
const TOO_LARGE = 'The file is larger than 7 MB — use a smaller photo or PDF.';

const JOBS: Record<DocumentKind, { jobType: string; done: string }> = {
  utme: {
    jobType: 'utme_slip_analysis',
    done: 'JAMB slip read — your UTME enrollment and subjects are in.',
  },
  academic: { jobType: 'report_card_analysis', done: 'Report card read — your academic record is in.' },
};

const MIME_TYPES: Record<string, string> = {
  pdf: 'application/pdf',
  png: 'image/png',
  webp: 'image/webp',
  heic: 'image/heic',
};

/**
 * 'Slip.HEIC' gives 'heic'; a name without a dot is its own ending and falls back to JPEG. The
 * own-key check keeps an ending like 'constructor' from finding an inherited property.
 */
const mimeOf = (name: string) => {
  const ending = name.split('.').at(-1)!.toLowerCase();
  return Object.hasOwn(MIME_TYPES, ending) ? MIME_TYPES[ending]! : 'image/jpeg';
};

/**
 * Being an ApiError, it counts as an answer in whileReading, which then skips the reload.
 */
const failure = (text: string, reason?: string) =>
  new ApiError(text, 0, reason ? { success: false, message: reason } : null);

/** Has the server's assistant read a slip or report card into the records; answers what it did. */
export const analyzeDocument = (kind: DocumentKind, file: { uri: string; name: string }): Promise<string> =>
  whileReading(kind, async () => {
    const base64Content = await readFile(file.uri);
    const upload = await post<{ fileId?: string } | undefined>('/files/upload', {
      fileName: file.name,
      contentType: mimeOf(file.name),
      base64Content,
      storageType: 1,
      accessLevel: 0,
      category: 'enrollment-documents',
      metadata: { uploadedFrom: 'vyn-account', kind },
    });
    if (!upload?.fileId) throw failure('Upload failed');
    const { jobType, done } = JOBS[kind];
    const work = { jobType, payload: { fileId: upload.fileId } };
    const job = await post<{ status?: string; error?: string } | undefined>('/assistants/jobs', work, true);
    // The reply itself must say completed; any other status, or no reply, ends as a failure.
    if (job?.status !== 'completed') {
      throw failure(job?.error || "The assistant couldn't read this document", job?.error);
    }
    return done;
  });

async function readFile(uri: string): Promise<string> {
  // Where a size can be had: a file much too large would fill the memory as text.
  const info = await VynFs.getInfoAsync(uri).catch(() => null);
  if (info && info.size > LARGEST_FILE) throw failure(TOO_LARGE);
  const text = await VynFs.readAsStringAsync(uri, { encoding: VynFs.EncodingType.Base64 });
  if (!text) throw failure("Couldn't read the file");
  // Four Base64 characters carry three bytes, so 8 characters count as 6. This catches files whose
  // size was unknown or reported too small.
  if (Math.floor((text.length * 3) / 4) > LARGEST_FILE) throw failure(TOO_LARGE);
  return text;
}

const post = <T>(path: string, body: object, isLongWork = false) =>
  apiJson<T>(path, { method: 'POST', body: JSON.stringify(body), isLongWork });
