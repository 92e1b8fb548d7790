import { type Brush, CURVE_SIZE, plainBrush } from './brush.ts';
import { readMask } from './png.ts';

/** One family: "pack.json" and the textures that its brushes name. Packs come from a server and are checked whole. */
export interface Pack {
  id: string;
  name: string;
  order: number;
  brushes: Brush[];
}

export type Files = ReadonlyMap<string, Uint8Array>;

const BLOCK = 512;
const FILE_NAME = /^[\w-]{1,80}\.(png|json)$/;
const RENDER_TYPES = ['Stroke', 'Pencil', 'Stamps', 'Wash', 'Screen', 'Mist', 'Fill', 'None'];
/** Beyond these a brush would draw nothing, or draw for ever. */
const LIMITS: Partial<Record<keyof Brush, [number, number]>> = {
  minWidth: [0.01, 1000],
  maxWidth: [0.01, 1000],
  width: [0.01, 1000],
  opacity: [0, 1],
  smoothness: [0, 1],
  flow: [0, 1],
  count: [1, 32],
  sizeJitter: [0, 1],
  edge: [0, 0.99],
  bleed: [0, 1],
  pools: [0, 1],
  rough: [0, 1],
  tooth: [0, 4],
  rim: [0.05, 1],
  motifs: [0, 16],
  nib: [0.02, 1],
  grainScale: [0.01, 100],
};

/** The files of a tar archive, or null unless all of it is there and in order, and each picture can be read. */
export function readArchive(bytes: Uint8Array): Files | null {
  const files = new Map<string, Uint8Array>();
  const text = (from: number, length: number) =>
    new TextDecoder('latin1').decode(bytes.subarray(from, from + length)).replace(/\0.*$/s, '');
  for (let at = 0; at + BLOCK <= bytes.length; ) {
    const head = bytes.subarray(at, at + BLOCK);
    if (head.every((byte) => byte === 0)) return files.size > 0 ? files : null;
    const sum = head.reduce((total, byte, i) => total + (i >= 148 && i < 156 ? 32 : byte), 0);
    const name = text(at, 100);
    const size = Number.parseInt(text(at + 124, 12), 8);
    if (text(at + 257, 5) !== 'ustar' || Number.parseInt(text(at + 148, 8), 8) !== sum) return null;
    if (!FILE_NAME.test(name) || !(size >= 0) || at + BLOCK + size > bytes.length) return null;
    const file = bytes.slice(at + BLOCK, at + BLOCK + size);
    if (name.endsWith('.png') && !readMask(file)) return null;
    files.set(name, file);
    at += BLOCK + Math.ceil(size / BLOCK) * BLOCK;
  }
  return null;
}

function isNumbers(value: unknown): value is number[] {
  return Array.isArray(value) && value.every(Number.isFinite);
}

/** Whether a member has the form that the plain brush shows. */
function fits(name: string, value: unknown): boolean {
  if (name === 'renderTypeName') return RENDER_TYPES.includes(value as string);
  if (name === 'grainTexture') return typeof value === 'string';
  if (name === 'shapeTextures') return Array.isArray(value) && value.every((path) => typeof path === 'string');
  if (name === 'widthBookmarks') return isNumbers(value);
  if (name === 'defaultColor') return isNumbers(value) && value.length === 3;
  const plain = plainBrush[name as keyof Brush];
  if (Array.isArray(plain)) return isNumbers(value) && value.length === CURVE_SIZE;
  if (typeof plain === 'number') {
    const [low, high] = LIMITS[name as keyof Brush] ?? [-1e6, 1e6];
    return typeof value === 'number' && value >= low && value <= high;
  }
  return plain === undefined || typeof value === typeof plain;
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Makes the brushes of a pack whose files lie in `folder`, or null when anything about it is wrong. */
export function readPack(files: Files, folder: string): Pack | null {
  let source: unknown;
  try {
    source = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(files.get('pack.json')));
  } catch {
    // Not a pack: refused like one with wrong members.
    return null;
  }
  if (!isRecord(source)) return null;
  const { id, name, order, brushes } = source;
  if (typeof id !== 'string' || !/^[\w-]+$/.test(id) || typeof name !== 'string' || !Array.isArray(brushes))
    return null;
  const whole: Brush[] = [];
  for (const own of brushes) {
    if (!isRecord(own) || typeof own.id !== 'string' || !own.id || typeof own.name !== 'string') return null;
    if (!Object.entries(own).every(([member, value]) => fits(member, value))) return null;
    const brush: Brush = { ...plainBrush, ...own, packId: id, packName: name };
    const textures = brush.grainTexture ? [...brush.shapeTextures, brush.grainTexture] : brush.shapeTextures;
    if (!textures.every((path) => files.has(path))) return null;
    brush.shapeTextures = brush.shapeTextures.map((path) => `${folder}/${path}`);
    if (brush.grainTexture) brush.grainTexture = `${folder}/${brush.grainTexture}`;
    whole.push(brush);
  }
  return { id, name, order: Number(order) || 0, brushes: whole };
}
