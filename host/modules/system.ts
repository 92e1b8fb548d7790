/*
 * Builds the system module out of browser APIs and the two durable stores handed in. Writes to
 * `secure` wait for `saved()`, so the promise tells the caller whether the change was kept.
 * Picking, sharing and fonts are passed on to modules of their own, and what a page can't do
 * answers with a fixed value.
 */
import type { VynSystemModule } from '#/native-package/moduleTypes';
import type { Durable } from '../durable';
import { pictureSize } from '../engine/document/bearablePicture';
import { loadFile } from '../files';
import { Alert } from '../react-native/Alert';
import { registerFont } from './fonts';
import { pickFiles } from './picking';
import { download, shareFile } from './sharing';

/**
 * Milliseconds, as `navigator.vibrate` takes them. A list alternates shaking and rest: `warning`
 * shakes for 20, rests for 40 and shakes for 20.
 */
const haptics = { tick: 10, success: 20, warning: [20, 40, 20], heavy: 40 };

/** 0 × 0 for one that the browser can't show. */
const sizeOf = async (file: File) => pictureSize(new Uint8Array(await file.arrayBuffer())) ?? { width: 0, height: 0 };

export function createSystemModule(secure: Durable<string>, shortcuts: Durable<true>): VynSystemModule {
  return {
    packageName: 'app.vyn',
    secureGet: async (key) => secure.get(key) ?? null,
    // True is reached only after `saved` has resolved; a refused save rejects and never gives
    // false.
    async secureSet(key, value) {
      secure.set(key, value);
      await secure.saved();
      return true;
    },
    async secureDelete(key) {
      secure.free(key);
      await secure.saved();
    },

    shareFile,
    async saveFileDialog(uri, name) {
      await download(uri, name);
      return name;
    },
    pickDocuments: async (types, multiple) =>
      (await pickFiles(types, multiple)).map(({ uri, name, size }) => ({ uri, name, size })),
    // `Promise.all` keeps the order of picking, and a picture that can't be measured stays in the
    // list as 0 × 0.
    pickImages: async (multiple) =>
      Promise.all(
        (await pickFiles(['image/*'], multiple)).map(async ({ uri, name, file }) => ({
          uri,
          name,
          ...(await sizeOf(file)),
        })),
      ),
    async openWithViewer(uri, mime) {
      const bytes = await loadFile(uri);
      if (!bytes) throw new Error(`Can't read ${uri}`);
      window.open(URL.createObjectURL(new Blob([bytes as BlobPart], { type: mime })), '_blank');
    },

    // A browser window has no system bars, no screenshot block and no power-saving mode that a page may ask for.
    setSystemBars: async () => {},
    setSecureScreen: async () => false,
    isPowerSaveMode: async () => false,
    async performHaptic(kind) {
      navigator.vibrate?.(haptics[kind]);
    },
    async clipboardSetString(text) {
      await navigator.clipboard.writeText(text);
      return true;
    },
    /** No home screen: the link that opens the drawing goes to the clipboard, to be kept as a bookmark. */
    async createShortcut(id, _label, link) {
      if (shortcuts.get(id)) return 'exists';
      // Built from the path alone, so the query and hash of the present address stay out of the
      // bookmark.
      const page = new URL(location.pathname, location.href);
      page.searchParams.set('link', link);
      await navigator.clipboard.writeText(page.href);
      // Noted after the clipboard has taken the link: a refused write throws before this, and
      // asking again tries anew.
      shortcuts.set(id, true);
      Alert.alert('Shortcut', 'A link to it is on your clipboard, to be kept as a bookmark.');
      return 'created';
    },
    registerFont: (family, source) => registerFont(family, source),
  };
}
