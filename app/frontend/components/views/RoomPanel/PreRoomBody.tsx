/*
 * Offers the two ways into a room: starting one with the open drawing, or joining one by its code.
 * The outer component reads the connection state, the last error and whether the user is a guest,
 * and hands both halves one blocked flag. The halves call the collab client and swallow its
 * failures, because the error text shown at the bottom comes from the store. Starting without an
 * active drawing first goes through a naming step, which saves the drawing before the room is
 * created. Joining closes the panel on success.
 */
import { __iconData as enterIcon } from 'lucide-react-native/icons/corner-down-left';
import { __iconData as playIcon } from 'lucide-react-native/icons/play';
import { __iconData as offlineIcon } from 'lucide-react-native/icons/wifi-off';
import { Alert, ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { Text } from '#/components/ui/Text';
import { RoomButton } from '#/components/views/RoomControls/RoomButton';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import { useEngine, useVynBoolState, useVynStringState } from '#/native-package';
import { useCollab } from '#/state/collab/CollabProvider';
import { useCollabStore } from '#/state/collab/collabStore';
import { activeDrawing, createDrawingMeta, drawingStore, renameDrawing } from '#/state/drawingStore';
import { saveActiveDrawing } from '#/state/drawings/activeDrawing';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';

/**
 * Join stays disabled below this length: "ab1" is too short, "ab12" will do.
 */
const SHORTEST_CODE = 4;
/**
 * Enforced by the input itself, which takes no more characters than this.
 */
const LONGEST_CODE = 8;

/** Starting a session with the open drawing, or joining one by its code. */
export function PreRoomBody({ onClose }: { onClose(): void }) {
  const styled = useStyled();
  const status = useCollabStore((room) => room.status);
  const lastError = useCollabStore((room) => room.lastError);
  // Without a user this is false, so only a user marked anonymous is treated as a guest.
  const isGuest = useAuth().user?.isAnonymous ?? false;
  const isConnecting = status === 'connecting' || status === 'reconnecting';
  const isBlocked = isConnecting || isGuest;
  // The three belong together: the scroll view and its content each need their ref, and the layout
  // event runs the function again when the visible area changes. The content view is not
  // collapsable, since Android could otherwise flatten it away and leave nothing to measure.
  const { scroll, body, keepFieldInView } = useFieldInView();
  return (
    <ScrollView ref={scroll} onLayout={keepFieldInView} keyboardShouldPersistTaps="handled">
      <View ref={body} collapsable={false} style={styled(styles.content)}>
        <View style={styled(styles.head)}>
          <Text style={styled(styles.heading)}>Go live</Text>
          <Text style={styled(styles.copy)}>Draw with others in real time. Only people with your code can get in.</Text>
        </View>
        {isConnecting && <Banner text="Connecting to the server, one moment." />}
        {isGuest && <Banner text="Sign in to go live or join a session. Guests can sketch but not collaborate." />}
        <StartSession isBlocked={isBlocked} />
        <View style={styled(styles.divider)}>
          <View style={styled(styles.line)} />
          <Text style={styled(styles.copy)}>or</Text>
          <View style={styled(styles.line)} />
        </View>
        <Text style={styled(styles.heading)}>Join a session</Text>
        <JoinSession isBlocked={isBlocked} onJoined={onClose} />
        {lastError ? (
          <Text role="alert" style={styled(styles.error)}>
            {lastError}
          </Text>
        ) : null}
      </View>
    </ScrollView>
  );
}

function Banner({ text }: { text: string }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.banner)}>
      <Icon as={offlineIcon} size={16} color={({ colors }) => colors.warning} />
      <Text style={styled(styles.bannerText)}>{text}</Text>
    </View>
  );
}

/**
 * Either a single start button or the naming step, depending on whether a drawing is active when
 * start is pressed.
 */
