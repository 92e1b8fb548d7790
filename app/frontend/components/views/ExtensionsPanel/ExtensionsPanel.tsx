/*
 * Shows a side panel that holds either a searchable grid of extensions or the page of one of them.
 * The stored app id is the only switch between the two: a tile writes it, the back button clears
 * it, and the extension looked up from it decides header and body in the same render. The search
 * text is held by the panel and not by the list, so it is still there when the user comes back
 * from an app's page.
 */
import { __iconData as backIcon } from 'lucide-react-native/icons/chevron-left';
import { memo } from 'react';
import { Pressable, ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Once } from '#/components/ui/Once';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { PanelSearch } from '#/components/views/SideBar/PanelSearch';
import { LABS_PAD, PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import { useVynStringState, useVynValueState } from '#/native-package';
import { SIDEBAR_W } from '#/state/sidebarDock';
import { StyleSheet, useStyled } from '#/styling';
import { AppPage } from './AppPage';
import { type Extension, extensionById, searchExtensions } from './extensions';

/**
 * Used for the tile width and for the grid itself; the two must stay equal or three tiles no
 * longer fill a row.
 */
const GAP = 8;
/**
 * Three tiles to a row: the panel width less the padding on both sides and the two gaps between
 * tiles, divided by three. Rounding down matters, because tiles even slightly too wide would push
 * the third onto the next row. With 300 left after padding, (300 - 16) / 3 gives 94, and 3 * 94 +
 * 16 = 298 still fits.
 */
const TILE = Math.floor((SIDEBAR_W - 2 * LABS_PAD - 2 * GAP) / 3);

interface ExtensionsPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/** The apps inside Vyn, to be searched, read about and opened. */
export const ExtensionsPanel = memo(({ openBind, onClose }: ExtensionsPanelProps) => {
  // Anything below 1 counts as closed, so a slot value of 0.5 does not show the panel yet.
  const isOpen = useVynValueState(openBind) >= 1;
  const [query, setQuery] = useVynStringState('chrome:ExtensionsPanel:query', '');
  // Also serves as the key of the scroll view: a new id mounts a fresh one, so an app's page
  // starts at the top and not at the offset the list was scrolled to.
  const [openId, setOpenId] = useVynStringState('chrome:ExtensionsPanel:app', '');
  // The two refs and the layout handler belong together, on the scroll view and the view inside
  // it. That inner view sets collapsable to false so that Android keeps a native view behind the
  // ref.
  const { scroll, body, keepFieldInView } = useFieldInView();
  // An id that yields no extension leaves the list showing, with the general titles and no back
  // button.
  const extension = extensionById(openId);
  return (
    <SideBar
      hug
      visible={isOpen}
      onClose={onClose}
      header={
        extension ? (
          <>
            <Button
              variant="ghost"
              size="icon-sm"
              accessibilityLabel="Back to apps"
              testID="ext-back"
              onPress={() => setOpenId('')}
            >
              <Icon as={backIcon} size={18} />
            </Button>
            <PanelTitles title={extension.name} subtitle={extension.category} />
          </>
        ) : (
          <PanelTitles title="Extensions" subtitle="Apps that run inside Vyn" />
        )
      }
    >
      <Once when={isOpen}>
        <ScrollView
          key={openId}
          ref={scroll}
          onLayout={keepFieldInView}
          keyboardShouldPersistTaps="handled"
          style={styles.scroll}
        >
          <View ref={body} collapsable={false}>
            {extension ? <AppPage app={extension} /> : <AppList query={query} onQuery={setQuery} onOpen={setOpenId} />}
          </View>
        </ScrollView>
      </Once>
    </SideBar>
  );
});

interface AppListProps {
  query: string;
  onQuery(query: string): void;
  onOpen(id: string): void;
}

function AppList({ query, onQuery, onOpen }: AppListProps) {
  const styled = useStyled();
  const results = searchExtensions(query);
  // Trimmed for display only; the search gets the text as typed. A query of nothing but spaces
  // therefore keeps the heading 'Apps', while a real one with two hits reads 'Results · 2'.
  const wanted = query.trim();
  return (
    <View style={styled(styles.list)}>
      <PanelSearch value={query} onChangeText={onQuery} placeholder="Search apps" testID="extSearch" />
      <Text style={styled(settingsStyles.sectionTitle)}>{wanted ? `Results · ${results.length}` : 'Apps'}</Text>
      <View style={styles.grid}>
        {results.map((app) => (
          <AppTile key={app.id} app={app} onOpen={onOpen} />
        ))}
      </View>
      {results.length === 0 && <Text variant="muted">{`No app matches “${wanted}”.`}</Text>}
    </View>
  );
}

/**
 * Passes just the id upwards; the panel does the lookup. The style is a function because the hover
 * colour depends on the pressed state.
 */
function AppTile({ app, onOpen }: { app: Extension; onOpen(id: string): void }) {
  const styled = useStyled();
  return (
    <Pressable
      role="button"
      accessibilityLabel={`${app.name} — details`}
      testID={`ext-${app.id}`}
      onPress={() => onOpen(app.id)}
      style={({ pressed }) => styled([styles.tile, pressed && styles.pressed])}
    >
      <View style={styled(styles.iconBox)}>
        <Icon as={app.icon} size={26} />
      </View>
      <Text numberOfLines={2} style={styled(styles.tileName)}>
        {app.name}
      </Text>
    </Pressable>
  );
}

/**
 * The scroll entry doesn't grow but may shrink: the view is as tall as its content until the panel
 * runs out of room, and scrolls from there on.
 */
const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  list: ({ theme }) => ({ gap: theme.spacing.lg, padding: LABS_PAD }),
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: GAP },
  tile: ({ theme, colors }) => ({
    width: TILE,
    height: TILE,
    alignItems: 'center',
    justifyContent: 'center',
    gap: theme.spacing.sm,
    padding: theme.spacing.sm,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
  }),
  pressed: ({ colors }) => ({ backgroundColor: colors.hover }),
  iconBox: ({ theme, colors }) => ({
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.md,
    backgroundColor: colors.hover,
  }),
  tileName: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    textAlign: 'center',
    color: colors.text,
  }),
});
