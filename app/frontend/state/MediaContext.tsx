/*
 * Gives the components below the provider the pictures and documents of the open drawing. The
 * lists in `mediaStore` hold the entries of all drawings; the provider filters them for reading,
 * while the operations read the whole lists at the moment of the call and write them back.
 * Removing a picture also starts the deletion of its file, provided the engine can tell that it is
 * unused.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { deleteDurableMediaUri } from '#/lib/images/durableMedia';
import { type EngineHolder, useEngine } from '#/native-package';
import { drawingStore, useActiveDrawingId } from './drawingStore';
import { isPictureInUse, type MediaDoc, type MediaItem, mediaStore, mediaStoreSetMedia } from './media/mediaStore';

type Added<T> = Omit<T, 'id' | 'createdAt' | 'drawingId'>;

/**
 * The answer of `addMedia` where no provider stands above; nothing is stored then.
 */
const NO_IMAGE: MediaItem = { id: '', uri: '', createdAt: 0, drawingId: '' };
const NO_DOC: MediaDoc = { id: '', name: '', kind: '', pages: [], createdAt: 0, drawingId: '' };
const nothing = () => {};

/** The gallery of the open drawing. */
export interface Media {
  media: MediaItem[];
  docs: MediaDoc[];
  addMedia(fields: Added<MediaItem>): MediaItem;
  addDoc(fields: Added<MediaDoc>): MediaDoc;
  updateMedia(id: string, patch: Partial<MediaItem>): void;
  removeMedia(id: string): void;
  removeDoc(id: string): void;
  clear(): void;
}

const MediaContext = createContext<Media>({
  media: [],
  docs: [],
  addMedia: () => NO_IMAGE,
  addDoc: () => NO_DOC,
  updateMedia: nothing,
  removeMedia: nothing,
  removeDoc: nothing,
  clear: nothing,
});

export const useMediaStore = () => useContext(MediaContext);

/**
 * Keeps ids apart that are made within the same millisecond.
 */
let made = 0;
/**
 * Spread after the caller's fields, so id, time and drawing are always the ones made here.
 */
const birth = () => ({
  id: `${Date.now()}-${++made}`,
  createdAt: Date.now(),
  drawingId: drawingStore.get('activeId'),
});

/**
 * The engine is taken from the ref at the time of the removal. Without one the file stays.
 */
async function deleteUnusedFile({ current: engine }: EngineHolder['ref'], uri: string) {
  // Unsure counts as used: a hole in a drawing is worse than a file too many.
  const isUsed = engine ? await isPictureInUse(engine, uri).catch(() => true) : true;
  if (!isUsed) await deleteDurableMediaUri(uri);
}

/**
 * Takes the ref and not the engine, so the operations stay the same objects when the engine is
 * replaced.
 */
const operations = (engineRef: EngineHolder['ref']): Omit<Media, 'media' | 'docs'> => ({
  addMedia(fields) {
    const item = { ...fields, ...birth() };
    mediaStoreSetMedia([...mediaStore.get('media'), item]);
    return item;
  },
  addDoc(fields) {
    const doc = { ...fields, ...birth() };
    mediaStore.set('docs', [...mediaStore.get('docs'), doc]);
    return doc;
  },
  updateMedia(id, patch) {
    mediaStoreSetMedia(mediaStore.get('media').map((item) => (item.id === id ? { ...item, ...patch } : item)));
  },
  removeMedia(id) {
    const media = mediaStore.get('media');
    const removed = media.find((item) => item.id === id);
    // With an unknown id `removed` is undefined, so every item stays and no file is touched.
    mediaStoreSetMedia(media.filter((item) => item !== removed));
    if (removed) void deleteUnusedFile(engineRef, removed.uri);
  },
  removeDoc(id) {
    const docs = mediaStore.get('docs');
    mediaStore.set(
      'docs',
      docs.filter((doc) => doc.id !== id),
    );
  },
  clear() {
    mediaStoreSetMedia([]);
    mediaStore.set('docs', []);
  },
});

export function MediaProvider({ children }: { children?: ReactNode }) {
  const { ref } = useEngine();
  const activeId = useActiveDrawingId();
  const allMedia = mediaStore.use('media');
  const allDocs = mediaStore.use('docs');
  const actions = useMemo(() => operations(ref), [ref]);
  const value = useMemo(() => {
    // An entry without a drawing id shows in every drawing.
    const isHere = ({ drawingId }: { drawingId: string }) => !drawingId || drawingId === activeId;
    return { media: allMedia.filter(isHere), docs: allDocs.filter(isHere), ...actions };
  }, [allMedia, allDocs, activeId, actions]);
  return <MediaContext value={value}>{children}</MediaContext>;
}
