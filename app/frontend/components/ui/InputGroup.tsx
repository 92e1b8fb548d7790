/*
 * Builds a text field with addons inside one shared border. InputGroup sorts its children into
 * slots and passes size and disabled state down through a context; the field reports its focus up
 * the same way, since the border that lights up belongs to the group. The textarea is the same
 * input with several lines and a least height. useLineCap stands apart from the context: its
 * caller puts the style and the size handler it returns on a field.
 */
import {
  Children,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  type Ref,
  useContext,
} from 'react';
import { type StyleProp, TextInput, type TextInputProps, View, type ViewProps, type ViewStyle } from 'react-native';
import { useVynBoolState, useVynState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { Button, type ButtonProps } from './Button';
import { CONTROL_FONT, CONTROL_H, CONTROL_RADIUS, CONTROL_TEXTAREA_MIN_H } from './controlSizes';
import { UI_FONT_FAMILY } from './fonts';
import { type InputSize, inputControl, useFocusHandlers } from './Input';

interface InputGroupState {
  focused: boolean;
  setFocused(focused: boolean): void;
  disabled: boolean;
  size: InputSize;
}

/**
 * What a part gets outside a group: medium size, enabled, and focus reports that go nowhere.
 */
const GroupContext = createContext<InputGroupState>({
  focused: false,
  setFocused: () => {},
  disabled: false,
  size: 'md',
});

/**
 * Above and below the field's row. The field's height is reduced by it twice, and inline addons
 * take it back with a negative margin, so that a tall button doesn't stretch the row.
 */
const ROW_PADDING = 8;

/**
 * Source of both the type and the check at run time in `sortParts`.
 */
const aligns = ['inline-start', 'inline-end', 'block-start', 'block-end'] as const;
export type AddonAlign = (typeof aligns)[number];

export interface InputGroupProps {
  size?: InputSize;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A bordered row around one borderless field, with addons before, after, above and below it. */
export function InputGroup({ size = 'md', disabled = false, style, children }: InputGroupProps) {
  const styled = useStyled();
  const [focused, setFocused] = useVynBoolState('ui:InputGroup:focused', false);
  const parts = sortParts(children);
  const control = inputControl[size];
  return (
    <GroupContext value={{ focused, setFocused, disabled, size }}>
      <View
        style={styled([
          styles.group,
          { minHeight: CONTROL_H[control], borderRadius: CONTROL_RADIUS[control] },
          focused && !disabled && styles.focused,
          disabled && styles.off,
          style,
        ])}
      >
        {parts['block-start'].length > 0 && <View style={styles.block}>{parts['block-start']}</View>}
        <View style={styles.inline}>
          {parts['inline-start']}
          <View style={styles.field}>{parts.field}</View>
          {parts['inline-end']}
        </View>
        {parts['block-end'].length > 0 && (
          <View style={styled([styles.block, styles.blockEnd])}>{parts['block-end']}</View>
        )}
      </View>
    </GroupContext>
  );
}

/**
 * Children of the same slot keep their order. A fragment isn't opened: it lands whole in the
 * field's slot, with any addons in it.
 */
function sortParts(children: ReactNode) {
  const parts: Record<AddonAlign | 'field', ReactNode[]> = {
    'inline-start': [],
    'inline-end': [],
    'block-start': [],
    'block-end': [],
    field: [],
  };
  // `toArray` leaves out null and booleans and gives each element a key, which the arrays need
  // when they are rendered.
  for (const child of Children.toArray(children)) {
    // The addon's own default for `align` isn't applied yet: these are the props as the caller
    // wrote them.
    const align = isAddon(child) ? (child.props.align ?? 'inline-start') : 'field';
    // An unknown `align` goes to the field's slot too, instead of failing on a missing list.
    parts[aligns.includes(align as AddonAlign) ? align : 'field'].push(child);
  }
  return parts;
}

/** By its name, so that a component around an addon can pass for one. */
const isAddon = (child: ReactNode): child is ReactElement<InputGroupAddonProps> =>
  isValidElement<InputGroupAddonProps>(child) &&
  (child.type as { displayName?: string }).displayName === InputGroupAddon.displayName;

export interface InputGroupAddonProps extends ViewProps {
  align?: AddonAlign;
}

export function InputGroupAddon({ align = 'inline-start', style, ...view }: InputGroupAddonProps) {
  const styled = useStyled();
  const across = align.startsWith('block');
  return <View {...view} style={styled([styles.addon, across ? styles.addonAcross : styles.addonInline, style])} />;
}
// `isAddon` compares with this name. Without it both sides could be undefined, and elements
// without a name would pass for addons.
InputGroupAddon.displayName = 'InputGroupAddon';

export interface InputGroupInputProps extends TextInputProps {
  ref?: Ref<TextInput>;
}

export function InputGroupInput({ onFocus, onBlur, editable, style, ...input }: InputGroupInputProps) {
  const styled = useStyled();
  const { setFocused, disabled, size } = useContext(GroupContext);
  // Spread after the caller's props below; the caller's own handlers are still called, through
  // these.
  const focusHandlers = useFocusHandlers(setFocused, { onFocus, onBlur });
  const control = inputControl[size];
  return (
    <TextInput
      placeholderTextColor={styled.prop(({ colors }) => colors['text-muted'])}
      {...input}
      editable={disabled ? false : editable}
      {...focusHandlers}
      style={styled([
        styles.input,
        { [input.multiline ? 'minHeight' : 'height']: CONTROL_H[control] - 2 * ROW_PADDING },
        { fontSize: CONTROL_FONT[control] },
        style,
      ])}
    />
  );
}

export function InputGroupTextarea({ minHeight, style, ...input }: InputGroupInputProps & { minHeight?: number }) {
  const styled = useStyled();
  const { size } = useContext(GroupContext);
  // A `minHeight` of 0 counts as given. It comes later in the style than the input's own least
  // height and so replaces it; the caller's style comes last.
  const least = minHeight ?? CONTROL_TEXTAREA_MIN_H[inputControl[size]];
  return (
    <InputGroupInput {...input} multiline style={styled([{ textAlignVertical: 'top' }, { minHeight: least }, style])} />
  );
}

export function InputGroupButton({ variant = 'ghost', size = 'xs', disabled, ...button }: ButtonProps) {
  const group = useContext(GroupContext);
  // `disabled={false}` doesn't free a button in a disabled group.
  return <Button {...button} variant={variant} size={size} disabled={disabled || group.disabled} />;
}

/** Height of a line of the app's font over its size. */
const LINE = 1.3;

/** Lets a field of several lines grow up to `lines`, then scroll. `pad` is its padding above and below. */
export function useLineCap(key: string, lines: number, pad: number, fontSize = CONTROL_FONT.default) {
  // Of one line. The first report can't give it: the field may start with a long text.
  const [height, setHeight] = useVynState(key, Math.ceil(fontSize * LINE) + 2 * pad);
  // The floor keeps the limit sensible when a report is hardly more than the padding, or leaves it
  // out.
  const lineHeight = Math.max(12, height - 2 * pad);
  // `height` already holds the first line and both paddings, so only `lines - 1` are added, and
  // one more `pad`. At font size 14 with `pad` 6 and 4 lines: 31 + 3 * 19 + 6 = 94.
  return {
    style: { maxHeight: height + (lines - 1) * lineHeight + pad },
    onContentSizeChange: ({ nativeEvent }: { nativeEvent: { contentSize: { height: number } } }) => {
      const reported = Math.round(nativeEvent.contentSize.height);
      // The known height only ever shrinks, so a long text can't pass for one line; reports of 0
      // are ignored. The updater compares with the latest value, also when reports come in quick
      // succession.
      if (reported > 0) setHeight((known) => Math.min(known, reported));
    },
  };
}

const styles = StyleSheet.create({
  // Clips addons and their backgrounds to the rounded corners.
  group: ({ colors }) => ({
    overflow: 'hidden',
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
  }),
  focused: ({ colors }) => ({ borderColor: colors['active-foreground'] }),
  off: ({ colors }) => ({ backgroundColor: colors.muted, opacity: 0.7 }),
  inline: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    // Less the group's border, which takes room too.
    paddingVertical: ROW_PADDING - StyleSheet.hairlineWidth,
  },
  field: { flex: 1, flexDirection: 'row', alignItems: 'center' },
  block: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 10, paddingVertical: 6 },
  blockEnd: ({ colors }) => ({ borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.border }),
  addon: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6 },
  addonInline: { marginVertical: -ROW_PADDING },
  addonAcross: { width: '100%' },
  // Without padding, margin or outline, as the group draws the frame around it.
  input: ({ colors }) => ({
    flex: 1,
    minWidth: 0,
    margin: 0,
    padding: 0,
    fontFamily: UI_FONT_FAMILY,
    color: colors.text,
    outlineWidth: 0,
    // A browser takes the width only with a style of ours.
    outlineStyle: 'solid',
  }),
});
