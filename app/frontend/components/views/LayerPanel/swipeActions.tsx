/** What a row uncovers when it is swiped aside. */
import { __iconData as eyeIcon } from 'lucide-react-native/icons/eye';
import { __iconData as closedEyeIcon } from 'lucide-react-native/icons/eye-off';
import { __iconData as lockIcon } from 'lucide-react-native/icons/lock';
import { __iconData as openLockIcon } from 'lucide-react-native/icons/lock-open';
import { __iconData as trashIcon } from 'lucide-react-native/icons/trash';
import { type ReactNode, type Ref, useMemo } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon, type IconData, type IconProps } from '#/components/ui/Icon';
import { VynBind, type VynBinding } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import {
  ACTION_PLAIN,
  ACTION_W,
  DELETE_ARMED_BG,
  HIDE_ARMED_BG,
  LEFT_REST_OPEN,
  PANEL_REST_BG,
  SWIPE_BTN_W,
} from './constants';

/**
 * Whatever SwipeAction doesn't use itself, such as the ref, the label and the press, goes on to
 * the Button unchanged.
 */
interface SwipeActionProps {
  ref?: Ref<View>;
  icon: IconData;
  color: string;
  bg?: string;
  noBorder?: boolean;
  accessibilityLabel: string;
  onPress?(): void;
}

/**
 * Draws a line on its left edge unless `noBorder` is set, so that neighbours in a row are told
 * apart. All have the same width, ACTION_W.
 */
export function SwipeAction({ icon, color, bg = PANEL_REST_BG, noBorder, ...button }: SwipeActionProps) {
  const styled = useStyled();
  return (
    <Button
      {...button}
      variant="ghost"
      size="fit"
      style={styled([styles.button, { width: ACTION_W, backgroundColor: bg }, !noBorder && styles.lineBefore])}
    >
      <Icon as={icon} size={16} strokeWidth={1.5} color={color} />
    </Button>
  );
}

/** The secondary buttons travel with the row's edge while the first one stays at the side. */
function Travelling({ slideValue, children }: { slideValue: string; children: ReactNode }) {
  // `slideValue` names a slot and isn't the number in it, so the props stay the same while the row
  // moves. The memo keeps the same array from render to render until the slot's name changes.
  const bind = useMemo<VynBinding[]>(
    () => [{ value: slideValue, target: 'self', prop: 'translateX', from: 0, to: 1 }],
    [slideValue],
  );
  return (
    <VynBind bind={bind} style={styles.group}>
      {children}
    </VynBind>
  );
}

interface FirstActionProps {
  /**
   * Also a part of the test ids below, which have to match the ids in buildSwipeConfig's bindings,
   * such as swipeLeftRestIcon. Renaming one without the other would leave the icons without their
   * change.
   */
  side: 'Left' | 'Right';
  icon: IconData;
  restColor: string;
  armedColor: IconProps['color'];
  accessibilityLabel: string;
  onPress(): void;
}

/** What a full swipe runs: its icon changes while that arms. */
function FirstAction({ side, icon, restColor, armedColor, ...button }: FirstActionProps) {
  const width = side === 'Left' ? SWIPE_BTN_W : ACTION_W;
  // Both icons are mounted all the time and the bindings fade one into the other, so arming needs
  // no render. `collapsable={false}` keeps the wrapping views from being flattened away, as they
  // draw nothing themselves and the bindings need them.
  return (
    <Button {...button} variant="ghost" size="fit" style={[styles.button, { width }]}>
      <View testID={`swipe${side}RestIcon`} collapsable={false}>
        <Icon as={icon} size={16} strokeWidth={1.5} color={restColor} />
      </View>
      <View testID={`swipe${side}ArmedIcon`} collapsable={false} style={styles.armedIcon}>
        <Icon as={icon} size={16} strokeWidth={1.5} color={armedColor} />
      </View>
    </Button>
  );
}

interface NativeLeftActionsProps {
  visible: boolean;
  locked: boolean;
  /** Slot of the row's way beyond its open width. */
  slideValue: string;
  onToggleVisible(): void;
  onToggleLocked(): void;
}

/**
 * The eye shows what a press will do, while the lock shows how things stand now; both labels name
 * what the press does. Hiding is the first action and stays at the side, and the lock travels with
 * the row's edge.
 */
export function NativeLeftActions({
  visible,
  locked,
  slideValue,
  onToggleVisible,
  onToggleLocked,
}: NativeLeftActionsProps) {
  const styled = useStyled();
  return (
    <View testID="swipeLeft" collapsable={false} pointerEvents="box-none" style={[styles.panel, styles.left]}>
      <FirstAction
        side="Left"
        icon={visible ? closedEyeIcon : eyeIcon}
        restColor={HIDE_ARMED_BG}
        armedColor={({ colors }) => colors.paper}
        accessibilityLabel={visible ? 'Hide' : 'Show'}
        onPress={onToggleVisible}
      />
      <Travelling slideValue={slideValue}>
        <Button
          variant="ghost"
          size="fit"
          accessibilityLabel={locked ? 'Unlock' : 'Lock'}
          onPress={onToggleLocked}
          style={styled([styles.button, styles.lock, styles.lineAfter])}
        >
          <Icon as={locked ? lockIcon : openLockIcon} size={16} strokeWidth={1.5} color={ACTION_PLAIN} />
        </Button>
      </Travelling>
    </View>
  );
}

interface NativeRightActionsProps {
  slideValue: string;
  onDelete(): void;
  children?: ReactNode;
}

/**
 * `children` are the secondary buttons and stand before Delete, which keeps to the right edge
 * because it is outside Travelling. This panel spans the whole row, so `box-none` matters: touches
 * beside the buttons pass through it.
 */
export function NativeRightActions({ slideValue, onDelete, children }: NativeRightActionsProps) {
  return (
    <View testID="swipeRight" collapsable={false} pointerEvents="box-none" style={[styles.panel, styles.right]}>
      <Travelling slideValue={slideValue}>{children}</Travelling>
      <FirstAction
        side="Right"
        icon={trashIcon}
        restColor={DELETE_ARMED_BG}
        armedColor={({ colors }) => colors['destructive-foreground']}
        accessibilityLabel="Delete"
        onPress={onDelete}
      />
    </View>
  );
}

/**
 * The armed icon is positioned absolutely, so it takes no room beside the rest icon, and it starts
 * at opacity 0, which fits the start of its binding.
 */
const styles = StyleSheet.create({
  panel: { position: 'absolute', top: 0, bottom: 0, flexDirection: 'row' },
  left: { left: 0, width: LEFT_REST_OPEN },
  // Under the row too: one that is pulled farther than its buttons reach uncovers no hole.
  right: { left: 0, right: 0, justifyContent: 'flex-end' },
  group: { flexDirection: 'row' },
  button: { alignSelf: 'stretch' },
  lock: { width: SWIPE_BTN_W, backgroundColor: PANEL_REST_BG },
  // The two line styles are functions of the theme, so they have to go through `useStyled`; the
  // plain ones can be handed to a view directly.
  lineBefore: ({ colors }) => ({ borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: colors.border }),
  lineAfter: ({ colors }) => ({ borderRightWidth: StyleSheet.hairlineWidth, borderRightColor: colors.border }),
  armedIcon: { position: 'absolute', opacity: 0 },
});