function StartSession({ isBlocked }: { isBlocked: boolean }) {
  const styled = useStyled();
  const { createRoom } = useCollab();
  const { getEngine } = useEngine();
  const [isCreating, setCreating] = useVynBoolState('views:RoomPanel:isCreating', false);
  const [isNaming, setNaming] = useVynBoolState('views:RoomPanel:showSaveStep', false);
  const [name, setName] = useVynStringState('views:RoomPanel:drawingName', '');

  // Clears the name as well, so the next naming step starts with an empty field.
  const stopNaming = () => {
    setNaming(false);
    setName('');
  };
  // Creates the room and leaves the naming step only when that worked. After a failure the field
  // and its text stay, so the same button can be pressed again.
  const goLive = async () => {
    setCreating(true);
    try {
      // The code kept with the drawing is passed along; it is undefined when there is no active
      // drawing or it has no code.
      await createRoom(activeDrawing()?.collabCode);
      stopNaming();
    } catch {
      // The panel shows the room's last error.
    } finally {
      // Runs after success and failure alike; otherwise a failed start would leave the button
      // disabled at "Starting".
      setCreating(false);
    }
  };
  // Names, saves, then goes live, in that order, so the room is only created once the drawing has
  // an entry and a name.
  const saveAndGoLive = async () => {
    const trimmed = name.trim();
    // The keyboard's go key gets here without passing the button's disabled state, so the same
    // conditions are checked again. A name of spaces only is trimmed to nothing and stops here.
    if (!trimmed || isCreating || isBlocked) return;
    try {
      // Looked up now and not when naming began. It also keeps a retry from adding a second
      // drawing: the first press makes the entry and sets it active, the next one finds it and
      // merely renames it.
      const active = activeDrawing();
      // By then the canvas may have been saved under a name of its own.
      if (active) renameDrawing(active.id, trimmed);
      else drawingStore.set('activeId', createDrawingMeta(trimmed, drawingStore.get('currentFolderId')).id);
      // Comes after the active id is set, so there is an active drawing by the time the canvas is
      // saved. Without an engine the save is skipped and the room is still created.
      const engine = getEngine();
      if (engine) saveActiveDrawing(engine, true);
    } catch {
      // Returning here skips going live, so no room is created for a drawing whose save threw.
      return Alert.alert('Save failed', 'Could not save the drawing. Please try again.');
    }
    await goLive();
  };

  if (!isNaming) {
    // An active drawing goes live at once; without one the naming step opens instead.
    const start = () => (drawingStore.get('activeId') ? void goLive() : setNaming(true));
    return (
      <RoomButton variant="primary" disabled={isCreating || isBlocked} onPress={start}>
        <Icon as={playIcon} size={14} color={({ colors }) => colors['primary-foreground']} />
        <Text>{isCreating ? 'Starting' : 'Start session'}</Text>
      </RoomButton>
    );
  }
  return (
    <View style={styled(styles.step)}>
      <Text style={styled(styles.copy)}>Name your drawing before going live.</Text>
      <Input
        autoFocus
        placeholder="Drawing name"
        returnKeyType="go"
        value={name}
        onChangeText={setName}
        onSubmitEditing={() => void saveAndGoLive()}
      />
      <View style={styled(styles.row)}>
        <RoomButton variant="quiet" onPress={stopNaming}>
          Cancel
        </RoomButton>
        <RoomButton
          variant="primary"
          disabled={!name.trim() || isCreating || isBlocked}
          onPress={() => void saveAndGoLive()}
          style={styles.wide}
        >
          {isCreating ? 'Starting' : 'Save and go live'}
        </RoomButton>
      </View>
    </View>
  );
}

/**
 * The code field and its button. Typing " ab12 " stores "ab12", which passes the length check and
 * is sent as "AB12".
 */
function JoinSession({ isBlocked, onJoined }: { isBlocked: boolean; onJoined(): void }) {
  const styled = useStyled();
  const { joinRoom } = useCollab();
  const [code, setCode] = useVynStringState('views:RoomPanel:inviteInput', '');
  const [isJoining, setJoining] = useVynBoolState('views:RoomPanel:isJoining', false);
  // Spaces around the code are removed as it is typed, so they don't count towards the length.
  const isReady = code.length >= SHORTEST_CODE && !isJoining && !isBlocked;

  const join = async () => {
    // Enter submits even while the button is disabled, so a short code or a second press during
    // joining is turned away here.
    if (!isReady) return;
    setJoining(true);
    try {
      // Capitalising the keyboard is only a hint to the phone, so the code is put in capitals here
      // whatever was typed.
      await joinRoom(code.toUpperCase());
      // Cleared only on success; a code that failed stays in the field to be corrected.
      setCode('');
      onJoined();
    } catch {
      // The panel shows the room's last error.
    } finally {
      // Needed on both paths, or a failed join would leave the field unable to submit again.
      setJoining(false);
    }
  };
  return (
    <View style={styled(styles.row)}>
      <Input
        placeholder="Invite code"
        accessibilityLabel="Invite code"
        autoCapitalize="characters"
        autoCorrect={false}
        maxLength={LONGEST_CODE}
        returnKeyType="go"
        editable={!isBlocked}
        value={code}
        onChangeText={(text) => setCode(text.trim())}
        onSubmitEditing={() => void join()}
        style={styled([styles.code, code !== '' && styles.codeTyped])}
      />
      <Button variant="secondary" size="icon" accessibilityLabel="Join" disabled={!isReady} onPress={() => void join()}>
        <Icon as={enterIcon} />
      </Button>
    </View>
  );
}

const styles = StyleSheet.create({
  content: ({ theme }) => ({ gap: theme.spacing.lg, padding: theme.spacing.lg }),
  head: ({ theme }) => ({ gap: theme.spacing.xs }),
  heading: ({ theme }) => ({ fontSize: theme.fontSize.title, fontWeight: theme.fontWeight.bold }),
  copy: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors['text-secondary'] }),
  banner: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    padding: theme.spacing.md,
    borderRadius: theme.borderRadius.sm,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.warning,
  }),
  bannerText: ({ theme }) => ({ flex: 1, fontSize: theme.fontSize.sm, lineHeight: 18 }),
  step: ({ theme }) => ({ gap: theme.spacing.md }),
  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  wide: { flex: 1 },
  divider: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  line: ({ colors }) => ({ flex: 1, height: StyleSheet.hairlineWidth, backgroundColor: colors.border }),
  code: { flex: 1, width: 'auto', textAlign: 'center', fontFamily: 'monospace' },
  codeTyped: { letterSpacing: 6 },
  error: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.danger }),
});
