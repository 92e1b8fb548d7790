import { toDurableMediaUri } from '#/lib/images/durableMedia';
import { pickDocuments, pickImages } from '#/lib/systemActions';
import { type Media, useMediaStore } from '#/state/MediaContext';
import { type MediaItem, offerNewMedia } from '#/state/media/mediaStore';

const DOCUMENT_TYPES = [
  'application/pdf',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
];

/** The picture shows at once; its own copy takes its place when it is made, and only that one is shared. */
async function keepCopy(item: MediaItem, updateMedia: Media['updateMedia']) {
  const uri = await toDurableMediaUri(item.uri, item.id, item.name);
  const copy = { uri: uri || item.uri, pickedUri: item.uri };
  if (copy.uri !== item.uri) updateMedia(item.id, copy);
  offerNewMedia({ ...item, ...copy });
}

/** An open photo takes much memory: each waits for the one before, also for those of an earlier pick. */
let lastCopy = Promise.resolve();

/** Both tell whether anything was picked. */
export function useAssetImports() {
  const { addMedia, addDoc, updateMedia } = useMediaStore();
  return {
    async importImages() {
      const { canceled, assets } = await pickImages({ multiple: true });
      if (canceled) return false;
      for (const { uri, width, height, fileName } of assets) {
        if (!uri) continue;
        const item = addMedia({ uri, width, height, name: fileName || undefined });
        lastCopy = lastCopy.then(() => keepCopy(item, updateMedia));
      }
      return true;
    },
    async importDocuments() {
      const { canceled, assets } = await pickDocuments({ types: DOCUMENT_TYPES, multiple: true });
      if (canceled) return false;
      for (const { uri, name, size } of assets) {
        if (!uri || !name) continue;
        const kind = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
        addDoc({ name, kind, size, pages: [] });
      }
      return true;
    },
  };
}
