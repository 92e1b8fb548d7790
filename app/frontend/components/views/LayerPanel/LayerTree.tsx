import { type ReactNode, type Ref, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import {
  LayoutAnimation,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { ITEM_ROW_H, ROW_H } from './constants';
import type { PanelNode } from './panelTree';
import {
  buildNodeMap,
  buildParentMap,
  countDescendants,
  type FlatRow,
  FOLD_THRESHOLD,
  flattenTree,
  toggleCheck,
} from './treeRows';

export interface TreeRow extends FlatRow {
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
  renderRow(row: TreeRow): ReactNode;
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
  const sections = useMemo(() => layOut(flattenTree(data, expanded)), [data, expanded]);
  const { kept, shown, ref } = useKeptRows();
  useImperativeHandle(listRef, () => ref, [ref]);

  const latest = useRef({ data, expandedIds, checkedIds, onExpandedChange, onCheckedChange });
  latest.current = { data, expandedIds, checkedIds, onExpandedChange, onCheckedChange };
  const [toggles] = useState(() => ({
    onToggleExpand(id: string) {
      const { data, expandedIds, onExpandedChange } = latest.current;
      const node = buildNodeMap(data).get(id);
      if (!node || countDescendants(node) <= FOLD_THRESHOLD) animateRows(ref);
      const isExpanded = expandedIds.includes(id);
      onExpandedChange(isExpanded ? expandedIds.filter((each) => each !== id) : [...expandedIds, id]);
    },
    onToggleCheck(node: PanelNode) {
      const { data, checkedIds, onCheckedChange } = latest.current;
      // A row may hold the node of an earlier list.
      const present = buildNodeMap(data).get(node.id) ?? node;
      onCheckedChange(toggleCheck(checkedIds, present, buildParentMap(data)));
    },
  }));

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
    setScrolled(Math.floor(nativeEvent.contentOffset.y / AHEAD) * AHEAD);
  const [first, last] = [scrolled - AHEAD, scrolled + height + AHEAD];

  shown.clear();
  const rowOf = (row: FlatRow) => {
    const { id } = row.node;
    shown.add(id);
    return renderRow({ ...row, ...toggles, checkedValue: checked.has(id), isExpanded: expanded.has(id) });
  };
  return (
    <ScrollView
      onScroll={onScroll}
      scrollEventThrottle={16}
      stickyHeaderIndices={sections.map((_, index) => 2 * index)}
      keyboardShouldPersistTaps="handled"
      style={styled(style)}
      contentContainerStyle={styled(contentContainerStyle)}
    >
      {sections.flatMap(({ head, rows, top, height: rowsHeight }) => {
        const { id } = head.node;
        const start = top + ROW_H;
        // The layer's own row stays in sight as long as its items are.
        const isNear = top < last && start + rowsHeight > first;
        const near = isNear ? rowsBetween(rows, first - start, last - start, kept) : [];
        return [
          <View key={id} style={styles.head}>
            {(isNear || kept.has(id)) && rowOf(head)}
          </View>,
          <View key={`${id}:items`} style={{ height: rowsHeight }}>
            {near.map(({ row, top: place }) => (
              <View key={row.node.id} style={[styles.row, { top: place }]}>
                {rowOf(row)}
              </View>
            ))}
          </View>,
        ];
      })}
    </ScrollView>
  );
}

interface PlacedRow {
  row: FlatRow;
  /** Below the layer's own row. */
  top: number;
}

interface Section {
  head: FlatRow;
  rows: PlacedRow[];
  top: number;
  /** Of the rows together. */
  height: number;
}

function layOut(flat: readonly FlatRow[]): Section[] {
  const sections: Section[] = [];
  let section: Section | undefined;
  for (const row of flat) {
    if (row.level === 0) {
      const top: number = section ? section.top + ROW_H + section.height : 0;
      section = { head: row, rows: [], top, height: 0 };
      sections.push(section);
    } else {
      section!.rows.push({ row, top: section!.height });
      if (!row.hidden) section!.height += ITEM_ROW_H;
    }
  }
  return sections;
}

function rowsBetween(rows: readonly PlacedRow[], first: number, last: number, kept: ReadonlySet<string>) {
  if (kept.size > 0) return rows.filter(({ row, top }) => kept.has(row.node.id) || (top > first && top < last));
  const at = (place: number) => {
    let [low, high] = [0, rows.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (rows[middle].top < place) low = middle + 1;
      else high = middle;
    }
    return low;
  };
  return rows.slice(at(first), at(last));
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

const styles = StyleSheet.create({
  head: { height: ROW_H },
  row: { position: 'absolute', left: 0, right: 0 },
});
