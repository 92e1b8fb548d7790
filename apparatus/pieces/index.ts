/** All pieces, in the sections in which a teacher looks for them. */
import type { Piece } from '../piece';
import { containers } from './containers';

export type Section = { module: string; id: string; label: string; pieces: Piece[] };

export const sections: Section[] = [{ module: 'chemistry', id: 'Containers', label: 'Containers', pieces: containers }];

export const pieces = sections.flatMap((section) => section.pieces);
const byType = new Map(pieces.map((piece) => [piece.type, piece]));
export const pieceOf = (type: string) => byType.get(type);
