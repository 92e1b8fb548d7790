/*
 * Puts the room side bar together: a header with the number of people, the microphone check, and
 * one of two bodies depending on whether the user is in a room. Whether it is open comes from a
 * bound value named by the caller, the rest from the collab store. Closing is left to the caller,
 * and the body outside a room gets the same handler so that a successful join can close the panel.
 */
import { View } from 'react-native';
import { Once } from '#/components/ui/Once';
import { Show } from '#/components/ui/Show';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useVynValueState } from '#/native-package';
import { useCollabStore } from '#/state/collab/collabStore';
import { StyleSheet, useStyled } from '#/styling';
import { InRoomBody } from './InRoomBody';
import { MicCheckCard } from './MicCheckCard';
import { PreRoomBody } from './PreRoomBody';

interface RoomPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/** Where people go live with a drawing, join others, and see who is there. */
export function RoomPanel({ openBind, onClose }: RoomPanelProps) {
  const styled = useStyled();
  // Anything below 1 counts as closed, so the microphone check is told it is visible only from 1
  // on.
  const isOpen = useVynValueState(openBind) >= 1;
  const isInRoom = useCollabStore((room) => room.isInRoom);
  // Selects just the number, as the header needs nothing else about the participants.
  const count = useCollabStore((room) => room.participants.length);
  return (
    <SideBar
      visible={isOpen}
      onClose={onClose}
      header={
        <View style={styled(settingsStyles.headerCopy)}>
          <Text style={styled(settingsStyles.title)}>Room</Text>
          <Text style={styled(settingsStyles.subtitle)}>{isInRoom ? `${count} in room` : 'Not live'}</Text>
        </View>
      }
    >
      <Once when={isOpen}>
        <MicCheckCard visible={isOpen} />
        <Show when={!isInRoom} style={styles.body}>
          <PreRoomBody onClose={onClose} />
        </Show>
        <Show when={isInRoom} style={styles.body}>
          <InRoomBody />
        </Show>
      </Once>
    </SideBar>
  );
}

const styles = StyleSheet.create({ body: { flex: 1 } });
