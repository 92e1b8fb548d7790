/*
 * Offers import, export and sharing as one segmented block. Import and export open their dialogs
 * by writing 1 to a slot, so no handler has to be passed down; sharing goes to the caller.
 */
import { __iconData as exportIcon } from 'lucide-react-native/icons/download';
import { __iconData as importIcon } from 'lucide-react-native/icons/image-plus';
import { __iconData as shareIcon } from 'lucide-react-native/icons/share-2';
import { Block } from '#/components/ui/Block';
import { IconButton } from '#/components/ui/IconButton';
import { setVynValue } from '#/native-package';
import { DIALOG_ASSETS, DIALOG_EXPORT } from '#/state/canvas/uiSlots';

interface DirectActionsProps {
  vertical?: boolean;
  /**
   * Disables the three buttons together.
   */
  followLock: boolean;
  onShareVyn(): void;
}

/** What comes into the drawing and goes out of it. */
export function DirectActions({ vertical, followLock, onShareVyn }: DirectActionsProps) {
  // The label also serves as the React key, so no two entries may share one.
  const actions = [
    { icon: importIcon, accessibilityLabel: 'Import', onPress: () => setVynValue(DIALOG_ASSETS, 1) },
    { icon: exportIcon, accessibilityLabel: 'Export', onPress: () => setVynValue(DIALOG_EXPORT, 1) },
    { icon: shareIcon, accessibilityLabel: 'Share drawing', onPress: onShareVyn },
  ];
  return (
    <Block seg vertical={vertical}>
      {actions.map((action) => (
        <IconButton key={action.accessibilityLabel} {...action} disabled={followLock} />
      ))}
    </Block>
  );
}
