/*
 * Draws the row of a layer: checkbox, thumbnail, name with the number of items, opacity and a
 * button to fold it. Swiping and its actions come from the same swipe row that the items use.
 * Handlers passed in as props do all the changing; only the name being written is held here, from
 * the long press until the field loses the focus. The row is memoised by what it shows, so new
 * content has to join the comparison.
 */
import { __iconData as downIcon } from 'lucide-react-native/icons/chevron-down';
import { __iconData as rightIcon } from 'lucide-react-native/icons/chevron-right';
import { __iconData as pasteIcon } from 'lucide-react-native/icons/clipboard-paste';
import { memo, type ReactNode, useRef } from 'react';
import { Pressable, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Checkbox } from '#/components/ui/Checkbox';
import { Icon } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { Text } from '#/components/ui/Text';
import type { LayerRecord } from '#/lib/layers/layerModel';
import { useVynBoolState, useVynStringState } from '#/native-package';
import type { PanelClipboard } from '#/state/LayerPanelContext';
import { StyleSheet, useStyled } from '#/styling';
import { ACTION_ACCENT, ACTION_W, ROW_H } from './constants';
import { LayerThumb } from './LayerThumb';
import { SwipeRow } from './SwipeRow';
import { SwipeAction } from './swipeActions';

export interface LayerSectionProps {
  layer: LayerRecord;
  isActive: boolean;
  isExpanded: boolean;
  checked: boolean;
  /**
   * Compared by identity, so a new clipboard object renders each layer's row again, while null
   * means that there is nothing to paste.
   */
  clipboard: PanelClipboard | null;
  /** Layers can't be deleted, nor anything pasted. */
  readOnly?: boolean;
  onToggleExpand(): void;
  onToggleCheck(): void;
  onSelect(): void;
  onToggleVisible(): void;
  onToggleLocked(): void;
  onRename(name: string): void;
  onDelete(): void;
  onPasteToLayer(): void;
}

/**
 * Expects a share from 0 to 1 and rounds to whole percents: 0.256 becomes '26%', and 0.004 becomes
 * '0%'.
 */
export const percent = (opacity: number) => `${Math.round(opacity * 100)}%`;

export const LayerSection = memo(function LayerSection(props: LayerSectionProps) {
  const styled = useStyled();
  const { layer, isActive, isExpanded, checked, clipboard, readOnly = false } = props;
  const canPaste = !readOnly && clipboard !== null;
  // Deleting takes one width and pasting a second. For a read-only row the width is 0, which
  // leaves no room for deleting though onDelete is still passed. The name and the fold button keep
  // their own touches; the thumbnail and the opacity let theirs through to the row, which selects
  // the layer.
  return (
    <SwipeRow
      owner="LayerSection"
      valueOut={`swipe:layer:${layer.id}`}
      visible={layer.visible}
      locked={layer.locked}
      onToggleVisible={props.onToggleVisible}
      onToggleLocked={props.onToggleLocked}
      onDelete={props.onDelete}
      rightWidth={readOnly ? 0 : ACTION_W * (canPaste ? 2 : 1)}
      rightActions={(run) =>
        canPaste && (
          <SwipeAction
            icon={pasteIcon}
            color={ACTION_ACCENT}
            accessibilityLabel="Paste into layer"
            onPress={run(props.onPasteToLayer)}
          />
        )
      }
      onPress={props.onSelect}
      style={styled([styles.row, isActive && styles.active])}
    >
      <Checkbox checked={checked} onCheckedChange={props.onToggleCheck} accessibilityLabel={`Check ${layer.name}`} />
      <View pointerEvents="none">
        <LayerThumb layer={layer} />
      </View>
      <View pointerEvents="box-none" style={styles.copy}>
        <LayerName layer={layer} isActive={isActive} onSelect={props.onSelect} onRename={props.onRename}>
          <CountChip count={layer.children.length} />
        </LayerName>
      </View>
      <View pointerEvents="none">
        <Text style={styled(styles.opacity)}>{percent(layer.opacity)}</Text>
      </View>
      <View pointerEvents="box-none" style={styles.chevron}>
        {layer.children.length > 0 && (
          <Button
            variant="ghost"
            size="fit"
            hitSlop={6}
            aria-expanded={isExpanded}
            accessibilityLabel={`${isExpanded ? 'Fold' : 'Unfold'} ${layer.name}`}
            onPress={props.onToggleExpand}
            style={styles.chevron}
          >
            <Icon as={isExpanded ? downIcon : rightIcon} size={15} color={({ colors }) => colors['muted-foreground']} />
          </Button>
        )}
      </View>
    </SwipeRow>
  );
}, layerSectionEqual);

