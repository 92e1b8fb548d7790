/*
 * Draws one item of a layer as a row that can be swiped for its actions, ticked and, if it is a
 * group, opened. A read-only item gets a plainer row without swipe or checkbox. The row keeps no
 * state: all comes in through its props, and each action goes back through a handler. It is
 * memoised with a comparison of its own that leaves the handlers out, so whatever a row newly
 * shows has to be compared there as well.
 */
import { __iconData as outIcon } from 'lucide-react-native/icons/chevron-up';
import { __iconData as pasteIcon } from 'lucide-react-native/icons/clipboard-paste';
import { __iconData as copyIcon } from 'lucide-react-native/icons/copy';
import { __iconData as groupIcon } from 'lucide-react-native/icons/group';
import { __iconData as imageIcon } from 'lucide-react-native/icons/image';
import { __iconData as locateIcon } from 'lucide-react-native/icons/locate-fixed';
import { __iconData as lockIcon } from 'lucide-react-native/icons/lock';
import { __iconData as cutIcon } from 'lucide-react-native/icons/scissors';
import { __iconData as strokeIcon } from 'lucide-react-native/icons/spline';
import { __iconData as textIcon } from 'lucide-react-native/icons/type';
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { Checkbox } from '#/components/ui/Checkbox';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#/components/ui/DropdownMenu';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import type { LayerItem } from '#/lib/layers/layerModel';
import { StyleSheet, useStyled } from '#/styling';
import { appCSSVariables } from '#/styling/theme';
import { ACTION_ACCENT, ACTION_PLAIN, ACTION_W, ITEM_ROW_H } from './constants';
import { percent } from './LayerSection';
import { SwipeRow } from './SwipeRow';
import { SwipeAction } from './swipeActions';

/**
 * Keyed by the item's type, so that a type added to the model without an icon here doesn't
 * compile.
 */
export const ITEM_ICON: Record<LayerItem['type'], IconData> = {
  stroke: strokeIcon,
  image: imageIcon,
  text: textIcon,
  group: groupIcon,
};

export interface ItemRowProps {
  item: LayerItem;
  label: string;
  checked: boolean;
  /** Groups around it. */
  depth: number;
  /**
   * This item is the one that was cut. It stays in its place, paler and struck through, until it
   * is pasted.
   */
  isCutSource: boolean;
  /** Something was cut that can be pasted beside it. */
  canPaste: boolean;
  readOnly?: boolean;
  /**
   * Counts as true when left out. Without it the row offers neither duplicating, cutting, pasting
   * nor moving out of a group.
   */
  canReorder?: boolean;
  /**
   * A memoised row may keep the handlers of an earlier render, so they must not rely on values
   * captured when they were made.
   */
  onToggleCheck(): void;
  onToggleExpand(): void;
  onToggleVisible(): void;
  onToggleLocked(): void;
  onDelete(): void;
  onCopy(): void;
  onLocate(): void;
  onCut(): void;
  onPasteAbove(): void;
  onPasteBelow(): void;
  /** For an item inside a group. */
  onMoveOutOfGroup?(): void;
}

export const ItemRow = memo(function ItemRow(props: ItemRowProps) {
  const styled = useStyled();
  const { item, label, checked, depth, isCutSource, readOnly, canReorder = true } = props;
  // Each group around the item moves it 20 further in: 16 at depth 0, 56 at depth 2.
  const indent = { paddingLeft: 16 + 20 * depth };
  // Both the handler and the sign that this is a group: for other types it is undefined, and a
  // press on the row does nothing.
  const expandGroup = item.type === 'group' ? props.onToggleExpand : undefined;
  const isDim = !item.visible || isCutSource;
  // Other names take all the free width, while a group's name is only as wide as its text, since
  // it is a target of its own. The cut colour stands after the dimmed one because the later style
  // wins.
  const name = (
    <Text
      numberOfLines={1}
      style={styled([
        styles.label,
        !expandGroup && styles.wide,
        (isDim || readOnly) && styles.dimmed,
        isCutSource && [styles.cutText, styles.cutLabel],
      ])}
    >
      {label}
    </Text>
  );
  // With 'none' touches fall through to the row behind. A group needs 'box-none', which lets the
  // same happen everywhere but on the name, whose own Pressable has to get them.
  const content = (
    <View pointerEvents={expandGroup ? 'box-none' : 'none'} style={styled(styles.content)}>
      {readOnly && <Icon as={lockIcon} size={12} color={({ colors }) => colors['muted-foreground']} />}
      <Icon as={ITEM_ICON[item.type]} size={14} color={({ colors }) => colors['muted-foreground']} />
      {/* A group's name opens it, wherever in the row it stands. */}
      {expandGroup ? (
        <Pressable focusable={false} onPress={expandGroup} style={styles.groupName}>
          {name}
        </Pressable>
      ) : (
        name
      )}
      {isCutSource && <Text style={styled(styles.badge)}>cut</Text>}
      <Text style={styled([styles.opacity, isCutSource && styles.cutText])}>{percent(item.opacity ?? 1)}</Text>
    </View>
  );

  // The Pressable comes before the content and so lies behind it, filling the row: a read-only
  // group can still be opened from anywhere in it.
  if (readOnly) {
    return (
      <View style={styled([styles.row, indent, styles.readOnly])}>
        <Pressable focusable={false} onPress={expandGroup} style={StyleSheet.absoluteFill} />
        {content}
      </View>
    );
  }
  // Holds the handler itself, not just a yes or no, so that it can be handed to run() below
  // without another check.
  const moveOut = canReorder && props.onMoveOutOfGroup;
  const pasteHere = canReorder && props.canPaste;
  // The width counts one action more than rightActions renders, as deleting is handed over
  // separately by onDelete. An item that can be reordered has locate, duplicate, cut and delete,
  // hence 4; inside a group and with something to paste it comes to 6 times ACTION_W. Without
  // reordering, locate and delete leave 2. An action added below must be counted here too.
  return (
    <SwipeRow
      owner="ItemRow"
      valueOut={`swipe:${item.id}`}
      visible={item.visible}
      locked={item.locked}
      onToggleVisible={props.onToggleVisible}
      onToggleLocked={props.onToggleLocked}
      onDelete={props.onDelete}
      rightWidth={ACTION_W * ((canReorder ? 4 : 2) + (moveOut ? 1 : 0) + (pasteHere ? 1 : 0))}
      rightActions={(run) => (
        <>
          {moveOut && (
            <SwipeAction
              icon={outIcon}
              color={ACTION_ACCENT}
              accessibilityLabel="Move out of group"
              onPress={run(moveOut)}
            />
          )}
          <SwipeAction
            icon={locateIcon}
            color={ACTION_ACCENT}
            accessibilityLabel="Locate"
            onPress={run(props.onLocate)}
          />
          {canReorder && (
            <>
              <SwipeAction
                icon={copyIcon}
                color={ACTION_PLAIN}
                accessibilityLabel="Duplicate"
                onPress={run(props.onCopy)}
              />
              <SwipeAction icon={cutIcon} color={ACTION_PLAIN} accessibilityLabel="Cut" onPress={run(props.onCut)} />
            </>
          )}
          {pasteHere && <PasteMenu onAbove={run(props.onPasteAbove)} onBelow={run(props.onPasteBelow)} />}
        </>
      )}
      onPress={expandGroup}
      style={styled([styles.row, indent, checked && styles.checked, isCutSource && styles.cut])}
    >
      <Checkbox checked={checked} onCheckedChange={props.onToggleCheck} accessibilityLabel={`Check ${label}`} />
      {content}
    </SwipeRow>
  );
}, itemRowEqual);

