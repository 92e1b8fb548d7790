/** Unpacks deflated data within a call; the browser's own way would answer later. */

/** A code's symbols by length: how many there are of each, and all of them in order. */
interface Code {
  counts: Uint16Array;
  symbols: Uint16Array;
}

const LONGEST = 15;
const END = 256;
/** The order in which a block tells how long the codes are that tell the lengths of its codes. */
const ORDER = [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15];

function codeOf(lengths: ArrayLike<number>): Code {
  const counts = new Uint16Array(LONGEST + 1);
  for (let i = 0; i < lengths.length; i++) counts[lengths[i]]++;
  counts[0] = 0;
  const places = new Uint16Array(LONGEST + 2);
  for (let length = 1; length <= LONGEST; length++) places[length + 1] = places[length] + counts[length];
  const symbols = new Uint16Array(lengths.length);
  for (let i = 0; i < lengths.length; i++) if (lengths[i]) symbols[places[lengths[i]]++] = i;
  return { counts, symbols };
}

/** From which value on each symbol of a length or distance counts, and how many further bits say how far beyond. */
function steps(first: number, count: number, perBits: number): { base: number; extra: number }[] {
  let base = first;
  return Array.from({ length: count }, (_, i) => {
    const extra = Math.max(0, Math.floor(i / perBits) - 1);
    const step = { base, extra };
    base += 2 ** extra;
    return step;
  });
}
const LENGTHS = [...steps(3, 28, 4), { base: 258, extra: 0 }];
const DISTANCES = steps(1, 30, 2);

const usualLengths = Uint8Array.from({ length: 288 }, (_, i) => (i < 144 ? 8 : i < 256 ? 9 : i < 280 ? 7 : 8));
const usual = [codeOf(usualLengths), codeOf(new Uint8Array(30).fill(5))] as const;

/** The `size` bytes that zlib data holds, or null when it holds anything else. */
export function inflate(data: Uint8Array, size: number): Uint8Array | null {
  const out = new Uint8Array(size);
  let filled = 0;
  let at = 2;
  let bit = 0;

  const take = (count: number): number => {
    let value = 0;
    for (let i = 0; i < count; i++) {
      value |= ((data[at] >> bit) & 1) << i;
      bit = (bit + 1) & 7;
      if (bit === 0) at++;
    }
    return value;
  };
  /** The next symbol; -1 = there is no such code. */
  const read = ({ counts, symbols }: Code): number => {
    let code = 0;
    let first = 0;
    let index = 0;
    for (let length = 1; length <= LONGEST; length++) {
      code |= take(1);
      const count = counts[length];
      if (code < first + count) return symbols[index + code - first];
      index += count;
      first = (first + count) << 1;
      code <<= 1;
    }
    return -1;
  };

  const ownCodes = (): readonly [Code, Code] | null => {
    const [literals, distances, told] = [take(5) + 257, take(5) + 1, take(4) + 4];
    const short = new Uint8Array(19);
    for (let i = 0; i < told; i++) short[ORDER[i]] = take(3);
    const code = codeOf(short);
    const lengths = new Uint8Array(literals + distances);
    for (let i = 0; i < lengths.length; ) {
      const symbol = read(code);
      if (symbol < 0) return null;
      if (symbol < 16) {
        lengths[i++] = symbol;
        continue;
      }
      const again = symbol === 16 ? 3 + take(2) : symbol === 17 ? 3 + take(3) : 11 + take(7);
      if (i + again > lengths.length || (symbol === 16 && i === 0)) return null;
      lengths.fill(symbol === 16 ? lengths[i - 1] : 0, i, i + again);
      i += again;
    }
    return [codeOf(lengths.subarray(0, literals)), codeOf(lengths.subarray(literals))];
  };

  const unpack = ([literals, distances]: readonly [Code, Code]): boolean => {
    while (at <= data.length) {
      const symbol = read(literals);
      if (symbol === END) return true;
      if (symbol < 0 || symbol > 285) return false;
      if (symbol < END) {
        if (filled === size) return false;
        out[filled++] = symbol;
        continue;
      }
      const { base, extra } = LENGTHS[symbol - 257];
      const end = filled + base + take(extra);
      const step = DISTANCES[read(distances)];
      const back = step ? step.base + take(step.extra) : 0;
      if (back === 0 || back > filled || end > size) return false;
      for (; filled < end; filled++) out[filled] = out[filled - back];
    }
    return false;
  };

  const copy = (): boolean => {
    if (bit > 0) at++;
    bit = 0;
    const length = data[at] | (data[at + 1] << 8);
    at += 4;
    if (at + length > data.length || filled + length > size) return false;
    out.set(data.subarray(at, at + length), filled);
    filled += length;
    at += length;
    return true;
  };

  for (let last = false; !last; ) {
    if (at >= data.length) return null;
    last = take(1) === 1;
    const kind = take(2);
    const codes = kind === 1 ? usual : kind === 2 ? ownCodes() : null;
    if (!(kind === 0 ? copy() : codes && unpack(codes))) return null;
  }
  return filled === size ? out : null;
}
