/**
 * The app's one way to the phone's services beside the drawing engine. A device without a service gives a neutral
 * answer; only secure storage lets failures through, since a caller must know what was not kept.
 */
import { Alert, NativeModules } from 'react-native';
import { guardDoubleTap } from '#/components/ui/DoubleTapGuard';
import { toast } from '#/components/ui/toast/toast';
import type { HapticKind, PickedDocument, SystemBarMode, VynSystemModule } from '#/native-package/moduleTypes';
import { answerOr } from '#/native-package/nativeModules';

export interface PickResult<Asset> {
  canceled: boolean;
  assets: Asset[];
}

export interface PickedImage {
  uri: string;
  width: number;
  height: number;
  fileName: string;
}

const system = (): Partial<VynSystemModule> | undefined => NativeModules.VynSystemModule;

function secureMethod<Name extends 'secureGet' | 'secureSet' | 'secureDelete'>(name: Name): VynSystemModule[Name] {
  const module = system();
  if (!module?.[name]) throw new Error('secure store unavailable on this platform');
  return module[name].bind(module) as VynSystemModule[Name];
}

export const secureGetItem = async (key: string): Promise<string | null> => secureMethod('secureGet')(key);

export async function secureSetItem(key: string, value: string): Promise<void> {
  const stored = await secureMethod('secureSet')(key, value);
  if (stored === false) throw new Error('secure store refused the value');
}

export async function secureDeleteItem(key: string): Promise<void> {
  await secureMethod('secureDelete')(key);
}

/** Opens the share sheet. True = it was asked for; should it fail later, a toast says so. */
export function shareFile(uri: string, mimeType: string, title?: string | null): boolean {
  const module = system();
  if (!module?.shareFile) return false;
  (async () => module.shareFile!(uri, mimeType, title || null))().catch(() => {
    toast.error("Couldn't share the file");
  });
  return true;
}

/** The same, for callers who say themselves how it went: fails when the file did not reach the share sheet. */
export async function shareFileNow(uri: string, mimeType: string, title: string): Promise<void> {
  const module = system();
  if (!module?.shareFile) throw new Error('This device shares no files');
  await module.shareFile(uri, mimeType, title);
  // It takes its time to come, and what one pressed lies bare until then.
  guardDoubleTap();
}

/** Where the copy was saved; null when the user cancelled, "" when saving failed. */
export async function saveFileAs(uri: string, fileName: string): Promise<string | null> {
  try {
    return (await system()?.saveFileDialog?.(uri, fileName)) ?? null;
  } catch {
    return '';
  }
}

export async function pickDocuments({
  types = [],
  multiple = false,
}: {
  types?: string[];
  multiple?: boolean;
} = {}): Promise<PickResult<PickedDocument>> {
  const patterns = types.length > 0 ? types : ['*/*'];
  const assets = await answerOr<PickedDocument[]>([], () => system()?.pickDocuments?.(patterns, multiple));
  return { canceled: assets.length === 0, assets };
}

export async function pickImages({ multiple = false }: { multiple?: boolean } = {}): Promise<PickResult<PickedImage>> {
  const picked = await answerOr([], () => system()?.pickImages?.(multiple));
  const assets = picked.map(({ uri, width, height, name }) => ({
    uri,
    width: width ?? 0,
    height: height ?? 0,
    fileName: name,
  }));
  return { canceled: assets.length === 0, assets };
}

/** Shows a picture in another app. */
export function openWithGallery(uri: string) {
  void answerOr(undefined, () => system()?.openWithViewer?.(uri, 'image/png'));
}

let barMode: SystemBarMode = 'immersive';

export function setSystemBars(mode: SystemBarMode) {
  barMode = mode;
  void answerOr(undefined, () => system()?.setSystemBars?.(mode));
}

/** The last mode asked for, once more: phones bring their bars back behind the app's back. */
export function reassertSystemBars() {
  setSystemBars(barMode);
}

export const getPowerSaveMode = () => answerOr(false, () => system()?.isPowerSaveMode?.());

/** While on, the window shows in no screenshot or recording. */
export const setSecureScreen = (on: boolean) => answerOr(false, () => system()?.setSecureScreen?.(on));

export const performHaptic = (kind: HapticKind) => answerOr<void>(undefined, () => system()?.performHaptic?.(kind));

export const clipboardSetString = (text: string) => answerOr(false, () => system()?.clipboardSetString?.(text));

async function pinShortcut(kind: 'drawing' | 'folder', id: string, name: string, icon: string | null) {
  const link = `vyn://brellowmarsh/${kind}/${id}`;
  const answer = await answerOr(null, () => system()?.createShortcut?.(`${kind}-${id}`, name, link, icon));
  if (answer === 'exists') Alert.alert('Shortcut', `This ${kind} is already on your home screen.`);
}

export function createDrawingShortcut(id: string, name: string, thumbnailUri?: string | null) {
  void pinShortcut('drawing', id, name, thumbnailUri || null);
}

export function createFolderShortcut(id: string, name: string) {
  void pinShortcut('folder', id, name, null);
}
