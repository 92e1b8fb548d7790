/*
 * Renders the content of a toast and reports what is pressed, without removing anything itself:
 * onClose and onAction leave that to the caller. Settings are looked up from the toast outwards,
 * first on the toast, then in toastOptions where it has the field, then on the toaster. The type,
 * richColors and invert are turned into one palette, which colours the box, icon, texts and
 * buttons alike. Icon and buttons are small components that render nothing when the toast has
 * none.
 */
import { __iconData as successIcon } from 'lucide-react-native/icons/circle-check';
import { __iconData as errorIcon } from 'lucide-react-native/icons/circle-x';
import { __iconData as infoIcon } from 'lucide-react-native/icons/info';
import { __iconData as warningIcon } from 'lucide-react-native/icons/triangle-exclamation-point';
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import type { ReactNode } from 'react';
import { type LayoutChangeEvent, Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import { VynAnimatedView } from '#/native-package';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { Icon, type IconData } from '../Icon';
import { Spinner } from '../Spinner';
import { Text } from '../Text';
import { isAction, type ToastAction, type ToastData, type ToastType } from './registry';
import type { ToasterProps } from './Toaster';

interface ToastBoxProps extends Pick<ToasterProps, 'closeButton' | 'icons' | 'invert' | 'richColors' | 'toastOptions'> {
  toast: ToastData;
  /**
   * Set for a toast that lies behind another: the box is cut to this height and its content
   * covered with the background colour.
   */
  boxHeight?: number;
  onLayout: (event: LayoutChangeEvent) => void;
  onClose: () => void;
  onAction: () => void;
}

/** What a toast looks like: icon, texts and buttons in a box. */
export function ToastBox({ toast, onLayout, onClose, onAction, icons, toastOptions = {}, ...look }: ToastBoxProps) {
  const { boxHeight } = look;
  const { type, title, description, custom, dismissible } = toast;
  const styled = useStyled();
  // ?? and not ||, so that false on a toast switches off what the toaster has switched on.
  const rich = toast.richColors ?? look.richColors;
  const invert = toast.invert ?? look.invert;
  const palette = styled.prop((tokens) => paletteOf(tokens, type, rich, invert));
  // A custom toast brings its own look, so it gets neither box nor tint, whatever unstyled says.
  const boxed = !custom && !(toast.unstyled ?? toastOptions.unstyled);
  // A loading toast gets no close button even when one is asked for. With dismissible false the
  // button still shows, but is disabled.
  const closable = (toast.closeButton ?? toastOptions.closeButton ?? look.closeButton) && !custom && type !== 'loading';

  return (
    <View
      onLayout={onLayout}
      style={styled([
        styles.row,
        boxed && styles.box,
        boxed && { backgroundColor: palette.background, borderColor: palette.border },
        toastOptions.style,
        toast.style,
        boxHeight !== undefined && { height: boxHeight, overflow: 'hidden' },
      ])}
    >
      {boxed && palette.tint && <View style={[styles.tint, { backgroundColor: palette.tint }]} />}
      {closable && (
        <Pressable
          role="button"
          aria-label={toastOptions.closeButtonAccessibilityLabel ?? 'Close toast'}
          disabled={!dismissible}
          onPress={onClose}
          style={styled([styles.close, { backgroundColor: palette.background, borderColor: palette.border }])}
        >
          {icons?.close ?? <Icon as={closeIcon} size={12} color={palette.text} />}
        </Pressable>
      )}
      <ToastIcon toast={toast} icons={icons} color={palette.text} />
      <View style={styles.texts}>
        {custom ?? (
          <Text style={[styles.title, { color: palette.text }]}>{typeof title === 'function' ? title() : title}</Text>
        )}
        {description && (
          <Text
            style={styled([
              styles.description,
              ({ colors }) => ({ color: rich || invert ? palette.text : colors['text-muted'] }),
            ])}
          >
            {typeof description === 'function' ? description() : description}
          </Text>
        )}
      </View>
      <ToastButton
        action={toast.cancel}
        color={palette.text}
        style={styled([
          ({ colors }) => ({ backgroundColor: colors.hover }),
          toast.cancelButtonStyle ?? toastOptions.cancelButtonStyle,
        ])}
        onPress={({ onClick }) => {
          // When the toast isn't dismissible the press does nothing at all; even the cancel
          // handler isn't called.
          if (!dismissible) return;
          // Cancelling can't be held back: preventDefault is there because the event type requires
          // it, and the toast closes regardless.
          onClick?.({ preventDefault: () => {} });
          onAction();
        }}
      />
      <ToastButton
        action={toast.action}
        color={palette.background}
        style={[{ backgroundColor: palette.text }, toast.actionButtonStyle ?? toastOptions.actionButtonStyle]}
        onPress={({ onClick }) => {
          // Read right after onClick returns, so preventDefault has to be called synchronously; a
          // call after an await comes too late to keep the toast open.
          let stays = false;
          onClick?.({
            preventDefault: () => {
              stays = true;
            },
          });
          if (!stays) onAction();
        }}
      />
      {/* Only the edge looks out from behind another one, none of its letters. */}
      {boxed && boxHeight !== undefined && <View style={[styles.tint, { backgroundColor: palette.background }]} />}
    </View>
  );
}

/**
 * The colours of one toast. The action button swaps them, with text as its background and
 * background as its label colour.
 */
interface Palette {
  background: string;
  /** See-through, over the background: what lies behind the toast stays hidden. */
  tint?: string;
  border: string;
  text: string;
}

/**
 * Rich colours win over invert, but just for the four types in the switch. A rich toast of type
 * loading or default, or with no type, falls through to invert and then to the plain card colours.
 */
function paletteOf({ colors }: TokenStore, type?: ToastType, rich?: boolean, invert?: boolean): Palette {
  const background = colors.card;
  if (rich) {
    switch (type) {
      case 'success':
        // The suffix is a hex alpha, so these tokens have to be six-digit hex colours: 1f is 31 of
        // 255, about 12 %, and 66 is 102 of 255, or 40 %.
        return { background, tint: `${colors.success}1f`, border: `${colors.success}66`, text: colors.success };
      case 'info':
        return { background, tint: `${colors.primary}14`, border: `${colors.primary}55`, text: colors.primary };
      case 'warning':
        // The warning tokens are used as they are, with no alpha added.
        return {
          background,
          tint: colors['warning-bg'],
          border: colors['warning-border'],
          text: colors['warning-foreground'],
        };
      case 'error':
        return { background, tint: colors['danger-bg'], border: `${colors.danger}66`, text: colors.danger };
    }
  }
  if (invert) {
    // The border takes the surface colour too, so it doesn't show as a line but still takes up its
    // width.
    const surface = colors['inverse-surface'];
    return { background: surface, border: surface, text: colors['inverse-foreground'] };
  }
  return { background, border: colors.border, text: colors.text };
}

/**
 * Loading is missing because ToastIcon draws a spinner for it; default has no icon of its own.
 */
const typeIcons: Partial<Record<ToastType, IconData>> = {
  success: successIcon,
  info: infoIcon,
  warning: warningIcon,
  error: errorIcon,
};

/**
 * Plays when a promise toast leaves loading. The spinner is rendered without the animated view, so
 * that view mounts at the change of type and its mount animation runs then.
 */
const growing = {
  durationMs: 300,
  easing: 'easeOut',
  props: [
    { p: 'opacity', from: 0, to: 1 },
    { p: 'scale', from: 0.8, to: 1 },
  ],
} as const;

function ToastIcon({ toast, icons, color }: Pick<ToastBoxProps, 'toast' | 'icons'> & { color: string }) {
  const { type, icon, promise } = toast;
  // null hides the icon on purpose, while undefined lets the type decide. Without type, icon or
  // promise no room is kept for one.
  if (icon === null || !(type || icon || promise)) return null;
  const own = type && typeIcons[type];
  // The toast's own icon comes first, then the toaster's for this type, then the built-in one. A
  // toaster can therefore replace the spinner through icons.loading.
  const shown =
    icon ??
    (type && icons?.[type]) ??
    (type === 'loading' ? <Spinner size={16} color={color} /> : own && <Icon as={own} size={16} color={color} />);
  return (
    <View style={styles.icon}>
      {promise && type !== 'loading' ? (
        <VynAnimatedView progress={1} animateMount animConfig={growing}>
          {shown}
        </VynAnimatedView>
      ) : (
        shown
      )}
    </View>
  );
}

interface ToastButtonProps {
  action: ToastAction | ReactNode;
  color: string;
  style: StyleProp<ViewStyle>;
  onPress: (action: ToastAction) => void;
}

function ToastButton({ action, color, style, onPress }: ToastButtonProps) {
  // A node given instead of an action is rendered as it is. onPress isn't attached to it, so
  // pressing it doesn't close the toast unless the node sees to that itself.
  if (!isAction(action)) return action;
  const { label } = action;
  // React Native allows bare strings and numbers only inside a text component; other labels are
  // rendered unwrapped and bring their own style.
  const isText = typeof label === 'string' || typeof label === 'number';
  return (
    <Pressable role="button" onPress={() => onPress(action)} style={[styles.button, style]}>
      {isText ? <Text style={[styles.label, { color }]}>{label}</Text> : label}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  box: ({ theme }) => ({
    padding: 16,
    borderWidth: theme.borderWidth.thin,
    borderRadius: 8,
    boxShadow: theme.shadows.overlay,
  }),
  tint: { ...StyleSheet.absoluteFill, borderRadius: 7 },
  icon: { width: 16, height: 16, marginRight: 6, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 13, lineHeight: 19.5, fontWeight: '500' },
  description: { fontSize: 13, lineHeight: 18 },
  button: { height: 24, paddingHorizontal: 8, marginLeft: 6, borderRadius: 4, justifyContent: 'center' },
  label: { fontSize: 12, fontWeight: '500' },
  // Hangs 7 dp over the top left corner of the box, and zIndex keeps it above the siblings drawn
  // after it.
  close: ({ theme }) => ({
    position: 'absolute',
    top: -7,
    left: -7,
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: theme.borderWidth.thin,
    alignItems: 'center',
    justifyContent: 'center',
    zIndex: 1,
  }),
});
