/** What the account's screens are made of: cards, labelled fields, rows of figures. */
import type { ReactNode } from 'react';
import { type KeyboardTypeOptions, type StyleProp, View, type ViewStyle } from 'react-native';
import { Input } from '#/components/ui/Input';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#/components/ui/Select';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';

interface CardProps {
  title: string;
  description?: string;
  /** At the end of the title's row. */
  right?: ReactNode;
  children?: ReactNode;
}

/**
 * The text column and `right` share one wrapping row, so a button that no longer fits beside the
 * title moves beneath it. `children` may be left out: a card of just title and description serves
 * as a notice, as guests get in the enrollment section.
 */
export function Card({ title, description, right, children }: CardProps) {
  const styled = useStyled();
  return (
    <View style={styled(sh.card)}>
      <View style={styled(sh.cardHead)}>
        <View style={sh.cardCopy}>
          <Text role="heading" aria-level={2} style={styled(sh.cardTitle)}>
            {title}
          </Text>
          {!!description && <Text style={styled(sh.cardDesc)}>{description}</Text>}
        </View>
        {right}
      </View>
      {children}
    </View>
  );
}

/**
 * What isn't taken out by name in `Field` is spread onto `Input` unchanged: `value`,
 * `onChangeText`, `placeholder`, `multiline` and `testID`.
 */
interface FieldProps {
  label: string;
  value: string;
  onChangeText(text: string): void;
  placeholder?: string;
  multiline?: boolean;
  keyboardType?: KeyboardTypeOptions;
  editable?: boolean;
  testID?: string;
}

/**
 * The label is both the visible text and the accessibility label. `keyboardType` is taken out of
 * the rest because capitalisation depends on it: `email-address` gives `none`, while every other
 * type, or none at all, gives `words`. The spread comes first, so the props written after it win
 * over anything added to the rest later.
 */
export function Field({ label, keyboardType, editable = true, ...input }: FieldProps) {
  const styled = useStyled();
  return (
    <View style={sh.field}>
      <Text style={styled(sh.label)}>{label}</Text>
      <Input
        {...input}
        size="sm"
        accessibilityLabel={label}
        keyboardType={keyboardType}
        editable={editable}
        autoCapitalize={keyboardType === 'email-address' ? 'none' : 'words'}
        autoCorrect={false}
      />
    </View>
  );
}

/**
 * `value` is what gets stored and handed to `onValueChange`; `label` is only shown. Values must be
 * unique within one list, since they are also the React keys of the items.
 */
export interface FieldOption {
  value: string;
  label: string;
}

interface SelectFieldProps {
  /** Empty: the options speak for themselves. */
  label: string;
  value: string;
  onValueChange(value: string): void;
  options: readonly FieldOption[];
  placeholder?: string;
  /** For assistive technology, where the label is empty. */
  accessibilityLabel?: string;
  /**
   * Applied after the `field` style, so it can override the growing and the widths, as the narrow
   * grade column does with a fixed basis of 96.
   */
  style?: StyleProp<ViewStyle>;
}

/**
 * Controlled by `value`: a pick is only reported through `onValueChange`, and the caller has to
 * pass the new value back. An empty string is given to `Select` as null, meaning nothing is
 * chosen, so the placeholder shows. The spoken label falls back to `label`; a caller that leaves
 * `label` empty should therefore pass `accessibilityLabel`, or the announcement starts with a bare
 * colon.
 */
export function SelectField({
  label,
  value,
  onValueChange,
  options,
  placeholder = 'Choose…',
  accessibilityLabel = label,
  style,
}: SelectFieldProps) {
  const styled = useStyled();
  // A value that isn't among the options is shown as it stands. With options 2024 and 2025 and a
  // stored "1998", the trigger reads "1998" instead of looking unset. An empty value gives an
  // empty `chosen`, and the trigger then announces the placeholder.
  const chosen = options.find((option) => option.value === value)?.label ?? value;
  return (
    <View style={styled([sh.field, style])}>
      {!!label && <Text style={styled(sh.label)}>{label}</Text>}
      <Select value={value || null} onValueChange={onValueChange} size="sm">
        <SelectTrigger accessibilityLabel={`${accessibilityLabel}: ${chosen || placeholder}`}>
          <SelectValue placeholder={placeholder} renderValue={() => chosen} style={styled(sh.chosen)} />
        </SelectTrigger>
        <SelectContent align="start" sideOffset={6}>
          {options.map((option) => (
            <SelectItem key={option.value} {...option} />
          ))}
        </SelectContent>
      </Select>
    </View>
  );
}

/** A label and what is known under it. */
export function KV({ label, value }: { label: string; value?: string | number | null }) {
  // Null, undefined and the empty string become a dash, so callers can pass optional record fields
  // without checking them. The test is not for falsiness: 0 is a known figure and shows as "0".
  const styled = useStyled();
  return (
    <View style={styled(sh.kv)}>
      <Text style={styled(sh.kvLabel)}>{label}</Text>
      <Text numberOfLines={2} style={styled(sh.kvValue)}>
        {value == null || value === '' ? '—' : String(value)}
      </Text>
    </View>
  );
}

