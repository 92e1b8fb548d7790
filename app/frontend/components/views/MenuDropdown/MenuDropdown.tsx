import { __iconData as layersIcon } from 'lucide-react-native/icons/layers';
import { __iconData as settingsIcon } from 'lucide-react-native/icons/settings-2';
import { type ReactNode, useMemo } from 'react';
import { View, type ViewStyle } from 'react-native';
import { Block, BlockSep } from '#/components/ui/Block';
import { CHROME_GAP, CHROME_INSET, chromeBottomInset, SEG_H } from '#/components/ui/chromeMetrics';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { NewItemDialog } from '#/components/views/NewItemDialog';
import {
  chromeCorners,
  useChromeRect,
  useChromeRectReporter,
  usePhoneStackRow,
  usePhoneStackRows,
  usePuckCorner,
} from '#/lib/chromeGeometry';
import { useEngine, useVynBoolState, VynAnimatedView, type VynAnimConfig } from '#/native-package';
import { useCollab } from '#/state/CollabProvider';
import { useCollabStore } from '#/state/collabStore';
import { useActiveDrawingId, useDrawings } from '#/state/drawingStore';
import { CHROME_RETRACT } from '#/state/uiSlots';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { AccountButton } from './AccountButton';
import { besidePuck, placePeople } from './barPlaces';
import { DirectActions } from './DirectActions';
import { DocState } from './DocState';
import { renameOpenDrawing, resetCanvas } from './drawingCommands';
import { MainMenu } from './MainMenu';
import { type AppActions, MoreMenu } from './MoreMenu';
import { PeoplePill } from './PeoplePill';
import { ResetDialog } from './ResetDialog';

interface MenuDropdownProps extends Pick<AppActions, 'onOpenSettings' | 'onToggleLayers'> {
  onShareVyn(): void;
  /** The user follows another's view: nothing here changes the drawing. */
  followLock?: boolean;
  onAction?(action: 'rename' | 'help' | 'language', value?: string): void;
}

/** The top bar: the drawing's title and menu in one corner, what one does with it in another. */
export function MenuDropdown({
  onOpenSettings,
  onToggleLayers,
  onShareVyn,
  followLock = false,
  onAction,
}: MenuDropdownProps) {
  const { getEngine } = useEngine();
  const { hub } = useCollab();
  const { width } = usePlivex().settled;
  const titleAtBottom = chromeCorners(usePuckCorner()).title === 'bl';
  const isInRoom = useCollabStore((room) => room.roomId !== null);
  const people = isInRoom ? placePeople(width, titleAtBottom) : null;

  const activeId = useActiveDrawingId();
  const drawing = useDrawings().find(({ id }) => id === activeId);
  const name = drawing?.name ?? 'Untitled';
  const [isRenaming, setRenaming] = useVynBoolState('chrome:MenuDropdown:rename', false);
  const [isResetting, setResetting] = useVynBoolState('chrome:MenuDropdown:resetConfirm', false);
  const rename = async (typed: string) => {
    setRenaming(false);
    onAction?.('rename', await renameOpenDrawing(typed, hub));
  };

  return (
    <>
      <TitleGroup atBottom={titleAtBottom} name={name} updatedAt={drawing?.updatedAt} withPeople={people === 'title'}>
        <MainMenu
          opensUp={titleAtBottom}
          followLock={followLock}
          onRename={() => setRenaming(true)}
          onHelp={() => onAction?.('help')}
          onReset={() => setResetting(true)}
          onLanguage={(code) => onAction?.('language', code)}
        />
      </TitleGroup>
      <ActionsGroup
        withPeople={people === 'actions'}
        followLock={followLock}
        onShareVyn={onShareVyn}
        onOpenSettings={onOpenSettings}
        onToggleLayers={onToggleLayers}
      />
      {people === 'bottom' && <PeopleAtBottom />}
      <NewItemDialog
        mode={isRenaming ? { type: 'rename-drawing', id: activeId, name } : null}
        onSubmit={(typed) => void rename(typed)}
        onClose={() => setRenaming(false)}
      />
      <ResetDialog
        open={isResetting}
        onClose={() => setResetting(false)}
        onReset={() => void resetCanvas(getEngine(), hub)}
      />
    </>
  );
}

interface TitleGroupProps {
  atBottom: boolean;
  name: string;
  updatedAt: number | undefined;
  withPeople: boolean;
  /** The menu button. */
  children: ReactNode;
}

