/** Runs in a page of its own that a test kills while it writes: every round writes its number everywhere. */
import { keyValue } from './keyValue.ts';
import { saveDrawing } from './savedDrawings.ts';

export const PIECES = 200;
export const textOf = (round: number) => `${round} `.repeat(20_000);

if (window.name === 'killed writer') {
  let round = Number((await keyValue.get('first'))?.split(' ')[0] ?? 0);
  const write = () => {
    round++;
    keyValue.set('first', textOf(round));
    const text = textOf(round).slice(0, 500);
    const pieces = Array.from({ length: PIECES }, (_, index) => ({
      lid: index + 1,
      layer: 1,
      parent: 0,
      order: index,
      start: text,
      points: '',
    }));
    saveDrawing('drawing', String(round), pieces, round % 5 ? [] : undefined);
    keyValue.set('last', textOf(round));
    setTimeout(write, round % 3);
  };
  write();
  window.parent.postMessage('writing');
}
