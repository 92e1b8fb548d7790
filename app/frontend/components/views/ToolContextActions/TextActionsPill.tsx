/*
 * Shows the buttons for a text that is being written: formatting, then cancel and send. It holds
 * no text and no format itself. The format that comes in lights the buttons, and a press goes out
 * as a command name, so a button changes its look only once a new `selection` arrives.
 */
import { __iconData as sendIcon } from 'lucide-react-native/icons/chevron-up';
import { __iconData as italicIcon } from 'lucide-react-native/icons/italic';
import { __iconData as boldIcon } from 'lucide-react-native/icons/letter-b';
import { __iconData as subscriptIcon } from 'lucide-react-native/icons/subscript';
import { __iconData as superscriptIcon } from 'lucide-react-native/icons/superscript';
import { __iconData as underlineIcon } from 'lucide-react-native/icons/underline';
import { __iconData as cancelIcon } from 'lucide-react-native/icons/x';
import { memo } from 'react';
import { BlockSep } from '#/components/ui/Block';
import type { IconData } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { StyleSheet, usePlivex } from '#/styling';
import type { EditorFormatState } from '../PellEditor/editorMessages';
import { Pill, TintedButton } from './Pill';

/** The editing commands, in the order of their buttons. */
const FORMAT_COMMANDS: readonly { cmd: keyof EditorFormatState; label: string; icon: IconData }[] = [
  { cmd: 'bold', label: 'Bold', icon: boldIcon },
  { cmd: 'italic', label: 'Italic', icon: italicIcon },
  { cmd: 'underline', label: 'Underline', icon: underlineIcon },
  { cmd: 'subscript', label: 'Subscript', icon: subscriptIcon },
  { cmd: 'superscript', label: 'Superscript', icon: superscriptIcon },
];

interface TextActionsPillProps {
  vertical: boolean;
  /**
   * One flag for each command, under the same key as its `cmd`.
   */
  selection: EditorFormatState;
  /** There is nothing to send. */
  empty: boolean;
  /**
   * Receives the `cmd` of the pressed button as it stands in the table.
   */
  onExec: (command: string) => void;
  onCancel: () => void;
  onSubmit: () => void;
}

/**
 * `memo` compares the props one by one, so it helps only while the callbacks keep their identity.
 * `useTextEditor` builds them in a `useMemo` for that, and spreading its new `pill` object at each
 * render does no harm.
 */
export const TextActionsPill = memo(
  ({ vertical, selection, empty, onExec, onCancel, onSubmit }: TextActionsPillProps) => {
    // Upright it would push the text field out of a small window.
    const isTight = usePlivex().settled.width < 332;
    // A window 320 wide is tight, one of 332 is not. Tight drops the gaps between the buttons and
    // the margins of the separator.
    return (
      <Pill vertical={vertical} style={isTight && styles.tight}>
        {FORMAT_COMMANDS.map(({ cmd, label, icon }) => (
          <IconButton
            key={cmd}
            icon={icon}
            accessibilityLabel={label}
            active={selection[cmd]}
            onPress={() => onExec(cmd)}
          />
        ))}
        <BlockSep vertical={vertical} style={isTight && styles.tightLine} />
        <IconButton icon={cancelIcon} accessibilityLabel="Cancel" onPress={onCancel} />
        <TintedButton
          icon={sendIcon}
          label="Send"
          color={empty ? 'text' : 'primary-foreground'}
          background={empty ? undefined : 'primary'}
          disabled={empty}
          onPress={onSubmit}
        />
      </Pill>
    );
  },
);

const styles = StyleSheet.create({ tight: { gap: 0 }, tightLine: { marginHorizontal: 0, marginVertical: 0 } });
