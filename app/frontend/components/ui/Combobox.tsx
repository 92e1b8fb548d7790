/*
 * A search field that filters a list of options and shows the matches in a box below. The owner
 * holds the query and the options; only the focus is tracked here. Query and focus together decide
 * whether the list is open. A pick reports the option's value, empties the query and gives up the
 * focus, which closes the list.
 */
import { useRef } from 'react';
import { Pressable, type TextInput, View } from 'react-native';
import { sameWords } from '#/lib/text/sameForm';
import { useVynBoolState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { Input, keepFocus } from './Input';
import { Text } from './Text';

export interface ComboboxOption {
  /**
   * Must be unique within the list, as it serves as the row's key; it also ends the row's test id.
   */
  value: string;
  label: string;
  /** A second line, searched as well. */
  sub?: string;
}

interface ComboboxProps {
  options: readonly ComboboxOption[];
  onPick(value: string): void;
  /**
   * Must follow `onQueryChange`, or typing has no effect.
   */
  query: string;
  onQueryChange(query: string): void;
  placeholder?: string;
  emptyText?: string;
  disabled?: boolean;
  maxRows?: number;
  /** Lists the options as soon as the field has the focus. */
  showAllWhenEmpty?: boolean;
  testID?: string;
}

/** A search field with what matches below it. */
export function Combobox({
  options,
  onPick,
  query,
  onQueryChange,
  placeholder = 'Search…',
  emptyText = 'No matches',
  disabled = false,
  maxRows = 6,
  showAllWhenEmpty = true,
  testID,
}: ComboboxProps) {
  const styled = useStyled();
  const field = useRef<TextInput>(null);
  const [isFocused, setFocused] = useVynBoolState('ui:Combobox:focused', false);
  // Query and options go through the same function, so they are compared in the same form.
  // Trimmed, so that blanks alone count as no query.
  const wanted = sameWords(query).trim();
  // With a query the list is open even without the focus, also when nothing matches, so that
  // `emptyText` can show. Without one it needs the focus and at least one option.
  const isOpen = !disabled && (wanted !== '' || (isFocused && showAllWhenEmpty && options.length > 0));
  // An empty query is contained in every text, so all options match. One of the two lines is
  // enough, but the query must lie within one of them.
  const matches = options.filter(({ label, sub = '' }) =>
    [label, sub].some((text) => sameWords(text).includes(wanted)),
  );
  // Zero or less when all matches fit. Nine matches with six rows leave 3, which the last line
  // tells.
  const more = matches.length - maxRows;

  // Emptying the query isn't enough: while the field has the focus, an empty query can open the
  // full list again, so the focus has to go too.
  const pick = (value: string) => {
    onPick(value);
    onQueryChange('');
    field.current?.blur();
  };
  return (
    <View style={styled(styles.all)}>
      <Input
        ref={field}
        size="sm"
        value={query}
        onChangeText={onQueryChange}
        placeholder={placeholder}
        editable={!disabled}
        autoCorrect={false}
        autoCapitalize="none"
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        testID={testID && `${testID}-input`}
      />
      {isOpen && (
        <View style={styled(styles.list)}>
          {matches.slice(0, maxRows).map(({ value, label, sub }) => (
            <Pressable
              key={value}
              role="button"
              android_ripple={{ color: styled.prop(({ colors }) => colors.hover) }}
              // Without the focus the list would be gone.
              {...keepFocus}
              onPress={() => pick(value)}
              style={styled(styles.row)}
              testID={testID && `${testID}-opt-${value}`}
            >
              <Text numberOfLines={1} style={styled(styles.label)}>
                {label}
              </Text>
              {!!sub && (
                <Text numberOfLines={1} style={styled(styles.sub)}>
                  {sub}
                </Text>
              )}
            </Pressable>
          ))}
          {matches.length === 0 && <Text style={styled([styles.row, styles.sub])}>{emptyText}</Text>}
          {more > 0 && <Text style={styled([styles.row, styles.sub])}>{`${more} more — keep typing`}</Text>}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  all: ({ theme }) => ({ alignSelf: 'stretch', gap: theme.spacing.xs }),
  // Cuts the rows off at the rounded corners.
  list: ({ theme, colors }) => ({
    overflow: 'hidden',
    backgroundColor: colors.surface,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
  }),
  // Shared by the options and the two lines of plain text, so that they all line up.
  row: ({ theme }) => ({ paddingHorizontal: theme.spacing.lg, paddingVertical: theme.spacing.md }),
  label: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, color: colors.text }),
  sub: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
});
