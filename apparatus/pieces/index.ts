/** All pieces, in the sections in which a teacher looks for them. */
import type { Piece } from '../piece';
import { accessories } from './accessories';
import { containers } from './containers';
import { chromatography, devices, storage } from './devices';
import { condensers, distillation } from './distillation';
import { equipment } from './equipment';
import { filtering } from './filtering';
import { ceramic, metallic } from './hardware';
import { heating } from './heating';
import { extraction, measurement } from './measurement';
import { organic, otherBiology } from './organic';
import { dynamics, electricity, optics } from './physics';
import { arrowLabel, arrows, basicShapes, solids } from './shapes';
import { tubes } from './tubes';
import { labelling, medical, substances } from './various';

/** `id` differs from `label` where two modules have a section of the same name. */
export type Section = { module: string; id: string; label: string; pieces: Piece[] };

/**
 * The id falls back to the label, so a fourth argument is needed only when the two must differ.
 * The module is not part of the id, so equal labels in two modules would otherwise give equal ids.
 */
const section = (module: string, label: string, pieces: Piece[], id = label): Section => ({
  module,
  id,
  label,
  pieces,
});

/**
 * The order here carries over into `pieces` below, so moving a section also moves its pieces in
 * the flat list.
 */
export const sections = [
  section('Chemistry', 'Containers', containers),
  section('Chemistry', 'Filtering', filtering),
  section('Chemistry', 'Metallic', metallic),
  section('Chemistry', 'Ceramic', ceramic),
  section('Chemistry', 'Devices', devices),
  section('Chemistry', 'Chromatography', chromatography),
  section('Chemistry', 'Storage', storage),
  section('Heating', 'Heating', heating),
  section('Various', 'Substances', substances),
  section('Various', 'Labelling', labelling),
  section('Various', 'Medical', medical),
  section('Various', 'Accessories', accessories),
  section('Shapes', 'Basic shapes', basicShapes),
  section('Shapes', 'Arrows', arrows),
  section('Shapes', '3D', solids),
  section('Biology', 'Equipment', equipment, '_Bio_Equipment'),
  section('Biology', 'Organic', organic),
  section('Biology', 'Other', otherBiology, '_Bio_Other'),
  section('Physics', 'Electric & Magnetic', electricity),
  section('Physics', 'Optics', optics),
  section('Physics', 'Dynamics', dynamics),
  section('Distillation', 'Condensers', condensers),
  section('Distillation', 'Distillation', distillation),
  section('Measurement', 'Measurement', measurement),
  section('Measurement', 'Extraction', extraction, '_Mea_Extraction'),
  section('Transport', 'Tubes', tubes),
];

/**
 * `arrowLabel` belongs to no section, so it can be found by type although the sections do not list
 * it.
 */
export const pieces = [...sections.flatMap((section) => section.pieces), arrowLabel];
/**
 * Built once, when the module loads. Types have to be unique: of two pieces with the same type,
 * the map keeps the later one, while a `find` on `pieces` would return the earlier.
 */
const byType = new Map(pieces.map((piece) => [piece.type, piece]));
/**
 * Gives undefined for an unknown type, which callers have to handle.
 */
export const pieceOf = (type: string) => byType.get(type);
