/*
 * Lists the apparatus catalogue by module or by search, and places a tapped piece on the canvas. A
 * tap goes from a tile through place to the engine; success switches the side bar to the
 * properties panel, and failure shows a toast. One placement runs at a time, and the item on its
 * way is passed down so that the tiles can show it. The stroke thickness for diagrams is set at
 * the foot of the same list.
 */
import { memo, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { guardDoubleTap } from '#/components/ui/DoubleTapGuard';
import { Once } from '#/components/ui/Once';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import { PanelSearch } from '#/components/views/SideBar/PanelSearch';
import { LABS_PAD, OptionTabs, PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { LABS_CATALOG, type LabCatalogItem, searchLabs } from '#/lib/labs/catalog';
import { screenToWorld } from '#/lib/labs/geometry';
import { unitScale } from '#/lib/labs/itemInfo';
import { placeApparatus } from '#/lib/labs/placement';
import { type LabStrokeTheme, labsSettings } from '#/lib/labs/runtime';
import { setLabStrokeTheme } from '#/lib/labs/settings';
import { useEngine, useVynStringState, useVynValueState, type VynEngine } from '#/native-package';
import { LAB_PROPS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { getSettledWindow, StyleSheet, useStyled } from '#/styling';
import { phoneRoom } from './phoneRoom';
import { TileGrid } from './TileGrid';

/**
 * Shared with the properties panel, which opens and closes in the same way.
 */
export interface LabsPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/**
 * Built once, as the catalogue is a module constant; each id serves as tab value and as test id.
 */
const MODULES = LABS_CATALOG.modules.map(({ id, label }) => ({ value: id, label, testID: `labs-module-${id}` }));

/** The laboratory's store room: whatever is tapped stands on the canvas, ready to be changed. */
export const LabsPanel = memo(({ openBind, onClose }: LabsPanelProps) => {
  const styled = useStyled();
  const isOpen = useVynValueState(openBind) >= 1;
  const { ref } = useEngine();
  const [query, setQuery] = useVynStringState('chrome:LabsPanel:query', '');
  const [moduleId, setModuleId] = useVynStringState('chrome:LabsPanel:module', 'chemistry');
  // Spaces alone do not count as a search, so the module tabs stay.
  const isSearching = query.trim() !== '';
  const [placing, setPlacing] = useState<LabCatalogItem | null>(null);
  // A ref beside the state, because state changes with the next render: a second tap before that
  // would still see null and place another piece.
  const isPlacing = useRef(false);

  // The first piece waits for the renderer: taps meanwhile mean the same one.
  const place = async (item: LabCatalogItem) => {
    const engine = ref.current;
    if (!engine || isPlacing.current) return;
    isPlacing.current = true;
    setPlacing(item);
    // A rejected placement is logged and becomes 0, so the lines below still release the lock and
    // then tell the user.
    const id = await placeApparatus(engine, item.type, placeInSight(engine)).catch((error) => {
      console.warn('[labs] placing failed', error);
      return 0;
    });
    isPlacing.current = false;
    setPlacing(null);
    guardDoubleTap();
    // Opening the properties slot replaces this panel, so the new piece can be edited at once.
    if (id) setPanelSlots(LAB_PROPS_OPEN);
    else toast(`Couldn't place ${item.label}`);
  };
  // Handed alike to the search results and to the module's grids, so both obey the same lock.
  const pick = { onPick: place, busy: placing };

  return (
    <SideBar
      hug
      visible={isOpen}
      onClose={onClose}
      header={<PanelTitles title="Science labs" subtitle={`${LABS_CATALOG.items.length} pieces of apparatus`} />}
    >
      <Once when={isOpen}>
        <View style={styled(styles.top)}>
          <PanelSearch value={query} onChangeText={setQuery} placeholder="Search apparatus" testID="labsSearch" />
          {!isSearching && <OptionTabs value={moduleId} options={MODULES} onChange={setModuleId} />}
        </View>
        {/* Another place in the catalogue begins at its top. */}
        <ScrollView
          key={isSearching ? 'search' : moduleId}
          keyboardShouldPersistTaps="handled"
          style={styles.scroll}
          contentContainerStyle={styled(styles.content)}
        >
          {isSearching ? <Results items={searchLabs(query)} {...pick} /> : <Module id={moduleId} {...pick} />}
          <DiagramSettings />
        </ScrollView>
      </Once>
    </SideBar>
  );
});

export default LabsPanel;

/** Above the panel that will open, where that takes the middle of the view. */
function placeInSight(engine: VynEngine) {
  // Window and room are measured in layout units, while screenToWorld is given device pixels. In a
  // window 400 wide with a scale of 3, x is 200 * 3 = 600.
  const window = getSettledWindow();
  const room = phoneRoom(window);
  const pixels = unitScale(engine);
  // Without a room no point is passed, and the choice of place is left to placeApparatus.
  return room ? screenToWorld(engine, (window.width / 2) * pixels, room.middle * pixels) : undefined;
}

interface Pick {
  onPick(item: LabCatalogItem): void;
  /** On its way to the canvas. */
  busy: LabCatalogItem | null;
}

/**
 * Takes the pick props as a rest object, so they reach the grid unchanged. An empty result still
 * renders its title, which then says that nothing matches.
 */
function Results({ items, ...pick }: Pick & { items: readonly LabCatalogItem[] }) {
  return <TileGrid title={items.length ? `Results · ${items.length}` : 'No matches'} items={items} {...pick} />;
}

function Module({ id, ...pick }: Pick & { id: string }) {
  // The module id comes from stored state and may match nothing; the first module is shown then.
  const { categories } = LABS_CATALOG.modules.find((module) => module.id === id) ?? LABS_CATALOG.modules[0];
  // One grid for each category, in the catalogue's order. Filtering the flat item list by category
  // id keeps the order of the items too.
  return categories.map((category) => (
    <TileGrid
      key={category.id}
      title={category.label}
      items={LABS_CATALOG.items.filter((item) => item.category === category.id)}
      {...pick}
    />
  ));
}

/**
 * The values are the stroke themes that the runtime knows; the labels are what the user reads.
 */
const THEMES: { value: LabStrokeTheme; label: string; testID: string }[] = [
  { value: 's', label: 'Thin', testID: 'labs-stroke-s' },
  { value: 'm', label: 'Medium', testID: 'labs-stroke-m' },
  { value: 'l', label: 'Strong', testID: 'labs-stroke-l' },
];

/**
 * Shown beneath searches and modules alike, since it concerns the whole canvas and not a piece.
 * Before an engine is there, a tap on a thickness does nothing.
 */
function DiagramSettings() {
  const styled = useStyled();
  const { ref } = useEngine();
  return (
    <View style={styled(styles.diagram)}>
      <Text style={styled(settingsStyles.sectionTitle)}>Diagram</Text>
      <Text style={styled(styles.label)}>Stroke thickness</Text>
      <OptionTabs
        value={labsSettings.use('strokeTheme')}
        options={THEMES}
        onChange={(theme) => ref.current && setLabStrokeTheme(ref.current, theme)}
      />
    </View>
  );
}

/**
 * As in the properties panel, the list takes the height of its content and shrinks when space runs
 * out.
 */
const styles = StyleSheet.create({
  top: ({ theme }) => ({ gap: theme.spacing.md, padding: LABS_PAD, paddingBottom: theme.spacing.sm }),
  scroll: { flexGrow: 0, flexShrink: 1 },
  // The space at the top is smaller than at the sides because the search block above brings its
  // own bottom padding.
  content: ({ theme }) => ({ gap: theme.spacing.lg, padding: LABS_PAD, paddingTop: theme.spacing.sm }),
  diagram: ({ theme }) => ({ gap: theme.spacing.md }),
  label: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.text }),
});
