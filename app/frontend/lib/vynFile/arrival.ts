import { type VynEngine, VynFs } from '#/native-package';
import { uniqueTime } from '../time/uniqueTime';
import type { ReceivedDrawing } from './body';
import { isForeignSourceAllowed, sniffImageExt } from './images';

const BASE64 = { encoding: 'base64' } as const;
/** An empty picture: the item keeps its place. */
const NO_PICTURE = 'data:,';
/** So many files are written together: a disk takes its time for each time that it is asked. */
const AT_ONCE = 100;

/** What a received drawing brings along besides itself, so that it can be taken back. */
export class Arrival {
  /** From the file's image sources to those on this device. */
  private readonly sources = new Map<string, string>();
  private readonly files: string[] = [];
  readonly pictures: { uri: string; name: string }[] = [];
  private readonly time = uniqueTime().toString(36);

  constructor(private readonly engine: VynEngine) {}

  private async write(uri: string, base64: string) {
    await VynFs.writeAsStringAsync(uri, base64, BASE64);
    this.files.push(uri);
  }

  async addImages(images: ReceivedDrawing['images']) {
    if (images.length === 0) return;
    const folder = `${await VynFs.documentDirectoryAsync()}media/`;
    // Writing tells whether there is a place to write to.
    await VynFs.makeDirectoryAsync(folder).catch(() => {});
    for (let start = 0; start < images.length; start += AT_ONCE) {
      const added = images.slice(start, start + AT_ONCE).map(async ([source, base64], at) => {
        const place = start + at;
        const { ext, type } = sniffImageExt(base64);
        const uri = `${folder}vyn_import_${this.time}_${place}.${ext}`;
        try {
          await this.write(uri, base64);
          this.sources.set(source, uri.replace(/^file:\/\//, ''));
          return [{ uri, name: `imported ${place + 1}` }];
        } catch {
          this.sources.set(source, `data:${type};base64,${base64}`);
          return [];
        }
      });
      this.pictures.push(...(await Promise.all(added)).flat());
    }
  }

  /** Under new keys: those of the file may name pictures of other drawings here. */
  addBlobs(blobs: ReceivedDrawing['blobs']) {
    for (const [place, [key, base64]] of blobs.entries()) {
      const ownKey = `vyn_import_${this.time}_${place}`;
      try {
        this.engine.kvPutBlobBase64!(ownKey, base64);
        this.sources.set(`kv://${key}`, `kv://${ownKey}`);
      } catch {
        this.sources.set(`kv://${key}`, `data:${sniffImageExt(base64).type};base64,${base64}`);
      }
    }
  }

  /** A picture that did not come along must not be looked for on this device. */
  sourceFor(src: unknown): string {
    if (typeof src !== 'string') return NO_PICTURE;
    return this.sources.get(src) ?? (isForeignSourceAllowed(src) ? src : NO_PICTURE);
  }

  /** The picture's address, or undefined: a drawing can do without. */
  async addThumbnail(id: string, base64: string): Promise<string | undefined> {
    if (!base64) return undefined;
    try {
      const uri = `${await VynFs.cacheDirectoryAsync()}drawing_thumb_${id}.${sniffImageExt(base64).ext}`;
      await this.write(uri, base64);
      return uri;
    } catch {
      return undefined;
    }
  }

  async takeBack() {
    await Promise.allSettled(this.files.map((uri) => VynFs.deleteAsync(uri)));
  }
}
