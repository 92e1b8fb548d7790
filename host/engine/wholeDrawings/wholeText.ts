import { pieceTexts, type SavedDrawing } from '../storage/savedDrawings.ts';

/** A saved drawing as the one text that readers expect. */
export function wholeText(saved: SavedDrawing): string {
  const { pictures: _, ...head } = JSON.parse(saved.head);
  const texts = pieceTexts(
    saved,
    head.layers.map(({ id }: { id: number }) => id),
  );
  return JSON.stringify({ ...head, version: 2, itemsPayloadJson: `[${texts.join(',')}]` });
}
