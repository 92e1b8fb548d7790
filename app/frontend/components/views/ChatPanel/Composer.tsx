import { PanelComposer } from '#/components/views/SideBar/PanelComposer';
import { useVynBoolState, useVynStringState } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import type { Peer } from './messageItems';

const LONGEST_MESSAGE = 500;

/** The text stays when another conversation opens. */
export function Composer({ isGeneral, peer }: { isGeneral: boolean; peer: Peer | null }) {
  const { sendMessage, sendPrivateMessage } = useCollab();
  const [text, setText] = useVynStringState('views:ChatPanel:text', '');
  const [isSending, setSending] = useVynBoolState('views:ChatPanel:sending', false);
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
    <PanelComposer
      name="views:ChatPanel:composerLine"
      text={text}
      onChangeText={setText}
      placeholder={isGeneral ? 'Message everyone' : `Message ${peer?.name ?? 'them'}`}
      maxLength={LONGEST_MESSAGE}
      isBusy={isSending}
      sendLabel="Send message"
      onSend={() => void send()}
    />
  );
}
