import { useEffect, useState } from 'react';
import { PanelComposer } from '#/components/views/SideBar/PanelComposer';
import { useVynBoolState, useVynStringState } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { type CollabState, collabStore, useCollabStore } from '#/state/collab/collabStore';
import type { Peer } from './messageItems';

const LONGEST_MESSAGE = 500;

/** How often this user has said it in the room. */
const timesSaid = ({ conversations, localUserId }: CollabState, words: string) =>
  Object.values(conversations)
    .flat()
    .filter(({ senderId, text }) => senderId === localUserId && text === words).length;

/** The text stays when another conversation opens. */
export function Composer({ isGeneral, peer }: { isGeneral: boolean; peer: Peer | null }) {
  const { sendMessage, sendPrivateMessage } = useCollab();
  const [text, setText] = useVynStringState('views:ChatPanel:text', '');
  const [isSending, setSending] = useVynBoolState('views:ChatPanel:sending', false);
  const words = text.trim();

  // Of a message that seems lost perhaps only the answer was: then it is heard of later, and is not to be said twice.
  const [lost, setLost] = useState<{ words: string; before: number } | null>(null);
  const hasArrived = useCollabStore((room) => lost !== null && timesSaid(room, lost.words) > lost.before);
  useEffect(() => {
    if (!hasArrived) return;
    if (words === lost?.words) setText('');
    setLost(null);
  }, [hasArrived, words, lost, setText]);

  const post = isGeneral ? sendMessage : peer && ((message: string) => sendPrivateMessage(peer.id, message));

  const send = async () => {
    // Without anybody to send it to the text stays.
    if (!words || isSending || !post) return;
    const before = timesSaid(collabStore.getState(), words);
    setText('');
    setLost(null);
    setSending(true);
    try {
      await post(words);
    } catch {
      setText(words);
      setLost({ words, before });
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
