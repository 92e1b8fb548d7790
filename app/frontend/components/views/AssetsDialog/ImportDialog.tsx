/*
 * Lets the user bring pictures and documents into the media store and choose one to place. The
 * caller decides whether the dialog is open, through a value slot, and the chosen item leaves
 * through onPickImage; the panels read their lists from the store on their own. Imports run
 * through useAssetImports, whose answer tells the dialog whether to switch to the tab that holds
 * the new items. The add menu and the buttons of the empty panels lead to the same two functions.
 */
import { __iconData as documentIcon } from 'lucide-react-native/icons/file-text';
import { __iconData as imageIcon } from 'lucide-react-native/icons/image';
import { __iconData as selectIcon } from 'lucide-react-native/icons/list-checks';
import { __iconData as filterIcon } from 'lucide-react-native/icons/list-filter';
import { __iconData as addIcon } from 'lucide-react-native/icons/plus';
import { __iconData as searchIcon } from 'lucide-react-native/icons/search';
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Dialog, DialogContent, DialogOverlay, DialogPortal } from '#/components/ui/Dialog';
import { Icon, type IconData } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { useVynBoolState, useVynJsonState, useVynValueState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { DocsPanel } from './DocsPanel';
import { MediaPanel } from './MediaPanel';
import { useAssetImports } from './useAssetImports';

type Tab = 'media' | 'docs';

interface ImportDialogProps {
  /** The value slot that says whether the dialog is open. */
  openBind: string;
  /**
   * Must bring the slot below 1, as the dialog has no open state of its own to change.
   */
  onClose(): void;
  /** Gets the picture or document page to place. */
  onPickImage(item: { uri: string }): void;
}

/** "Assets": the pictures and documents that were brought in for the open drawing. */
export function ImportDialog({ openBind, onClose, onPickImage }: ImportDialogProps) {
  const styled = useStyled();
  const open = useVynValueState(openBind) >= 1;
  const [tab, setTab] = useVynJsonState<Tab>('views:ImportDialog:tab', 'media');
  const [addMenuOpen, setAddMenuOpen] = useVynBoolState('views:ImportDialog:addMenuOpen', false);
  const { importImages, importDocuments } = useAssetImports();

  // Serves the menu row and the empty panel's button alike; closing a menu that isn't open changes
  // nothing.
  const addImages = async () => {
    // Done before the wait, so that the menu isn't still there when the picker returns.
    setAddMenuOpen(false);
    // False means that the pick was cancelled, and the tab stays. True comes as soon as the
    // pictures are in the store, while their copies may still be in the making, so the switch
    // doesn't wait for those.
    if (await importImages()) setTab('media');
  };
  const addDocuments = async () => {
    setAddMenuOpen(false);
    if (await importDocuments()) setTab('docs');
  };
  // The item is handed over first and the dialog closes after it, so the caller already has the
  // item when onClose runs. Pictures and document pages both come through here, as a uri is all
  // that is asked of them.
  const pick = (item: { uri: string }) => {
    onPickImage(item);
    onClose();
  };

  // Requests to open are dropped, since the slot alone opens the dialog. The menu is the last
  // child of the body, so it is drawn over the panels.
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styles.sheet}>
          <Tabs<Tab> value={tab} onValueChange={(next) => setTab(next)} size="sm" style={styles.tabs}>
            <View style={styled(styles.header)}>
              <View style={styled(styles.titles)}>
                <Text style={styled(styles.title)}>Assets</Text>
                <Text style={styled(styles.subtitle)}>
                  {tab === 'media' ? 'Media from all imports' : 'Docs from all imports'}
                </Text>
              </View>
              <TabsList>
                <TabsTrigger value="media">Media</TabsTrigger>
                <TabsTrigger value="docs">Docs</TabsTrigger>
              </TabsList>
              <View style={styled(styles.actions)}>
                <IconButton icon={searchIcon} accessibilityLabel="Search" disabled />
                <IconButton icon={filterIcon} accessibilityLabel="Filter" disabled />
                <IconButton icon={selectIcon} accessibilityLabel="Select" disabled />
                <IconButton
                  icon={addIcon}
                  accessibilityLabel="Add"
                  active={addMenuOpen}
                  onPress={() => setAddMenuOpen((isOpen) => !isOpen)}
                />
                <IconButton icon={closeIcon} accessibilityLabel="Close" onPress={onClose} />
              </View>
            </View>
            <View style={styled(styles.body)}>
              <TabsContent value="media" forceMount style={styles.panel}>
                <MediaPanel onImport={addImages} onPick={pick} />
              </TabsContent>
              <TabsContent value="docs" forceMount style={styles.panel}>
                <DocsPanel onImport={addDocuments} onPick={pick} />
              </TabsContent>
              {addMenuOpen && (
                <View style={styled(styles.menu)}>
                  <AddRow icon={imageIcon} label="Import image" onPress={addImages} />
                  <AddRow icon={documentIcon} label="Import document" onPress={addDocuments} />
                </View>
              )}
            </View>
          </Tabs>
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

function AddRow({ icon, label, onPress }: { icon: IconData; label: string; onPress(): void }) {
  const styled = useStyled();
  return (
    <Button variant="ghost" size="sm" onPress={onPress} style={styled(styles.menuRow)}>
      <Icon as={icon} size={16} />
      <Text>{label}</Text>
    </Button>
  );
}

/**
 * Entries that need the theme are functions and go through styled; plain ones such as sheet are
 * handed to the components as they are.
 */
const styles = StyleSheet.create({
  sheet: { width: 860, height: 580 },
  tabs: { flex: 1, gap: 0 },
  header: ({ theme, colors }) => ({
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: theme.spacing.md,
    padding: theme.spacing.lg,
    borderBottomWidth: 1,
    borderBottomColor: colors.divider,
  }),
  titles: { flexGrow: 1 },
  title: ({ theme }) => ({ fontSize: theme.fontSize.lg, fontWeight: theme.fontWeight.semibold }),
  subtitle: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  actions: { flexDirection: 'row', alignItems: 'center', marginLeft: 'auto' },
  body: { flex: 1 },
  panel: { flex: 1 },
  // Placed against the body, so its top is measured from below the header, near the plus button
  // that opens it. Being absolute, it pushes no panel aside.
  menu: ({ theme, colors }) => ({
    position: 'absolute',
    top: theme.spacing.sm,
    right: theme.spacing.lg,
    padding: theme.spacing.xs,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: theme.borderRadius.md,
    backgroundColor: colors.surface,
    boxShadow: theme.shadows.md,
  }),
  menuRow: ({ theme }) => ({ justifyContent: 'flex-start', paddingHorizontal: theme.spacing.md }),
});
