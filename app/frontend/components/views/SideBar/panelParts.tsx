/** What the bodies of side panels have in common. */
import type { ReactNode } from 'react';
import { ScrollView, type StyleProp, View, type ViewStyle } from 'react-native';
import { Button } from '#/components/ui/Button';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';

/** From the content to the panel's sides. */
export const LABS_PAD = 12;

/** Name and second line of a panel, for its header. */
export function PanelTitles({ title, subtitle }: { title: string; subtitle: string }) {
  const styled = useStyled();
  // Both texts keep to one line: a long one is cut short and the header doesn't grow.
  return (
    <View style={settingsStyles.headerCopy}>
      <Text numberOfLines={1} style={styled(settingsStyles.title)}>
        {title}
      </Text>
      <Text numberOfLines={1} style={styled(settingsStyles.subtitle)}>
        {subtitle}
      </Text>
    </View>
  );
}

/** One of several short facts. */
export function BulletRow({ text }: { text: string }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.bulletRow)}>
      <View style={styled(styles.bullet)} />
      <Text style={styled(styles.bulletText)}>{text}</Text>
    </View>
  );
}

interface ActionButtonProps {
  label: string;
  onPress(): void;
  testID?: string;
  disabled?: boolean;
}

/**
 * All props but the label go on to `Button` as they are. Variant, size and style stand after the
 * spread, so they hold for all action buttons.
 */
export function ActionButton({ label, ...button }: ActionButtonProps) {
  const styled = useStyled();
  return (
    <Button {...button} variant="outline" size="sm" style={styles.action}>
      <Text style={styled(styles.actionLabel)}>{label}</Text>
    </Button>
  );
}

/** Scrolls sideways up to the panel's edges; the first chip stands in line with the content. */
export function ChipRow({ style, children }: { style?: StyleProp<ViewStyle>; children?: ReactNode }) {
  const styled = useStyled();
  // With `handled`, a tap on a chip reaches the chip while the keyboard is up, and the keyboard
  // stays.
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styled([styles.chipRow, style])}
      contentContainerStyle={styled(styles.chips)}
    >
      {children}
    </ScrollView>
  );
}

/**
 * Sets only direction and gap. The children share the width equally only if each brings a flex of
 * its own.
 */
export function EqualRow({ children }: { children?: ReactNode }) {
  const styled = useStyled();
  return <View style={styled(styles.equalRow)}>{children}</View>;
}

export interface PanelOption<V> {
  /** The options' values must differ as texts. */
  value: V;
  label: string;
  testID?: string;
}

interface OptionTabsProps<V> {
  value: V;
  options: readonly PanelOption<V>[];
  onChange(value: V): void;
}

/**
 * The tabs know only texts, so values are turned into texts on the way in and looked up on the way
 * out: 0.5 is shown as tab "0.5", and pressing it calls `onChange` with the number 0.5. Objects
 * won't do as values, since plain ones all give the same text.
 */
export function OptionTabs<V>({ value, options, onChange }: OptionTabsProps<V>) {
  const choose = (text: string) => {
    // The first match wins, so of two options with equal texts the second could never be chosen. A
    // text that fits no option is ignored.
    const option = options.find((each) => String(each.value) === text);
    if (option) onChange(option.value);
  };
  return (
    <ChipRow>
      <Tabs value={String(value)} onValueChange={choose} size="sm">
        <TabsList>
          {options.map((option) => (
            <TabsTrigger key={String(option.value)} value={String(option.value)} testID={option.testID}>
              {option.label}
            </TabsTrigger>
          ))}
        </TabsList>
      </Tabs>
    </ChipRow>
  );
}

const styles = StyleSheet.create({
  bulletRow: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.md }),
  // The dot's middle is at 7 + 2.5 = 9.5, about half of the text's line height of 18, so it stands
  // beside the first line even when the text wraps.
  bullet: ({ colors }) => ({
    width: 5,
    height: 5,
    marginTop: 7,
    borderRadius: 3,
    backgroundColor: colors['active-foreground'],
  }),
  // Takes the rest of the row, so long text wraps beside the dot.
  bulletText: ({ theme, colors }) => ({
    flex: 1,
    fontSize: theme.fontSize.sm,
    lineHeight: 18,
    color: colors['text-secondary'],
  }),
  action: { paddingHorizontal: 12 },
  actionLabel: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontWeight: theme.fontWeight.semibold }),
  chipRow: { flexGrow: 0, flexShrink: 0, marginHorizontal: -LABS_PAD },
  // This padding undoes the row's negative margin: the row starts 12 outside the content and the
  // first chip 12 inside the row, back in line. It needs a parent padded by `LABS_PAD`. The row's
  // `flexGrow: 0` stops the scroll view from taking spare height.
  chips: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.xs, paddingHorizontal: LABS_PAD }),
  equalRow: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.md }),
});