/** Handlers aren't compared: what they do reads the newest state itself. */
export function itemRowEqual(a: ItemRowProps, b: ItemRowProps): boolean {
  // Optional props are brought to their defaults first, so that a missing canReorder equals true
  // and a missing readOnly equals false. Of onMoveOutOfGroup only its presence matters, since that
  // decides whether the action is there.
  return (
    a.checked === b.checked &&
    a.depth === b.depth &&
    a.isCutSource === b.isCutSource &&
    a.canPaste === b.canPaste &&
    a.label === b.label &&
    Boolean(a.readOnly) === Boolean(b.readOnly) &&
    (a.canReorder ?? true) === (b.canReorder ?? true) &&
    Boolean(a.onMoveOutOfGroup) === Boolean(b.onMoveOutOfGroup) &&
    isSameItem(a.item, b.item)
  );
}

/** As far as a row shows it. */
export const isSameItem = (a: LayerItem, b: LayerItem) =>
  a === b ||
  (a.id === b.id &&
    a.type === b.type &&
    a.visible === b.visible &&
    a.locked === b.locked &&
    a.opacity === b.opacity &&
    a.owner === b.owner);

/**
 * The action has no onPress of its own, because the trigger it is wrapped in opens the menu. The
 * caller has already passed both handlers through run().
 */
function PasteMenu({ onAbove, onBelow }: { onAbove(): void; onBelow(): void }) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <SwipeAction icon={pasteIcon} color={ACTION_ACCENT} accessibilityLabel="Paste" />
      </DropdownMenuTrigger>
      <DropdownMenuContent side="bottom" align="end" sideOffset={4} alignOffset={48} style={styles.menu}>
        <DropdownMenuItem onSelect={onAbove}>Insert Above</DropdownMenuItem>
        <DropdownMenuItem onSelect={onBelow}>Insert Below</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create({
  // The height is fixed, so a long label must be cut off rather than wrap.
  row: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.lg,
    height: ITEM_ROW_H,
    paddingRight: theme.spacing.lg,
    backgroundColor: colors.card,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  checked: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  cut: { opacity: 0.5, backgroundColor: '#fff7ed' },
  readOnly: { opacity: 0.55 },
  // minWidth 0 lets the content become narrower than its text, without which a long name could
  // push the opacity out of the row on the web.
  content: ({ theme }) => ({ flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  groupName: { flexShrink: 1, marginRight: 'auto', paddingVertical: 6 },
  wide: { flex: 1 },
  // Changes only how the label looks: the text itself stays 'stroke #2', and that is what has to
  // be searched for.
  label: ({ theme }) => ({ fontSize: theme.fontSize.sm, textTransform: 'capitalize' }),
  dimmed: ({ colors }) => ({ color: colors['text-muted'] }),
  // The row is as light in the dark scheme.
  cutText: { color: appCSSVariables.light['text-muted'] },
  cutLabel: { textDecorationLine: 'line-through' },
  // Fixed colours instead of the theme's, to suit the cut row, whose background is equally fixed.
  badge: ({ theme }) => ({
    paddingHorizontal: 4,
    paddingVertical: 1,
    overflow: 'hidden',
    fontSize: 9,
    fontWeight: theme.fontWeight.semibold,
    textTransform: 'uppercase',
    color: '#c2410c',
    backgroundColor: '#fed7aa',
    borderRadius: 3,
  }),
  // Digits of equal width keep the numbers from shifting as the opacity changes.
  opacity: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    fontVariant: ['tabular-nums'],
    color: colors['muted-foreground'],
  }),
  menu: { borderRadius: 0 },
});