function TitleGroup({ atBottom, name, updatedAt, withPeople, children }: TitleGroupProps) {
  const styled = useStyled();
  const isCompact = usePlivex().breakpoint.down('xl');
  const reporter = useChromeRectReporter('title');
  const phoneRow = usePhoneStackRow(usePhoneStackRows().title);
  const edge = useEdges()[atBottom ? 'bottom' : 'top'];
  const fill = isCompact && withPeople;
  return (
    <RetractingGroup atBottom={atBottom}>
      <View
        pointerEvents="box-none"
        style={[styles.row, isCompact ? phoneRow.style : { position: 'absolute', left: CHROME_INSET, ...edge }]}
      >
        <View {...reporter} pointerEvents="box-none" style={[styles.row, styles.shrinks, fill && styles.grows]}>
          <Block seg style={styles.shrinks}>
            {children}
            <BlockSep />
            <View style={styles.title}>
              <Text numberOfLines={1} style={styled([styles.name, { maxWidth: isCompact ? 88 : 160 }])}>
                {name}
              </Text>
              <DocState updatedAt={updatedAt} />
            </View>
          </Block>
          {withPeople && <PeoplePill fill={fill} />}
        </View>
      </View>
    </RetractingGroup>
  );
}

interface ActionsGroupProps extends AppActions {
  withPeople: boolean;
  onShareVyn(): void;
}

function ActionsGroup({ withPeople, onShareVyn, ...app }: ActionsGroupProps) {
  const { breakpoint, settled } = usePlivex();
  const isCompact = breakpoint.down('xl');
  const corner = usePuckCorner();
  const atBottom = !isCompact && chromeCorners(corner).actions === 'br';
  const reporter = useChromeRectReporter('actions');
  const stackEnd = useChromeRectReporter('actionsStack');
  const titleWidth = useChromeRect('title')?.w ?? 0;
  const ownWidth = useChromeRect('actions')?.w ?? 0;
  const aside = isCompact && corner === 'tr' ? besidePuck(settled, titleWidth, ownWidth) : 0;
  const edge = useEdges()[atBottom ? 'bottom' : 'top'];
  const { followLock, onOpenAccount, onOpenSettings, onToggleLayers } = app;
  return (
    <RetractingGroup atBottom={atBottom}>
      <View
        pointerEvents="box-none"
        style={[styles.actions, atBottom && styles.upwards, { right: CHROME_INSET + aside, ...edge }]}
      >
        <View {...reporter} pointerEvents="box-none" style={styles.row}>
          {withPeople && <PeoplePill />}
          <DirectActions followLock={followLock} onShareVyn={onShareVyn} />
          {isCompact && <MoreMenu {...app} />}
          {!isCompact && (onOpenSettings || onToggleLayers) && (
            <Block seg>
              {onOpenSettings && (
                <IconButton icon={settingsIcon} accessibilityLabel="Settings" onPress={onOpenSettings} />
              )}
              {onToggleLayers && (
                <IconButton
                  icon={layersIcon}
                  accessibilityLabel="Layers"
                  disabled={followLock}
                  onPress={onToggleLayers}
                />
              )}
            </Block>
          )}
          {!isCompact && onOpenAccount && <AccountButton onPress={onOpenAccount} />}
        </View>
        <View {...stackEnd} />
      </View>
    </RetractingGroup>
  );
}

/** On phones, beside the tools. */
function PeopleAtBottom() {
  const reporter = useChromeRectReporter('people');
  const side = chromeCorners(usePuckCorner()).tools === 'bl' ? 'left' : 'right';
  const inset = CHROME_INSET + (useChromeRect('tools')?.w ?? 0) + CHROME_GAP;
  return (
    <RetractingGroup atBottom>
      <View {...reporter} style={{ position: 'absolute', [side]: inset, ...useEdges().bottom }}>
        <PeoplePill />
      </View>
    </RetractingGroup>
  );
}

function useEdges(): Record<'top' | 'bottom', ViewStyle> {
  const { insets } = usePlivex();
  return { top: { top: insets.top + CHROME_INSET }, bottom: { bottom: chromeBottomInset(insets) + CHROME_INSET } };
}

/** Slides out of the window while a side panel covers the chrome. */
function RetractingGroup({ atBottom, children }: { atBottom: boolean; children: ReactNode }) {
  const { insets } = usePlivex();
  const inset = atBottom ? chromeBottomInset(insets) : insets.top;
  const way = (SEG_H + CHROME_INSET + CHROME_GAP + 12 + inset) * (atBottom ? 1 : -1);
  const slide = useMemo<VynAnimConfig>(
    () => ({ durationMs: 240, easing: 'easeOut', props: [{ p: 'translateY', from: 0, to: way }] }),
    [way],
  );
  return (
    <VynAnimatedView
      animConfig={slide}
      progressBind={CHROME_RETRACT}
      bindInMin={0.5}
      bindInMax={1.5}
      bindSnap
      animateMount={false}
      pointerEvents="box-none"
      style={styles.layer}
    >
      {children}
    </VynAnimatedView>
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, zIndex: 10 },
  row: { flexDirection: 'row', gap: CHROME_GAP },
  shrinks: { flexShrink: 1 },
  grows: { flexGrow: 1 },
  title: { flexShrink: 1, justifyContent: 'center', paddingHorizontal: 4 },
  name: ({ theme }) => ({ fontSize: theme.fontSize.sm, lineHeight: 15, fontWeight: theme.fontWeight.semibold }),
  actions: { position: 'absolute', alignItems: 'flex-end', gap: CHROME_GAP },
  upwards: { flexDirection: 'column-reverse' },
});
