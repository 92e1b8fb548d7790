import { memo, useEffect, useMemo, useRef } from 'react';
import { View } from 'react-native';
import { Polyline, Rect, Svg } from 'react-native-svg';
import type { Appearance, LabDriver, Pt } from '#/lib/labs/apparatusTypes';
import { labApply, labApplyLive, labEditBegin, labEditCommit, reportFailure } from '#/lib/labs/edits';
import {
  driverPointFromDrag,
  type LabHandlesView,
  labSnapDriverEnd,
  labSnapDriverPoint,
  makeScreenToWorldDelta,
  readHandles,
} from '#/lib/labs/geometry';
import { type LabItemInfo, readLabInfo, unitScale } from '#/lib/labs/itemInfo';
import { itemUnitScale, type LabItem, labItem } from '#/lib/labs/registry';
import { labsRuntime } from '#/lib/labs/runtime';
import { readLabSelection } from '#/lib/labs/selected';
import { LABS_HANDLES, LABS_OVERLAY_HIDDEN, LABS_SELECTED } from '#/lib/labs/slots';
import {
  useEngine,
  useVynDataState,
  useVynState,
  useVynValueState,
  type VynEngine,
  VynGestureHandler,
} from '#/native-package';
import { StyleSheet, usePlivex } from '#/styling';

/** Points of the selected piece that can be dragged, and its helper lines, over the canvas. */
export const LabHandles = memo(() => {
  const ids = readLabSelection(useVynDataState(LABS_SELECTED));
  const text = useVynDataState(LABS_HANDLES);
  const view = useMemo(() => readHandles(text), [text]);
  const isHidden = useVynValueState(LABS_OVERLAY_HIDDEN) >= 1;
  if (ids.length !== 1) return null;
  const isEmpty = view.handles.length + view.lines.length === 0;
  return (
    <View pointerEvents="box-none" style={styles.layer}>
      {!isHidden && !isEmpty && <XRay view={view} />}
      {view.handles.map(({ index, x, y }) => (
        <Handle key={`${ids[0]} ${index}`} itemId={ids[0]} index={index} x={x} y={y} all={view.handles} />
      ))}
    </View>
  );
});

export default LabHandles;

const SIDE = 12;

function XRay({ view }: { view: LabHandlesView }) {
  const { width, height } = usePlivex().settled;
  return (
    <View pointerEvents="none" style={StyleSheet.absoluteFill}>
      <Svg width={width} height={height} viewBox={`0 0 ${width} ${height}`}>
        {view.lines.map((line, at) => (
          <Polyline
            key={at}
            points={line.map(({ x, y }) => `${x},${y}`).join(' ')}
            fill="none"
            stroke="#f2cd66"
            strokeWidth={2}
            strokeLinejoin="round"
          />
        ))}
        {view.handles.map(({ index, x, y }) => (
          <Rect
            key={index}
            x={x - SIDE / 2}
            y={y - SIDE / 2}
            width={SIDE}
            height={SIDE}
            fill="#f2cd66"
            stroke="#bf8e06"
            strokeWidth={3}
            strokeLinejoin="round"
            transform={`rotate(45 ${x} ${y})`}
          />
        ))}
      </Svg>
    </View>
  );
}

/** What a drag needs of its beginning. */
interface Drag {
  engine: VynEngine;
  /** As it was then: it is drawn anew under the finger, and its box with it. */
  entry: LabItem;
  info: LabItemInfo;
  driver: LabDriver;
  start: Pt;
  unit: number;
  /** The way in the world for a finger's way in dp. */
  toWorld(dx: number, dy: number): Pt;
  /** What the handle has changed so far, as it was before. */
  before: Appearance;
  /** The latest change that was sent, as a text. */
  sent: string;
}

function beginDrag(engine: VynEngine | null, id: number, index: number): Drag | null {
  const entry = labItem(id);
  const info = engine && readLabInfo(engine, id);
  const driver = entry?.render.drivers.find((each) => each.index === index);
  if (!engine || !entry || !info || !driver?.at) return null;
  const pixels = unitScale(engine);
  const delta = makeScreenToWorldDelta(engine);
  labEditBegin(engine, id);
  return {
    engine,
    entry: { ...entry },
    info,
    driver,
    start: driver.at,
    unit: itemUnitScale(engine, entry, info),
    toWorld: (dx, dy) => delta(dx * pixels, dy * pixels),
    before: {},
    sent: '{}',
  };
}

/**
 * What the piece looks like with its handle under the finger. Told from where the drag began: what was last drawn may lag
 * behind what is on its way.
 */
function appearanceAt(drag: Drag, dx: number, dy: number): Appearance {
  const { engine, entry, info, driver, start, unit, before } = drag;
  const free = driverPointFromDrag(info, driver, start, drag.toWorld(dx, dy), unit);
  const at = labSnapDriverPoint(engine, entry, info, driver, free, unit);
  const change = labsRuntime()?.driverAppearance(entry.type, driver.index, entry.appearance, at) ?? {};
  for (const key of Object.keys(change)) before[key] = entry.appearance[key];
  return { ...before, ...change };
}

interface HandleProps {
  itemId: number;
  index: number;
  x: number;
  y: number;
  all: LabHandlesView['handles'];
}

/** On a short piece the touch areas lie over each other: the finger means the handle that it is nearest to. */
function nearestTo(handles: HandleProps['all'], x: number, y: number): number {
  const distance = (handle: Pt) => Math.hypot(handle.x - x, handle.y - y);
  return handles.reduce((best, each) => (distance(each) < distance(best) ? each : best)).index;
}

const TOUCH = 44;

function Handle({ itemId, index, x, y, all }: HandleProps) {
  const { ref } = useEngine();
  const [isDragged, setDragged] = useVynState(`labs:handleDrag:${itemId}:${index}`, 0);
  const drag = useRef<Drag>(null);
  /** It stays where the drag began, so that the finger's way is measured in one frame. */
  const place = useRef({ x, y });
  if (!isDragged) place.current = { x, y };

  const end = async (change: Appearance | null) => {
    const running = drag.current;
    drag.current = null;
    if (!running) return;
    const { engine } = running;
    try {
      await labApply(engine, itemId, { appearance: change ?? {} });
    } catch (error) {
      reportFailure(error);
    } finally {
      labSnapDriverEnd(engine, itemId);
      labEditCommit(engine, itemId);
    }
  };
  // The piece may go away under the finger.
  const latestEnd = useRef(end);
  latestEnd.current = end;
  useEffect(() => () => void latestEnd.current(null), []);

  return (
    <VynGestureHandler
      testID={`lab-driver-${index}`}
      onPanBegin={(touch) => {
        const meant = nearestTo(all, x + touch.x - touch.dx - TOUCH / 2, y + touch.y - touch.dy - TOUCH / 2);
        drag.current = beginDrag(ref.current, itemId, meant);
        setDragged(1);
      }}
      onPanUpdate={({ dx, dy }) => {
        if (!drag.current) return;
        const appearance = appearanceAt(drag.current, dx, dy);
        const text = JSON.stringify(appearance);
        if (text === drag.current.sent) return;
        drag.current.sent = text;
        labApplyLive(drag.current.engine, itemId, { appearance });
      }}
      onPanEnd={({ dx, dy }) => {
        void end(drag.current && appearanceAt(drag.current, dx, dy)).then(() => setDragged(0));
      }}
      style={[styles.handle, { left: place.current.x - TOUCH / 2, top: place.current.y - TOUCH / 2 }]}
    />
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill },
  handle: { position: 'absolute', width: TOUCH, height: TOUCH },
});