/** Handlers aren't compared: what they do reads the newest state itself. */
export function layerSectionEqual(a: LayerSectionProps, b: LayerSectionProps): boolean {
  // Of the children only the number is compared, since the row shows no more of them. Moving or
  // recolouring an item therefore doesn't render the row through its props.
  return (
    a.isActive === b.isActive &&
    a.isExpanded === b.isExpanded &&
    a.checked === b.checked &&
    a.clipboard === b.clipboard &&
    Boolean(a.readOnly) === Boolean(b.readOnly) &&
    isSameLayer(a.layer, b.layer)
  );
}

/** As far as a row shows it. */
export const isSameLayer = (a: LayerRecord, b: LayerRecord) =>
  a === b ||
  (a.id === b.id &&
    a.name === b.name &&
    a.visible === b.visible &&
    a.locked === b.locked &&
    a.opacity === b.opacity &&
    a.blend_mode === b.blend_mode &&
    a.children.length === b.children.length);

interface LayerNameProps extends Pick<LayerSectionProps, 'layer' | 'isActive'> {
  onSelect(): void;
  onRename(name: string): void;
  /** Below the name; makes room while that is written. */
  children: ReactNode;
}

/** A long press renames. */
function LayerName({ layer, isActive, onSelect, onRename, children }: LayerNameProps) {
  const styled = useStyled();
  // Both states stand before the early return below, as hooks must run in the same order whether
  // or not the name is being written.
  const [isEditing, setEditing] = useVynBoolState('views:LayerSection:editing', false);
  const [draft, setDraft] = useVynStringState('views:LayerSection:draftName', layer.name);
  /** With which the writing began: somebody else may rename the layer meanwhile. */
  const first = useRef(layer.name);
  if (isEditing) {
    // The name is trimmed, so ' Axes ' is given on as 'Axes', and blanks alone change nothing. It
    // is compared with the name at the start and not with the current one: whoever opens the field
    // and leaves it untouched must not undo a name that somebody else gave in between.
    const commit = () => {
      setEditing(false);
      const name = draft.trim();
      if (name && name !== first.current) onRename(name);
    };
    // Submitting ends with a blur.
    return (
      <Input
        autoFocus
        selectTextOnFocus
        size="sm"
        value={draft}
        onChangeText={setDraft}
        returnKeyType="done"
        accessibilityLabel="Layer name"
        onBlur={commit}
      />
    );
  }
  // The draft was first set when the row was mounted and may hold an old name or an abandoned
  // text, so both it and the starting name are taken from the layer again.
  const edit = () => {
    first.current = layer.name;
    setDraft(layer.name);
    setEditing(true);
  };
  // A short press selects the layer just as one on the row does, which is needed because this
  // Pressable takes the touch from the row behind.
  return (
    <>
      <Pressable
        aria-current={isActive || undefined}
        accessibilityState={{ selected: isActive }}
        onPress={onSelect}
        onLongPress={edit}
        style={styles.nameArea}
      >
        <Text numberOfLines={1} selectable={false} style={styled([styles.name, !layer.visible && styles.dimmed])}>
          {layer.name}
        </Text>
      </Pressable>
      {children}
    </>
  );
}

/**
 * An empty layer shows no count at all, one item reads '1 item', and two read '2 items'.
 */
export function CountChip({ count }: { count: number }) {
  const styled = useStyled();
  if (count === 0) return null;
  return (
    <View pointerEvents="none">
      <Text numberOfLines={1} style={styled(styles.count)}>
        {`${count} item${count === 1 ? '' : 's'}`}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  // The height is fixed, and the name is held to one line to fit beside the count below it.
  row: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.lg,
    height: ROW_H,
    paddingLeft: theme.spacing.lg,
    paddingRight: theme.spacing.md,
    backgroundColor: colors.card,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  // Listed after the row's style where it is used, so that its background replaces the plain one.
  active: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  chevron: { width: 28, height: 28 },
  copy: { flex: 1, minWidth: 0, alignItems: 'flex-start' },
  nameArea: { maxWidth: '100%' },
  name: ({ theme }) => ({ fontWeight: theme.fontWeight.semibold }),
  dimmed: ({ colors }) => ({ color: colors['text-muted'] }),
  count: ({ theme, colors }) => ({ fontSize: theme.fontSize.meta, color: colors['text-muted'] }),
  opacity: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    fontVariant: ['tabular-nums'],
    color: colors['muted-foreground'],
  }),
});
