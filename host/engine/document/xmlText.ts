/** What XML can't hold, as PDFs bring it into texts: no program opens a document with one such letter. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are meant
const FORBIDDEN = /[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g;

/** A text as it stands in markup or in its attributes. */
export const xmlText = (text: string) =>
  text.replace(FORBIDDEN, '').replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
