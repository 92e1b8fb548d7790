/** What holds at the caret. */
export interface EditorFormatState {
  bold: boolean;
  italic: boolean;
  underline: boolean;
  subscript: boolean;
  superscript: boolean;
}

export const NO_FORMAT: EditorFormatState = {
  bold: false,
  italic: false,
  underline: false,
  subscript: false,
  superscript: false,
};

/** What the editor's page posts to the app. */
export type EditorPageMessage =
  /** `seed` counts the texts that the app has given the page: a report of an earlier one comes too late. */
  | { type: 'change'; html: string; byUser: boolean; seed: number }
  | { type: 'height'; height: number }
  | { type: 'selection'; state: EditorFormatState }
  | { type: 'focus' }
  | { type: 'blur' };
