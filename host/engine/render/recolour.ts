import { IMAGE_FILTER } from '#/native-package/engineCodes';

const { Greyscale: GREY, Inverted: INVERTED } = IMAGE_FILTER;

/** Applies an item's colour filter to a whole picture. By hand, since a canvas in Safari has no filters. */
export function recolour(context: CanvasRenderingContext2D, filter: number) {
  if (filter !== GREY && filter !== INVERTED) return;
  const picture = context.getImageData(0, 0, context.canvas.width, context.canvas.height);
  const { data } = picture;
  for (let at = 0; at < data.length; at += 4) {
    const [red, green, blue] = [data[at], data[at + 1], data[at + 2]];
    const grey = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
    data[at] = filter === GREY ? grey : 255 - red;
    data[at + 1] = filter === GREY ? grey : 255 - green;
    data[at + 2] = filter === GREY ? grey : 255 - blue;
  }
  context.putImageData(picture, 0, 0);
}
