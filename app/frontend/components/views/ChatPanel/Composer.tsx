import { __iconData as sendIcon } from 'lucide-react-native/icons/send';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { useLineCap } from '#/components/ui/InputGroup';
import { LABS_PAD } from '#/components/views/SideBar/panelParts';
import { useSideBarBottomBind } from '#/components/views/SideBar/SideBar';
import { useVynBoolState, useVynStringState, VynBind } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { StyleSheet, useStyled } from '#/styling';
import type { Peer } from './messageItems';

const LONGEST_MESSAGE = 500;

/** Stays at the panel's lower edge, above the keyboard. The text stays, too, when another conversation opens. */
export function Composer({ isGeneral, peer }: { isGeneral: boolean; peer: Peer | null }) {
  const styled = useStyled();
  const { sendMessage, sendPrivateMessage } = useCollab();
  const [text, setText] = useVynStringState('views:ChatPanel:text', '');
  const [isSending, setSending] = useVynBoolState('views:ChatPanel:sending', false);
  const growing = useLineCap('views:ChatPanel:composerLine', 4, 6);
  const bind = useSideBarBottomBind();
  const words = text.trim();

  const post = isGeneral ? sendMessage : peer && ((message: string) => sendPrivateMessage(peer.id, message));

  const send = async () => {
    // Without anybody to send it to the text stays.
    if (!words || isSending || !post) return;
    setText('');
    setSending(true);
    try {
      await post(words);
    } catch {
      setText(words);
    } finally {
      setSending(false);
    }
  };

  return (
    <VynBind bind={bind} style={styled(styles.composer)}>
      <Input
        multiline
        value={text}
        onChangeText={setText}
        placeholder={isGeneral ? 'Message everyone' : `Message ${peer?.name ?? 'them'}`}
        maxLength={LONGEST_MESSAGE}
        editable={!isSending}
        onContentSizeChange={growing.onContentSizeChange}
        style={styled([styles.input, growing.style])}
      />
      <Button size="icon" accessibilityLabel="Send message" disabled={!words || isSending} onPress={() => void send()}>
        <Icon as={sendIcon} size={18} />
      </Button>
    </VynBind>
  );
}

const styles = StyleSheet.create({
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
});
