/*
 * Lets the user change where the selection lies in the drawing's stack, from a dropdown behind a
 * single icon button. The four order rows are built from a table, and the two group rows appear by
 * the flags that come in as props. The menu keeps no state: choosing a row goes straight to one of
 * the parent's callbacks, and for an order row the engine's code goes with it.
 */
import { __iconData as backwardIcon } from 'lucide-react-native/icons/arrow-down';
import { __iconData as backIcon } from 'lucide-react-native/icons/arrow-down-to-line';
import { __iconData as forwardIcon } from 'lucide-react-native/icons/arrow-up';
import { __iconData as frontIcon } from 'lucide-react-native/icons/arrow-up-to-line';
import { __iconData as groupIcon } from 'lucide-react-native/icons/group';
import { __iconData as stackIcon } from 'lucide-react-native/icons/layers';
import { __iconData as ungroupIcon } from 'lucide-react-native/icons/ungroup';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#/components/ui/DropdownMenu';
import { Icon, type IconData } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { type CodeOf, REORDER } from '#/native-package/engineCodes';
import { StyleSheet, useStyled } from '#/styling';

/**
 * Taken from `REORDER` itself, so the rows and the callbacks share the engine's codes instead of a
 * list kept by hand.
 */
export type ReorderCode = CodeOf<typeof REORDER>;

/**
 * The rows appear in the order of this array. Each code may stand here only once, since it is also
 * the React key of its row.
 */
const ORDER_ROWS: readonly { code: ReorderCode; label: string; icon: IconData; testID: string }[] = [
  { code: REORDER.Front, label: 'Bring to front', icon: frontIcon, testID: 'tcxSelFront' },
  { code: REORDER.Forward, label: 'Bring forward', icon: forwardIcon, testID: 'tcxSelForward' },
  { code: REORDER.Backward, label: 'Send backward', icon: backwardIcon, testID: 'tcxSelBackward' },
  { code: REORDER.Back, label: 'Send to back', icon: backIcon, testID: 'tcxSelBack' },
];

export interface StackMenuProps {
  onReorder: (code: ReorderCode) => void;
  onGroup: () => void;
  onUngroup: () => void;
  /**
   * The two flags are independent: with both set, both group rows show, and with neither the
   * separator above them goes too.
   */
  canGroup: boolean;
  hasGroup: boolean;
}

/** The place of the selected items among the others. */
export function StackMenu({ onReorder, onGroup, onUngroup, canGroup, hasGroup }: StackMenuProps) {
  // `code` is split off before the spread, so it reaches only the key and the callback;
  // `StackMenuRow` gets just what it draws.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton icon={stackIcon} accessibilityLabel="Stack" testID="tcxSelStack" />
      </DropdownMenuTrigger>
      <DropdownMenuContent side="top" align="center" sideOffset={8} style={styles.menu}>
        {ORDER_ROWS.map(({ code, ...row }) => (
          <StackMenuRow key={code} {...row} onSelect={() => onReorder(code)} />
        ))}
        {(canGroup || hasGroup) && <DropdownMenuSeparator />}
        {canGroup && <StackMenuRow icon={groupIcon} label="Group objects" testID="tcxSelGroup" onSelect={onGroup} />}
        {hasGroup && (
          <StackMenuRow icon={ungroupIcon} label="Ungroup objects" testID="tcxSelUngroup" onSelect={onUngroup} />
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

interface StackMenuRowProps {
  icon: IconData;
  label: string;
  testID: string;
  onSelect: () => void;
}

function StackMenuRow({ icon, label, testID, onSelect }: StackMenuRowProps) {
  const styled = useStyled();
  return (
    <DropdownMenuItem testID={testID} onSelect={onSelect} style={styled(styles.row)}>
      <Icon as={icon} size={16} color={({ colors }) => colors.text} />
      <Text style={styled(styles.label)}>{label}</Text>
    </DropdownMenuItem>
  );
}

const styles = StyleSheet.create({
  menu: { minWidth: 200 },
  // Entries that are functions need the theme and go through `styled`; `menu` is a plain object
  // and is passed as it is.
  row: ({ theme }) => ({ gap: theme.spacing.sm }),
  label: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.text }),
});
