/**
 * The HTML behind the texts on the canvas, by item id. The engine keeps only what it draws; editing a text needs its HTML
 * again. The engine never gives an id twice, so entries of closed drawings fit no other item.
 */
import { reduceHtml } from '#/native-package/reduceHtml';

const sources = new Map<number, string>();

/** Texts of files and peers end up in the editor's page, so only what the editor itself writes is kept. */
export function setRichTextSource(id: number, html: string) {
  if (id > 0) sources.set(id, reduceHtml(html));
}

export const getRichTextSource = (id: number): string => sources.get(id) ?? '';
