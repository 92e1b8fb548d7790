/*
 * Wraps the canvas in a context menu with a single Paste item. The trigger records where the press
 * was, and the item passes that point on to onPaste when chosen, so the paste lands at the press
 * and not at the menu.
 */
import { __iconData as pasteIcon } from 'lucide-react-native/icons/clipboard-paste';
import type { ReactNode } from 'react';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
  type ContextMenuTriggerProps,
  useContextMenuRoot,
} from '#/components/ui/ContextMenu';
import { Icon } from '#/components/ui/Icon';

interface PasteMenuProps extends Pick<ContextMenuTriggerProps, 'openRef' | 'shouldOpenAfterDelay'> {
  /**
   * When false the trigger is disabled, but the children are rendered all the same.
   */
  enabled: boolean;
  /** dp in the canvas view. */
  onPaste: (x: number, y: number) => void;
  children: ReactNode;
}

/** Holding the canvas pastes what was cut, right there. */
export function PasteMenu({ enabled, onPaste, children, ...trigger }: PasteMenuProps) {
  return (
    <ContextMenu>
      <ContextMenuTrigger {...trigger} disabled={!enabled}>
        {children}
      </ContextMenuTrigger>
      <ContextMenuContent>
        <PasteAtPressItem onPaste={onPaste} />
      </ContextMenuContent>
    </ContextMenu>
  );
}

function PasteAtPressItem({ onPaste }: Pick<PasteMenuProps, 'onPaste'>) {
  // The item is a component of its own because this hook needs the ContextMenu above it. Without a
  // recorded press, selecting does nothing.
  const { triggerPress } = useContextMenuRoot();
  return (
    <ContextMenuItem
      leftSlot={<Icon as={pasteIcon} size={16} color={({ colors }) => colors.text} />}
      onSelect={() => triggerPress && onPaste(triggerPress.x, triggerPress.y)}
    >
      Paste
    </ContextMenuItem>
  );
}
