import { __iconData as groupIcon } from 'lucide-react-native/icons/group';
import { __iconData as newLayerIcon } from 'lucide-react-native/icons/layers-plus';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as trashIcon } from 'lucide-react-native/icons/trash';
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Fab, FabAction, FabTrigger } from '#/components/ui/Fab';
import { Icon } from '#/components/ui/Icon';
import { Once } from '#/components/ui/Once';
import { Select, SelectContent, SelectItem, SelectTrigger } from '#/components/ui/Select';
import { Slider } from '#/components/ui/Slider';
import { Space } from '#/components/ui/Space';
import { Text } from '#/components/ui/Text';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { BLEND_MODE_LABELS, BLEND_MODE_LIST, LayerBlendMode } from '#/lib/layers/layerModel';
import { useVynValueState } from '#/native-package';
import { PanelCtx } from '#/state/LayerPanelContext';
import { layerPanelReady, setPanelVisible } from '#/state/layerPanelStore';
import { StyleSheet, useStyled } from '#/styling';
import { PANEL_W } from './constants';
import { LayerTree, type LayerTreeRef, type TreeRow } from './LayerTree';
import { PanelNodeRow } from './PanelNodeRow';
import { setOnThumbQueueDrained } from './thumbQueue';
import { useLayerPanel } from './useLayerPanel';
import { useNativeLayerThumbnails } from './useNativeLayerThumbnails';
import { useShownDrawing } from './useShownDrawing';

interface LayerPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/** The drawing's layers and all that lies on them. */
export function LayerPanel({ openBind, onClose }: LayerPanelProps) {
  const isOpen = useVynValueState(openBind) >= 1;
  usePanelVisibility(isOpen);
  // What is checked, cut or pictured belongs to the drawing that it was seen in.
  return <DrawingLayers key={useShownDrawing()} isOpen={isOpen} onClose={onClose} />;
}

/** How long the panel may count as loading. */
const READY_MS = 600;

function usePanelVisibility(isOpen: boolean) {
  useEffect(() => {
    setPanelVisible(isOpen);
    if (!isOpen) return;
    let isReady = false;
    const ready = () => {
      if (!isReady) layerPanelReady();
      isReady = true;
    };
    setOnThumbQueueDrained(ready);
    const timer = setTimeout(ready, READY_MS);
    return () => {
      clearTimeout(timer);
      setOnThumbQueueDrained(null);
      setPanelVisible(false);
    };
  }, [isOpen]);
}

function DrawingLayers({ isOpen, onClose }: { isOpen: boolean; onClose(): void }) {
  const styled = useStyled();
  const list = useRef<LayerTreeRef>(null);
  const { layers, tree, checkedIds, setCheckedIds, expandedIds, setExpandedIds, operations, panel } = useLayerPanel(
    isOpen,
    list,
  );
  useNativeLayerThumbnails(layers, true);
  const active = layers.find(({ id }) => id === panel.activeLayerId);
  const isChecked = isOpen && checkedIds.length > 0;
  return (
    <SideBar
      visible={isOpen}
      onClose={onClose}
      width={PANEL_W}
      header={
        <>
          <Button variant="ghost" size="sm" onPress={operations.onNewLayer}>
            <Icon as={newLayerIcon} />
            <Text>New Layer</Text>
          </Button>
          <View style={styled(styles.divider)} />
          <Space />
          <BlendSelect key={String(isOpen)} value={active?.blend_mode} onChange={operations.onBlendMode} />
        </>
      }
    >
      <View style={styles.body}>
        <Once when={isOpen}>
          <PanelCtx value={panel}>
            <LayerTree
              data={tree}
              checkedIds={checkedIds}
              expandedIds={expandedIds}
              onCheckedChange={setCheckedIds}
              onExpandedChange={setExpandedIds}
              renderRow={renderPanelRow}
              contentContainerStyle={styles.list}
              listRef={list}
            />
          </PanelCtx>
          <Fab variant="circular" position="bottom-right" actionDistance={120} visible={isChecked}>
            <FabTrigger accessibilityLabel="Checked items">
              <Icon as={plusIcon} />
            </FabTrigger>
            <FabAction
              accessibilityLabel="Group"
              disabled={isChecked && operations.checkedItems().length < 2}
              onPress={operations.onGroupChecked}
            >
              <Icon as={groupIcon} />
            </FabAction>
            <FabAction accessibilityLabel="Delete" variant="destructive" onPress={operations.onDeleteChecked}>
              <Icon as={trashIcon} />
            </FabAction>
            <FabAction accessibilityLabel="Clear checks" onPress={() => setCheckedIds([])}>
              <Icon as={closeIcon} />
            </FabAction>
          </Fab>
          {isChecked && <OpacityArc value={operations.shownOpacity()} onCommit={operations.onOpacity} />}
        </Once>
      </View>
    </SideBar>
  );
}

const renderPanelRow = (row: TreeRow) => <PanelNodeRow {...row} />;

interface BlendSelectProps {
  value?: number;
  onChange(mode: LayerBlendMode): void;
}

function BlendSelect({ value = LayerBlendMode.Normal, onChange }: BlendSelectProps) {
  return (
    <Select value={value} onValueChange={onChange} size="sm">
      <SelectTrigger accessibilityLabel="Blend mode" />
      <SelectContent side="bottom" align="end">
        {BLEND_MODE_LIST.map((mode) => (
          <SelectItem key={mode} value={mode} label={BLEND_MODE_LABELS[mode]} />
        ))}
      </SelectContent>
    </Select>
  );
}

/** Curves round the button of the checked items. */
function OpacityArc({ value, onCommit }: { value: number; onCommit(opacity: number): void }) {
  return (
    <View pointerEvents="box-none" style={styles.arc}>
      <Slider
        variant="circular"
        accessibilityLabel="Opacity"
        radius={90}
        thumbRadius={5}
        trackWidth={3}
        startAngle={280}
        endAngle={350}
        min={0}
        max={1}
        value={[value]}
        showDragBubble
        onValueCommit={([opacity]) => onCommit(opacity)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  divider: ({ colors }) => ({ width: StyleSheet.hairlineWidth, height: 16, backgroundColor: colors.border }),
  body: { flex: 1 },
  list: { paddingBottom: 96 },
  arc: { position: 'absolute', right: -66, bottom: -58, zIndex: 99, elevation: 99 },
});
