/*
 * Draws the ring of eight places: a raised band for the first six and a recess for undo and redo.
 * The ground comes first, then the highlights, then one wedge per entry, so labels and icons stay
 * on top. An entry's index picks its span, and the active and the previous index together tell
 * from where the highlight runs.
 */
import { memo, useId, useMemo } from 'react';
import { Defs, FeDropShadow, Filter, Path, RadialGradient, Stop, Svg } from 'react-native-svg';
import { useStyled } from '#/styling';
import type { RingEntry } from './entries';
import {
  BOX,
  CENTER,
  isUpper,
  middleOf,
  type Span,
  sector,
  shortestTurn,
  spoke,
  TOOL_SPAN,
  TOOLS_RING,
  toolSpan,
} from './geometry';
import { Highlight } from './Highlight';
import { hairline } from './tints';
import { Wedge } from './Wedge';

/**
 * Entries take their span by index, so a ninth entry would find none here.
 */
const SPANS = Array.from({ length: 8 }, (_, index) => toolSpan(index));
const UNDO = 6;
/**
 * Ends where undo begins: places 0 to 5.
 */
const BAND: Span = { start: SPANS[0].start, end: SPANS[UNDO].start };
const HISTORY: Span = { start: SPANS[UNDO].start, end: SPANS[UNDO + 1].end };
/**
 * Lines at the starts of the places from first up to, but not including, last. For the band, 1 to
 * 6 gives five inner lines; for the recess, 7 to 8 gives the single one between undo and redo.
 */
const dividers = (first: number, last: number) =>
  SPANS.slice(first, last)
    .map(({ start }) => spoke(TOOLS_RING, start))
    .join('');

interface ToolsRingProps {
  entries: readonly RingEntry[];
  /** -1: none. */
  activeIndex: number;
  lastIndex: number;
  collabActive: boolean;
  /** Degrees by which the ring is turned. */
  turn: number;
  scale: number;
}

export const ToolsRing = memo(function ToolsRing({ entries, activeIndex, lastIndex, ...props }: ToolsRingProps) {
  const { collabActive, turn, scale } = props;
  // Kept between renders because every wedge is memoised and would draw anew for a new array. The
  // shift is a length and grows with the scale, 8 at a scale of 2; the shrinking is a ratio and
  // does not.
  const press = useMemo(
    () => [
      { p: 'translateY' as const, from: 0, to: 4 * scale },
      { p: 'scale' as const, from: 1, to: 0.92 },
    ],
    [scale],
  );
  // Also -1 if the entries shown have no collab among them. Otherwise its wedge is lit in addition
  // to the active one.
  const collab = collabActive ? entries.findIndex(({ key }) => key === 'collab') : -1;
  const size = BOX * scale;
  // The key holds the first entry's key as well as the index, so the highlight also starts afresh
  // when other entries fill the ring. From place 1 to place 3 it starts at -2 × TOOL_SPAN, which
  // is where it was.
  return (
    <>
      <Ground size={size} />
      {collab >= 0 && <Highlight ring={TOOLS_RING} span={SPANS[collab]} size={size} />}
      {activeIndex >= 0 && (
        <Highlight
          key={`${entries[0].key} ${activeIndex}`}
          ring={TOOLS_RING}
          span={SPANS[activeIndex]}
          size={size}
          from={shortestTurn((lastIndex - activeIndex) * TOOL_SPAN)}
        />
      )}
      {entries.map((entry, index) => (
        <Wedge
          key={entry.key}
          entry={entry}
          ring={TOOLS_RING}
          span={SPANS[index]}
          scale={scale}
          active={index === activeIndex || index === collab}
          turn={turn}
          labelRadius={isUpper(middleOf(SPANS[index]) + turn) ? 68 : 73}
          labelReach={20.25}
          iconRadius={89}
          pressId={`tool:${entry.key}`}
          press={press}
        />
      ))}
    </>
  );
});

/** The raised band of slots or tools, and the recess that holds undo and redo. */
const Ground = memo(function Ground({ size }: { size: number }) {
  const id = useId().replace(/\W/g, '');
  const { prop } = useStyled();
  const face = prop(({ colors, dark }) => (dark ? colors.hover : colors.surface));
  const line = prop(hairline);
  // Strength of both the band's shadow and the recess. In the dark theme the recess has 0.27 (0.45
  // × 0.6) at its inner edge and the full 0.45 at its rim.
  const depth = prop(({ dark }) => (dark ? 0.45 : 0.16));
  // The recess is painted before the band, so that the band's shadow falls onto it.
  return (
    <Svg width={size} height={size} viewBox={`0 0 ${BOX} ${BOX}`} pointerEvents="none">
      <Defs>
        <Filter id={`${id}s`} x="-5%" y="-5%" width="110%" height="110%">
          <FeDropShadow dx={0} dy={1.8} stdDeviation={2.25} floodColor="#000" floodOpacity={depth} />
          <FeDropShadow dx={0} dy={0.8} stdDeviation={0.8} floodColor="#000" floodOpacity={depth} />
        </Filter>
        <RadialGradient id={`${id}i`} gradientUnits="userSpaceOnUse" cx={CENTER} cy={CENTER} r={TOOLS_RING.outer}>
          <Stop offset={TOOLS_RING.inner / TOOLS_RING.outer} stopColor="#000" stopOpacity={depth * 0.6} />
          <Stop offset={0.72} stopColor="#000" stopOpacity={depth * 0.2} />
          <Stop offset={0.92} stopColor="#000" stopOpacity={depth * 0.25} />
          <Stop offset={1} stopColor="#000" stopOpacity={depth} />
        </RadialGradient>
      </Defs>
      <Path d={sector(TOOLS_RING, HISTORY)} fill={`url(#${id}i)`} />
      <Path d={dividers(UNDO + 1, UNDO + 2)} stroke={line} strokeWidth={0.5} />
      <Path d={sector(TOOLS_RING, BAND)} fill={face} stroke={line} strokeWidth={0.5} filter={`url(#${id}s)`} />
      <Path d={dividers(1, UNDO)} stroke={line} strokeWidth={0.5} />
    </Svg>
  );
});
