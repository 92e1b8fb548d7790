/*
 * Shows the notifications in a dialog whose visibility follows a value slot, and marks them as
 * read. The rows and the unread count come from the notifications store, so a change there redraws
 * the header and the list. Pressing a row or "Mark all read" updates the store first and then
 * tells the server without waiting for an answer. A letter whose link starts with "cbt" also
 * closes the dialog and opens that panel in the dock. With no items, an empty state takes the
 * place of the list.
 */
import { __iconData as checkIcon } from 'lucide-react-native/icons/check';
import { __iconData as letterIcon } from 'lucide-react-native/icons/mail';
import { __iconData as openLetterIcon } from 'lucide-react-native/icons/mail-open';
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { Pressable, ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Dialog, DialogContent, DialogOverlay, DialogPortal, DialogTitle } from '#/components/ui/Dialog';
import { Empty, EmptyDescription, EmptyHeader, EmptyMedia, EmptyTitle } from '#/components/ui/Empty';
import { Icon } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { useVynValueState } from '#/native-package';
import {
  markAllNotificationsRead,
  markNotificationRead,
  type NotificationItem,
  useNotifications,
  useUnreadCount,
} from '#/state/inbox/notifications';
import { markAllLettersRead, markLetterRead } from '#/state/inbox/push';
import { CBT_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { timeSince } from './timeSince';

interface InboxDialogProps {
  /** The value slot that says whether the dialog is open. */
  openBind: string;
  /**
   * A request to the owner: the dialog follows the slot alone, so it stays open until the owner
   * takes the slot below 1.
   */
  onClose(): void;
}

/** Letters from the server and the app's own notices, the newest first. */
export default function InboxDialog({ openBind, onClose }: InboxDialogProps) {
  // Resolves styles that are functions of the theme; the plain objects in `styles` are passed on
  // without it.
  const styled = useStyled();
  const open = useVynValueState(openBind) >= 1;
  const items = useNotifications();
  // Decides the header: above 0 it shows the count and the "Mark all read" button. At 0 it reads
  // "All read" if there are items and "Nothing yet" if there are none.
  const unread = useUnreadCount();

  // The store changes at once, so the count and the button react without waiting for the request.
  const readAll = () => {
    markAllNotificationsRead();
    void markAllLettersRead();
  };
  // Runs for read letters too: they skip the marking, but their link still works.
  const openItem = ({ id, read, serverId, link }: NotificationItem) => {
    if (!read) {
      markNotificationRead(id);
      // `id` is the key in the store and `serverId` the one the server knows. Items without a
      // `serverId` are marked here alone.
      if (serverId) void markLetterRead(serverId);
    }
    // A missing link gives `undefined` and ends here as well. 'cbt/MOTION' goes on to the panel,
    // but the part after "cbt" is not passed along.
    if (!link?.startsWith('cbt')) return;
    onClose();
    // Sets the dock to the CBT panel. If the settings panel was open, its slot goes back to 0.
    setPanelSlots(CBT_OPEN);
  };

  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styled(styles.sheet)}>
          <View style={styled(styles.header)}>
            <View style={styles.titles}>
              <DialogTitle>Inbox</DialogTitle>
              <Text style={styled(styles.count)}>
                {unread > 0 ? `${unread} unread` : items.length > 0 ? 'All read' : 'Nothing yet'}
              </Text>
            </View>
            {unread > 0 && (
              <Button variant="ghost" size="sm" onPress={readAll}>
                <Icon as={checkIcon} size={16} />
                <Text>Mark all read</Text>
              </Button>
            )}
            <IconButton icon={closeIcon} accessibilityLabel="Close" onPress={onClose} />
          </View>
          {items.length === 0 ? (
            <Empty style={styles.empty}>
              <EmptyHeader>
                <EmptyMedia variant="icon">
                  <Icon as={letterIcon} size={22} color={mutedColor} />
                </EmptyMedia>
                <EmptyTitle>No letters yet</EmptyTitle>
                <EmptyDescription>Announcements, CBT notices and room events land here.</EmptyDescription>
              </EmptyHeader>
            </Empty>
          ) : (
            <ScrollView showsVerticalScrollIndicator={false} keyboardShouldPersistTaps="handled" style={styles.list}>
              {items.map((item, at) => (
                <InboxRow key={item.id} item={item} isFirst={at === 0} onPress={() => openItem(item)} />
              ))}
            </ScrollView>
          )}
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

/**
 * Labels for the chip in a row. A kind that is not listed is shown under its raw name, so a new
 * kind needs no change here to be displayed.
 */
const KINDS: Readonly<Record<string, string>> = { letter: 'Letter', collab: 'Live', system: 'System' };

/**
 * One letter as a pressable row. The read state shows in four places: the icon (open or closed
 * envelope), its color, the weight of the title and the dot at the end. The body is left out when
 * it is empty, and "Open →" stands for any link that is not empty.
 */
function InboxRow({ item, isFirst, onPress }: { item: NotificationItem; isFirst: boolean; onPress(): void }) {
  const styled = useStyled();
  // `ts` is turned into words while rendering, so the age on screen is that of the last render and
  // does not tick on by itself.
  const { kind, title, body, ts, read, link } = item;
  return (
    <Pressable role="button" onPress={onPress} style={styled([styles.item, !isFirst && styles.ruled])}>
      <Icon as={read ? openLetterIcon : letterIcon} size={18} color={read ? mutedColor : textColor} />
      <View style={styles.copy}>
        <View style={styled(styles.line)}>
          <Text numberOfLines={1} style={styled([styles.title, !read && styles.unread])}>
            {title}
          </Text>
          <Text style={styled(styles.small)}>{timeSince(ts)}</Text>
        </View>
        {!!body && (
          <Text numberOfLines={3} style={styled(styles.body)}>
            {body}
          </Text>
        )}
        <View style={styled(styles.line)}>
          <Text style={styled(styles.chip)}>{KINDS[kind] ?? kind}</Text>
          {!!link && <Text style={styled(styles.small)}>Open →</Text>}
        </View>
      </View>
      {!read && <View style={styled(styles.dot)} />}
    </Pressable>
  );
}

/**
 * Colors for `Icon`, given as functions of the tokens so that they come from the current theme
 * instead of being fixed when the module loads.
 */
const mutedColor = ({ colors }: TokenStore) => colors['text-muted'];
const textColor = ({ colors }: TokenStore) => colors.text;

const styles = StyleSheet.create({
  // At most 80% of the settled height: 720 when that is 900. The list may shrink but not grow, so
  // a short inbox keeps the sheet small and a long one scrolls.
  sheet: ({ settled }) => ({ width: 460, maxHeight: settled.height * 0.8 }),
  header: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    paddingVertical: theme.spacing.lg,
    paddingHorizontal: theme.spacing['4'],
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  titles: { flex: 1, gap: 2 },
  count: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  empty: { flex: 0, minHeight: 260 },
  list: { flexShrink: 1, flexGrow: 0 },
  item: ({ theme }) => ({
    flexDirection: 'row',
    gap: theme.spacing.lg,
    paddingVertical: theme.spacing.lg,
    paddingHorizontal: theme.spacing['4'],
  }),
  // A line above a row, left out for the first one, since the header already draws a line below
  // itself.
  ruled: ({ colors }) => ({ borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.border }),
  copy: { flex: 1, gap: 4 },
  // Used twice in a row: for the title with its time, and for the chip with the link hint.
  line: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  // Takes the free width, which pushes the time to the right edge and cuts a long title short
  // instead of the time.
  title: ({ theme }) => ({ flex: 1, fontSize: theme.fontSize.body, fontWeight: theme.fontWeight.medium }),
  // Must come after `title` in the style array, because the later font weight wins.
  unread: ({ theme }) => ({ fontWeight: theme.fontWeight.bold }),
  body: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    lineHeight: 17,
    color: colors['text-secondary'],
  }),
  small: ({ theme, colors }) => ({ fontSize: theme.fontSize.label, color: colors['text-muted'] }),
  chip: ({ theme, colors }) => ({
    paddingHorizontal: theme.spacing.sm,
    paddingVertical: 1,
    fontSize: theme.fontSize.meta,
    textTransform: 'uppercase',
    letterSpacing: 0.5,
    color: colors['text-muted'],
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.sm,
  }),
  // A radius of half the size makes the square a circle; the top margin lowers it towards the
  // middle of the title line.
  dot: ({ colors }) => ({ width: 8, height: 8, marginTop: 5, borderRadius: 4, backgroundColor: colors.text }),
});
