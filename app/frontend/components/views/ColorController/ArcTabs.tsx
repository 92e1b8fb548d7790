/*
 * Draws tabs along an arc, with a pill behind the current one that slides over from the tab
 * before. The arc is cut into equal parts; `ArcBand` reports which part was pressed, and the owner
 * changes `value`. A new value gives the pill a new key, so it is made again at its final place
 * and turned back by the distance to the previous tab, from where it moves in. The track lies
 * lowest, the pill on it and the labels on top.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { Path, Svg } from 'react-native-svg';
import { ArcText } from '#/components/ui/ArcText';
import { arcPath } from '#/components/ui/slider/arc';
import { setVynValue, VynAnimatedView } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { ArcBand, type BandProps } from './arcBand';
import { type Sector, sectorPath } from './sector';

/** 1 from the first tabs on: a pill that appears later slides to its place. */
const GO = '__arcTabsGo';

interface ArcTabsProps<Key extends string> extends BandProps {
  tabs: readonly { key: Key; label: string }[];
  value: Key;
  onChange(key: Key): void;
  /** For a strip in the upper half of the screen: the labels' feet point to the centre. */
  flipLabels?: boolean;
}

/** Tabs along an arc. */
export function ArcTabs<Key extends string>({ tabs, value, onChange, flipLabels = false, ...band }: ArcTabsProps<Key>) {
  const styled = useStyled();
  const { size, radius, thickness, startAngle, endAngle } = band;
  const center = size / 2;
  // Without tabs this avoids a division by zero.
  const count = Math.max(1, tabs.length);
  // Degrees for each tab: an arc of 82 degrees with five tabs gives 16.4.
  const part = (endAngle - startAngle) / count;
  // A value that no tab has selects the first one.
  const current = Math.max(
    0,
    tabs.findIndex(({ key }) => key === value),
  );
  // Holds the index of the render before. It is written in an effect, so while rendering it is
  // still the old one. From tab 0 to tab 2 at 16.4 degrees the pill starts at -32.8, which is
  // where tab 0 lies.
  const previous = useRef(current);
  useEffect(() => {
    previous.current = current;
  });
  useEffect(() => setVynValue(GO, 1), []);

  // Insets and corners are meant for a thickness of 28 and grow with it.
  const k = thickness / 28;
  const track = { center, inner: radius - thickness / 2, outer: radius + thickness / 2 };
  const inset = 2.5 * k;
  // The same inset as an angle, measured at the middle of the track, so the gap at the pill's
  // sides matches that at its edges. With radius 230 and inset 2.5 it is about 0.62 degrees.
  const sideInset = ((inset / radius) * 180) / Math.PI;
  // At a thickness of 28 this gives 9.52; thin tracks stop at 8.
  const fontSize = Math.max(8, 0.34 * thickness);
  // The path is the line the letters stand on. It is moved towards their feet by about a third of
  // their size, which brings their middle to the middle of the track.
  const labelRadius = radius + (flipLabels ? -0.35 : 0.35) * fontSize;
  return (
    <ArcBand
      {...band}
      parts={count}
      onPress={(at) => {
        // Pressing the current tab reports nothing.
        const tab = tabs[at];
        if (tab && tab.key !== value) onChange(tab.key);
      }}
    >
      <Svg width={size} height={size} style={StyleSheet.absoluteFill}>
        <Path
          d={sectorPath({ ...track, start: startAngle, end: endAngle, corner: 4 * k })}
          fill={styled.prop(({ colors }) => colors.muted)}
        />
      </Svg>
      <Pill
        key={current}
        size={size}
        turn={(previous.current - current) * part}
        sector={{
          center,
          inner: track.inner + inset,
          outer: track.outer - inset,
          start: startAngle + current * part + sideInset,
          end: startAngle + (current + 1) * part - sideInset,
          corner: 2 * k,
        }}
      />
      <Svg width={size} height={size} style={StyleSheet.absoluteFill}>
        {tabs.map(({ key, label }, at) => {
          const ends = [startAngle + at * part, startAngle + (at + 1) * part] as const;
          // Text runs along its path, so the path is reversed for labels whose feet point
          // outwards. The tab's place stays the same.
          const [from, to] = flipLabels ? ends : [ends[1], ends[0]];
          return (
            <ArcText
              key={key}
              text={label}
              path={arcPath({ center, radius: labelRadius }, from, to)}
              size={fontSize}
              weight="500"
              color={styled.prop(({ colors }) => colors[at === current ? 'foreground' : 'muted-foreground'])}
            />
          );
        })}
      </Svg>
    </ArcBand>
  );
}

/** Slides to its place from `turn` degrees beside it, each time it is made. */
function Pill({ size, turn, sector }: { size: number; turn: number; sector: Sector }) {
  const fill = useStyled().prop(({ colors }) => colors['active-bg']);
  // Later renders know another previous tab, and would end the slide at once.
  const [from] = useState(turn);
  // Built from the first `from`, so the object stays the same through later renders.
  const animConfig = useMemo(
    () => ({ durationMs: 240, easing: 'easeOut', props: [{ p: 'rotate', from, to: 0 }] }) as const,
    [from],
  );
  return (
    <VynAnimatedView progressBind={GO} bindSnap animConfig={animConfig} style={StyleSheet.absoluteFill}>
      <Svg width={size} height={size}>
        <Path d={sectorPath(sector)} fill={fill} />
      </Svg>
    </VynAnimatedView>
  );
}
