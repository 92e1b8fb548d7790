import type { ReactNode } from 'react';
import { DropdownMenuItem } from '#/components/ui/DropdownMenu';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';

interface MenuRowProps {
  icon?: IconData;
  label: string;
  onSelect(): void;
  destructive?: boolean;
  disabled?: boolean;
  /** The menu stays open. */
  keepsOpen?: boolean;
  /** Below a row that opens a list. */
  nested?: boolean;
  /** At the end of the row. */
  children?: ReactNode;
}

/** An entry of the bar's menus. */
export function MenuRow({ icon, label, onSelect, destructive, disabled, keepsOpen, nested, children }: MenuRowProps) {
  const styled = useStyled();
  return (
    <DropdownMenuItem
      onSelect={onSelect}
      disabled={disabled}
      closeOnPress={!keepsOpen}
      style={[disabled && styles.disabled, nested && styles.nested]}
    >
      {icon && (
        <Icon as={icon} size={16} color={({ colors }) => colors[destructive ? 'destructive' : 'text-secondary']} />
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
  nested: { paddingLeft: 34 },
  label: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.body, color: colors['text-secondary'] }),
  destructive: ({ colors }) => ({ color: colors.destructive }),
});
