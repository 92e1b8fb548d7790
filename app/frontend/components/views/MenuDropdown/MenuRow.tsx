/*
 * Draws one menu entry: an icon or a gap of the same width, then a label on one line, then
 * whatever the caller adds. Pressing it closes the menu unless `keepsOpen` is set.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { DropdownMenuItem } from '#/components/ui/DropdownMenu';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';

interface MenuRowProps {
  /** Without one the label still stands below the others. */
  icon?: IconData;
  label: string;
  onSelect(): void;
  /**
   * Changes the colour of icon and label, nothing else; asking before the deed is up to the
   * caller.
   */
  destructive?: boolean;
  disabled?: boolean;
  /** The menu stays open. */
  keepsOpen?: boolean;
  /** At the end of the row. */
  children?: ReactNode;
}

/**
 * Shared by the icon and by the gap that replaces it. Separate numbers would put labels with and
 * without an icon out of line.
 */
const ICON = 16;

/** An entry of the bar's menus. */
export function MenuRow({ icon, label, onSelect, destructive, disabled, keepsOpen, children }: MenuRowProps) {
  const styled = useStyled();
  return (
    <DropdownMenuItem
      onSelect={onSelect}
      disabled={disabled}
      closeOnPress={!keepsOpen}
      style={disabled && styles.disabled}
    >
      {icon ? (
        <Icon as={icon} size={ICON} color={({ colors }) => colors[destructive ? 'destructive' : 'text-secondary']} />
      ) : (
        <View style={styles.noIcon} />
      )}
      <Text numberOfLines={1} style={styled([styles.label, destructive && styles.destructive])}>
        {label}
      </Text>
      {children}
    </DropdownMenuItem>
  );
}

const styles = StyleSheet.create({
  disabled: { opacity: 0.4 },
  noIcon: { width: ICON },
  // The label takes the free width, which pushes `children` to the end of the row.
  label: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.body, color: colors['text-secondary'] }),
  // Listed after `label` where the two are combined, so that its colour wins.
  destructive: ({ colors }) => ({ color: colors.destructive }),
});
