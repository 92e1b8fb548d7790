/*
 * Draws the writing bar of a side panel: a growing text field and a send button. The text belongs
 * to the owner and comes back through onChangeText; sending only calls onSend. Most of the care
 * here goes into focus, so that the keyboard stays open from one message to the next. For that,
 * the press on the button is handled in two steps, one when it begins and one when it counts.
 */
import { __iconData as sendIcon } from 'lucide-react-native/icons/send';
import { useRef } from 'react';
import type { TextInput } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { useLineCap } from '#/components/ui/InputGroup';
import { VynBind } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { LABS_PAD } from './panelParts';
import { useSideBarBottomBind } from './SideBar';

interface PanelComposerProps {
  /** Names the slot that holds the field's height. */
  name: string;
  small?: boolean;
  text: string;
  onChangeText(text: string): void;
  placeholder: string;
  maxLength: number;
  /**
   * While true, typing has no effect and sending is disabled, but the field stays enabled.
   */
  isBusy: boolean;
  sendLabel: string;
  /**
   * Gets no text: the owner already has it, and emptying the field afterwards is up to the owner.
   */
  onSend(): void;
  testID?: string;
  inputTestID?: string;
  sendTestID?: string;
}

/** Where one writes in a side panel: at its lower edge, above the keyboard. */
export function PanelComposer({ name, small, text, isBusy, ...props }: PanelComposerProps) {
  const styled = useStyled();
  // Comes from the surrounding SideBar and lets the bar move along with the panel's lower edge.
  const bind = useSideBarBottomBind();
  // Its size listener and its style belong together; both have to reach the same field.
  const growing = useLineCap(name, 4, 6);
  const field = useRef<TextInput>(null);
  // A ref, as it only passes a fact from the start of a press to its end and needs no new render.
  const wasWriting = useRef(false);
  const send = () => {
    // A browser has given the focus to the button, and would close the keyboard.
    if (wasWriting.current) field.current?.focus();
    props.onSend();
  };
  // The text is trimmed only to decide whether it can be sent: "  " leaves the button disabled,
  // while " hi " is sent with its spaces as the owner holds it.
  return (
    <VynBind bind={bind} testID={props.testID} style={styled(styles.composer)}>
      <Input
        ref={field}
        multiline
        size={small ? 'sm' : undefined}
        value={text}
        // Switched off, the field would lose focus and keyboard between two messages.
        onChangeText={isBusy ? undefined : props.onChangeText}
        aria-busy={isBusy}
        placeholder={props.placeholder}
        maxLength={props.maxLength}
        onContentSizeChange={growing.onContentSizeChange}
        testID={props.inputTestID}
        style={styled([styles.input, growing.style, isBusy && styles.busy])}
      />
      <Button
        size={small ? 'icon-sm' : 'icon'}
        accessibilityLabel={props.sendLabel}
        testID={props.sendTestID}
        disabled={!text.trim() || isBusy}
        delayPressIn={0}
        onPressIn={() => {
          // Asked at the start of the press, because by onPress the field may have lost its focus
          // already. If nobody was writing, sending does not open the keyboard.
          wasWriting.current = field.current?.isFocused() ?? false;
        }}
        onPress={send}
      >
        <Icon as={sendIcon} size={18} />
      </Button>
    </VynBind>
  );
}

const styles = StyleSheet.create({
  // Aligned to the end, the button stays at the bottom while the field grows upwards.
  composer: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: theme.spacing.md,
    paddingHorizontal: LABS_PAD,
    paddingVertical: theme.spacing.md,
    backgroundColor: colors.surface,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  }),
  input: { flex: 1, paddingVertical: 6 },
  busy: { opacity: 0.5 },
});