/**
 * Unlike `KV` it has no dash for a missing value, so the caller must supply something to show. The
 * value keeps to one line and is cut off if it is longer.
 */
export function Stat({ label, value }: { label: string; value: string | number }) {
  const styled = useStyled();
  return (
    <View style={sh.stat}>
      <Text numberOfLines={1} style={styled(sh.statValue)}>
        {String(value)}
      </Text>
      <Text style={styled(sh.statLabel)}>{label}</Text>
    </View>
  );
}

export function Empty({ text }: { text: string }) {
  const styled = useStyled();
  return <Text style={styled(sh.empty)}>{text}</Text>;
}

export function Hint({ text }: { text: string }) {
  const styled = useStyled();
  return <Text style={styled(sh.hint)}>{text}</Text>;
}

/**
 * Lays out fields side by side and wraps them. A field has a basis of 220, so two of them share a
 * row once it is at least 440 wide plus the gap; below that the second goes underneath and each
 * grows to fill its line.
 */
export function Grid({ children }: { children: ReactNode }) {
  const styled = useStyled();
  return <View style={styled(sh.grid)}>{children}</View>;
}

/**
 * Entries written as functions need the theme and must go through `styled` from `useStyled`. Plain
 * objects such as `field` or `stat` can be passed to `style` directly. Turning a plain entry into
 * a function means changing the places that use it unwrapped.
 */
export const sh = StyleSheet.create({
  /** The cards of one tab. */
  section: ({ theme }) => ({ gap: theme.spacing.lg }),
  card: ({ theme, colors }) => ({
    gap: theme.spacing.lg,
    padding: theme.spacing['4'],
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.lg,
    backgroundColor: colors.surface,
  }),
  // `flex-end` matters once the row has wrapped: what stands alone on the second line then keeps
  // to the right edge.
  cardHead: ({ theme }) => ({
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-start',
    justifyContent: 'flex-end',
    gap: theme.spacing.lg,
  }),
  // Rather than squeeze the words into a narrow column, what stands beside them goes beneath.
  cardCopy: { flexGrow: 1, flexShrink: 1, flexBasis: 120, gap: 3 },
  cardTitle: ({ theme }) => ({ fontSize: theme.fontSize.title, fontWeight: theme.fontWeight.semibold }),
  cardDesc: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    lineHeight: 17,
    color: colors['text-muted'],
  }),

  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  grid: ({ theme }) => ({ flexDirection: 'row', flexWrap: 'wrap', gap: theme.spacing.lg }),
  field: { flexGrow: 1, flexShrink: 1, flexBasis: 220, minWidth: 160, gap: 5 },
  label: ({ theme, colors }) => ({
    fontSize: theme.fontSize.meta,
    fontWeight: theme.fontWeight.semibold,
    textTransform: 'uppercase',
    letterSpacing: 0.6,
    color: colors['text-muted'],
  }),
  chosen: ({ theme }) => ({ flexShrink: 1, fontWeight: theme.fontWeight.normal }),

  // A date takes more room than a number.
  stat: { flexGrow: 1, flexShrink: 1, alignItems: 'center', gap: 2 },
  // Tabular figures have equal widths, so a number doesn't shift sideways when its digits change.
  statValue: ({ theme }) => ({
    fontSize: theme.fontSize.title,
    fontWeight: theme.fontWeight.bold,
    fontVariant: ['tabular-nums'],
  }),
  statLabel: ({ theme, colors }) => ({ fontSize: theme.fontSize.label, color: colors['text-muted'] }),

  /** `KV`s below each other. */
  rows: ({ theme }) => ({ gap: theme.spacing.sm }),
  kv: ({ theme }) => ({ flexDirection: 'row', justifyContent: 'space-between', gap: theme.spacing['4'] }),
  kvLabel: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, color: colors['text-muted'] }),
  // Only the value shrinks, not the label: a long value wraps to its second line instead of
  // pushing the label out of the row.
  kvValue: ({ theme }) => ({
    flexShrink: 1,
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.medium,
    textAlign: 'right',
  }),

  pickTitle: ({ theme }) => ({ fontSize: theme.fontSize.body, fontWeight: theme.fontWeight.medium }),
  empty: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, color: colors['text-muted'] }),
  hint: ({ theme, colors }) => ({ fontSize: theme.fontSize.label, lineHeight: 15, color: colors['text-muted'] }),
  error: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.destructive }),

  actions: ({ theme }) => ({
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: theme.spacing.md,
  }),
  btnText: ({ theme, colors }) => ({ fontWeight: theme.fontWeight.semibold, color: colors['primary-foreground'] }),
  btnMuted: ({ colors }) => ({ color: colors['text-secondary'] }),
  btnDanger: ({ theme, colors }) => ({
    fontWeight: theme.fontWeight.semibold,
    color: colors['destructive-foreground'],
  }),
});
