import { withFileUrl } from '../fileUrls';

/** The picture's sides at most `maxDim` long (0 = no limit), in another format; null when the browser can't. */
export async function transcode(source: string, format: string, quality: number, maxDim: number) {
  const picture = new Image();
  picture.crossOrigin = 'anonymous';
  try {
    await withFileUrl(source, (url) => {
      picture.src = url;
      return picture.decode();
    });
  } catch {
    return null; // missing, or no picture
  }
  const longer = Math.max(picture.naturalWidth, picture.naturalHeight);
  const scale = maxDim > 0 && longer > maxDim ? maxDim / longer : 1;
  const width = Math.max(1, Math.round(picture.naturalWidth * scale));
  const height = Math.max(1, Math.round(picture.naturalHeight * scale));

  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  const type = `image/${format === 'jpg' ? 'jpeg' : format}`;
  if (type === 'image/jpeg') {
    // It knows no transparency; without paper below, clear places would turn black.
    context.fillStyle = '#fff';
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  const blob = await canvas.convertToBlob({ type, quality: quality / 100 });
  // A browser that lacks the format gives a PNG instead.
  return blob.type === type ? new Uint8Array(await blob.arrayBuffer()) : null;
}
