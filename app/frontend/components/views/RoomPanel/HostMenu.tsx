/*
 * Builds the menu of actions a host can take on one participant, in three groups: role and raised
 * hand, microphone and camera, and removal. Labels and icons come from the room's id lists, while
 * the choices go to the collab client without waiting for the result. The menu keeps no state of
 * its own, so a row changes only when the room state does.
 */
import { __iconData as blockIcon } from 'lucide-react-native/icons/ban';
import { __iconData as crownIcon } from 'lucide-react-native/icons/crown';
import { __iconData as moreIcon } from 'lucide-react-native/icons/ellipsis';
import { __iconData as handIcon } from 'lucide-react-native/icons/hand';
import { __iconData as micIcon } from 'lucide-react-native/icons/mic';
import { __iconData as micOffIcon } from 'lucide-react-native/icons/mic-off';
import { __iconData as removeIcon } from 'lucide-react-native/icons/user-minus';
import { __iconData as cameraIcon } from 'lucide-react-native/icons/video';
import { __iconData as cameraOffIcon } from 'lucide-react-native/icons/video-off';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#/components/ui/DropdownMenu';
import { IconButton } from '#/components/ui/IconButton';
import { MenuRow } from '#/components/views/MenuDropdown/MenuRow';
import { useCollab } from '#/state/collab/CollabProvider';
import { type RoomParticipant, useCollabStore } from '#/state/collab/collabStore';

/** What the host can do about somebody. */
export function HostMenu({ person: { userId, displayName, isHandRaised } }: { person: RoomParticipant }) {
  const room = useCollab();
  // Each of these selectors gives a plain boolean for this person, so a change to somebody else's
  // entry leaves the result the same.
  const isMicOpen = useCollabStore(({ openMicIds }) => openMicIds.includes(userId));
  const isCameraAllowed = useCollabStore(({ cameraAllowedIds }) => cameraAllowedIds.includes(userId));
  const isCameraAsked = useCollabStore(({ cameraPendingIds }) => cameraPendingIds.includes(userId));
  // One call, toggleParticipantCamera, stands behind all three labels, so the label has to tell
  // the host which way it will go. Permission is checked before a pending request: an id on both
  // lists reads 'Turn camera off'. The crossed-out icon covers both cases that take something
  // back.
  const camera = isCameraAllowed
    ? 'Turn camera off'
    : isCameraAsked
      ? 'Cancel camera request'
      : 'Ask to turn on camera';
  // The microphone has two separate rows. The first passes the wanted state, so an open mic sends
  // false and reads 'Close mic'; Mute is a call of its own and is offered whether or not the mic
  // is open. Lower hand appears only while the hand is up.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton icon={moreIcon} accessibilityLabel={`More actions for ${displayName}`} />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuGroup>
          <MenuRow icon={crownIcon} label="Make host" onSelect={() => void room.transferHost(userId)} />
          {isHandRaised && <MenuRow icon={handIcon} label="Lower hand" onSelect={() => void room.lowerHand(userId)} />}
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <MenuRow
            icon={isMicOpen ? micOffIcon : micIcon}
            label={isMicOpen ? 'Close mic' : 'Open mic'}
            onSelect={() => void room.grantOpenMic(userId, !isMicOpen)}
          />
          <MenuRow icon={micOffIcon} label="Mute" onSelect={() => void room.muteParticipant(userId)} />
          <MenuRow
            icon={isCameraAllowed || isCameraAsked ? cameraOffIcon : cameraIcon}
            label={camera}
            onSelect={() => void room.toggleParticipantCamera(userId)}
          />
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <MenuRow
            destructive
            icon={removeIcon}
            label="Remove from room"
            onSelect={() => void room.kickParticipant(userId)}
          />
          <MenuRow destructive icon={blockIcon} label="Block" onSelect={() => void room.blockParticipant(userId)} />
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
