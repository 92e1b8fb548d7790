/** Where pictures of items may lie. */

/**
 * A file or a peer may name such a source. Any other names something on this device, and showing or sharing the drawing
 * would read it: private files would leave with the next copy.
 */
export const isForeignSourceAllowed = (src: string) => /^(kv|lab|collab|https?):\/\/|^data:/i.test(src);
