import { TextInput, type View } from 'react-native';
import type { Rect } from './sideBarGeometry';

const NO_ANSWER_MS = 80;

type Measurable = Pick<View, 'measureInWindow'>;

/** In window coordinates; nothing when the view doesn't answer in time. */
export function measureView(view: Measurable | null | undefined): Promise<Rect | undefined> {
  return new Promise((resolve) => {
    if (!view?.measureInWindow) return resolve(undefined);
    setTimeout(() => resolve(undefined), NO_ANSWER_MS);
    view.measureInWindow((x, y, w, h) => resolve({ x, y, w, h }));
  });
}

/** Nothing when no input has the focus or it can't be measured. */
export const measureFocusedInput = () => measureView(TextInput.State.currentlyFocusedInput?.());

/** Calls back once, with nothing when there is nothing to tell. */
export function measureFocusedInputRect(callback: (rect?: Rect) => void) {
  void measureFocusedInput().then(callback);
}
