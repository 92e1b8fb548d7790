/** All pieces, in the sections in which a teacher looks for them. */
import type { Piece } from '../piece';
import { containers } from './containers';
import { chromatography, devices, storage } from './devices';
import { condensers, distillation } from './distillation';
import { filtering } from './filtering';
import { ceramic, metallic } from './hardware';
import { heating } from './heating';
import { extraction, measurement } from './measurement';
import { tubes } from './tubes';

/** `id` differs from `label` where two modules have a section of the same name. */
export type Section = { module: string; id: string; label: string; pieces: Piece[] };

const section = (module: string, label: string, pieces: Piece[], id = label): Section => ({
  module,
  id,
  label,
  pieces,
});

export const sections = [
  section('chemistry', 'Containers', containers),
  section('measurement', 'Measurement', measurement),
  section('measurement', 'Extraction', extraction, '_Mea_Extraction'),
  section('heating', 'Heating', heating),
  section('distillation', 'Condensers', condensers),
  section('distillation', 'Distillation', distillation),
  section('transport', 'Tubes', tubes),
  section('chemistry', 'Filtering', filtering),
  section('chemistry', 'Metallic', metallic),
  section('chemistry', 'Ceramic', ceramic),
  section('chemistry', 'Devices', devices),
  section('chemistry', 'Chromatography', chromatography),
  section('chemistry', 'Storage', storage),
];

export const pieces = sections.flatMap((section) => section.pieces);
const byType = new Map(pieces.map((piece) => [piece.type, piece]));
export const pieceOf = (type: string) => byType.get(type);
