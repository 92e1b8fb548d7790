/** Whether a text shows nothing: tags, blanks and non-breaking spaces alone. */
export const isEmptyHtml = (html: string): boolean =>
  html
    .replace(/<[^>]*>/g, '')
    .replaceAll('&nbsp;', '')
    .trim() === '';
