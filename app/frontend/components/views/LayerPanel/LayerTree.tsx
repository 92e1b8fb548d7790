import { memo, type ReactElement, type Ref, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import {
  LayoutAnimation,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native';
import { usePlivex, useStyled } from '#/styling';
import { ITEM_ROW_H, ROW_H } from './constants';
import { countUntil, remember } from './lookups';
import type { PanelNode } from './panelNodes';
import { countDescendants, type FlatRow, FOLD_THRESHOLD, flattenTree, pathTo, toggleCheck } from './treeRows';

export interface TreeRow extends FlatRow {
  /** Where the row stands among the items of its layer; the layer's own row stands where it is put. */
  top?: number;
  checkedValue: boolean;
  isExpanded: boolean;
  onToggleCheck(node: PanelNode): void;
  onToggleExpand(nodeId: string): void;
}

export interface LayerTreeRef {
  /** The rows in sight stay for the motion, wherever the next change puts them. */
  prepareForLayoutAnimationRender(): void;
}

interface LayerTreeProps {
  data: readonly PanelNode[];
  expandedIds: readonly string[];
  checkedIds: readonly string[];
  onExpandedChange(ids: string[]): void;
  onCheckedChange(ids: string[]): void;
  /** The element's key is the node's id. */
  renderRow(row: TreeRow): ReactElement;
  style?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
  listRef: Ref<LayerTreeRef>;
}

/** Rows are made so far ahead, and anew after as much scrolling. */
const AHEAD = 180;

/** The next change of the list moves its rows. */
export function animateRows(list: LayerTreeRef | null) {
  list?.prepareForLayoutAnimationRender();
  LayoutAnimation.configureNext(LayoutAnimation.Presets.easeInEaseOut);
}

/** Layers and their items. Only rows in sight are made; a layer's own row stays on top while its items pass beneath it. */
export function LayerTree({
  data,
  expandedIds,
  checkedIds,
  onExpandedChange,
  onCheckedChange,
  renderRow,
  style,
  contentContainerStyle,
  listRef,
}: LayerTreeProps) {
  const styled = useStyled();
  const { height } = usePlivex().settled;
  const [scrolled, setScrolled] = useState(0);
  const expanded = useMemo(() => new Set(expandedIds), [expandedIds]);
  const checked = useMemo(() => new Set(checkedIds), [checkedIds]);
  // A layer that hasn't changed keeps its rows.
  const sectionOf = useMemo(() => remember((node: PanelNode) => layOut(flattenTree([node], expanded))), [expanded]);
  const { kept, shown, ref } = useKeptRows();
  useImperativeHandle(listRef, () => ref, [ref]);

  const latest = useRef({ data, expandedIds, checkedIds, onExpandedChange, onCheckedChange });
  latest.current = { data, expandedIds, checkedIds, onExpandedChange, onCheckedChange };
  const [toggles] = useState(() => ({
    onToggleExpand(id: string) {
      const { data, expandedIds, onExpandedChange } = latest.current;
      const node = pathTo(id, data).at(-1);
      if (!node || countDescendants(node) <= FOLD_THRESHOLD) animateRows(ref);
      const isExpanded = expandedIds.includes(id);
      onExpandedChange(isExpanded ? expandedIds.filter((each) => each !== id) : [...expandedIds, id]);
    },
    onToggleCheck(node: PanelNode) {
      const { data, checkedIds, onCheckedChange } = latest.current;
      onCheckedChange(toggleCheck(checkedIds, node.id, data));
    },
  }));

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
    setScrolled(Math.floor(nativeEvent.contentOffset.y / AHEAD) * AHEAD);
  const [first, last] = [scrolled - AHEAD, scrolled + height + AHEAD];

  shown.clear();
  const rowOf = (row: FlatRow, top?: number) => {
    const { id } = row.node;
    shown.add(id);
    const state = { checkedValue: checked.has(id), isExpanded: expanded.has(id) };
    return renderRow({ ...row, ...toggles, ...state, top });
  };
  let top = 0;
  const sections = data.map((node) => {
    const { head, rows, height: rowsHeight } = sectionOf(node);
    const start = top + ROW_H;
    // The layer's own row stays in sight as long as its items are.
    const isNear = top < last && start + rowsHeight > first;
    top = start + rowsHeight;
    const isShown = isNear || kept.has(node.id);
    const near = isNear || kept.size > 0 ? rowsBetween(rows, first - start, last - start, kept) : [];
    return [
      isShown ? rowOf(head) : <Gap key={node.id} height={ROW_H} />,
      near.length === 0 ? (
        <Gap key={`${node.id}:items`} height={rowsHeight} />
      ) : (
        <View key={`${node.id}:items`} style={{ height: rowsHeight }}>
          {near.map((placed) => rowOf(placed.row, placed.top))}
        </View>
      ),
    ];
  });
  return (
    <ScrollView
      testID="layers"
      onScroll={onScroll}
      scrollEventThrottle={16}
      stickyHeaderIndices={data.map((_, index) => 2 * index)}
      keyboardShouldPersistTaps="handled"
      style={styled(style)}
      contentContainerStyle={styled(contentContainerStyle)}
    >
      {sections.flat()}
    </ScrollView>
  );
}

/** In place of rows out of sight. */
const Gap = memo(({ height }: { height: number }) => <View style={{ height }} />);

interface PlacedRow {
  row: FlatRow;
  /** Below the layer's own row. */
  top: number;
}

/** A layer's rows, its own first. */
function layOut([head, ...below]: readonly FlatRow[]) {
  let height = 0;
  const rows = below.map((row): PlacedRow => {
    const top = height;
    if (!row.hidden) height += ITEM_ROW_H;
    return { row, top };
  });
  return { head, rows, height };
}

function rowsBetween(rows: readonly PlacedRow[], first: number, last: number, kept: ReadonlySet<string>) {
  if (kept.size > 0) return rows.filter(({ row, top }) => kept.has(row.node.id) || (top >= first && top < last));
  return rows.slice(
    countUntil(rows, ({ top }) => top >= first),
    countUntil(rows, ({ top }) => top >= last),
  );
}

/** Rows that a motion takes out of sight are still seen on their way. */
function useKeptRows() {
  const [kept, setKept] = useState<ReadonlySet<string>>(NONE);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const [{ shown, ref }] = useState(() => {
    const shown = new Set<string>();
    const prepareForLayoutAnimationRender = () => {
      setKept(new Set(shown));
      clearTimeout(timer.current);
      timer.current = setTimeout(() => setKept(NONE), LayoutAnimation.Presets.easeInEaseOut.duration);
    };
    return { shown, ref: { prepareForLayoutAnimationRender } satisfies LayerTreeRef };
  });
  return { kept, shown, ref };
}

const NONE: ReadonlySet<string> = new Set();
