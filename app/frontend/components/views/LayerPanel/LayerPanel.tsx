/*
 * Puts the layer panel together: a side bar with the new-layer button and the blend mode on top,
 * and below them the tree and the actions for checked items. The slot's value says whether it is
 * open. All state of a drawing lives under a component keyed by that drawing, so changing the
 * drawing starts it afresh. Subscriptions to the layers are kept in small components at the edges,
 * so that a stroke doesn't render the whole panel.
 */
import { __iconData as newLayerIcon } from 'lucide-react-native/icons/layers-plus';
import { memo, useEffect, useRef } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Once } from '#/components/ui/Once';
import { Select, SelectContent, SelectItem, SelectTrigger } from '#/components/ui/Select';
import { Space } from '#/components/ui/Space';
import { Text } from '#/components/ui/Text';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { BLEND_MODE_LABELS, BLEND_MODE_LIST, LayerBlendMode } from '#/lib/layers/layerModel';
import { useVynValueState } from '#/native-package';
import { useActiveLayerId, useLayers } from '#/state/LayerPanelContext';
import { layerPanelReady, setPanelVisible } from '#/state/layerPanelStore';
import { StyleSheet, useStyled } from '#/styling';
import { CheckedActions } from './CheckedActions';
import { PANEL_W } from './constants';
import type { LayerTreeRef } from './LayerTree';
import { PanelTree } from './PanelTree';
import { setOnThumbQueueDrained } from './thumbQueue';
import { useNativeLayerThumbnails } from './useNativeLayerThumbnails';
import { usePanelState } from './usePanelState';
import { useShownDrawing } from './useShownDrawing';

interface LayerPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/** The drawing's layers and all that lies on them. */
export function LayerPanel({ openBind, onClose }: LayerPanelProps) {
  // Anything between 0 and 1 still counts as closed.
  const isOpen = useVynValueState(openBind) >= 1;
  // Called outside the keyed component, so that changing the drawing doesn't report the panel as
  // closed and opened again.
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
    // Called by the drained thumbnail queue or by the timer, whichever is first. The flag lets
    // only the first through, so each opening reports readiness once.
    const ready = () => {
      if (!isReady) layerPanelReady();
      isReady = true;
    };
    setOnThumbQueueDrained(ready);
    const timer = setTimeout(ready, READY_MS);
    // Without this a timer or queue from an earlier opening could still report a closed panel as
    // ready.
    return () => {
      clearTimeout(timer);
      setOnThumbQueueDrained(null);
      setPanelVisible(false);
    };
  }, [isOpen]);
}

/** Renders for what the user does. What becomes of the layers, hundreds of times while people draw, concerns its parts. */
function DrawingLayers({ isOpen, onClose }: { isOpen: boolean; onClose(): void }) {
  const styled = useStyled();
  // Made here because two need it: the tree fills it, and the operations in the panel's state
  // reach the list through it.
  const list = useRef<LayerTreeRef>(null);
  const state = usePanelState(list);
  const { onNewLayer, onBlendMode } = state.operations;
  // The key on the blend mode mounts it anew at each opening and closing, so nothing of its own
  // state is carried over.
  return (
    <SideBar
      visible={isOpen}
      onClose={onClose}
      width={PANEL_W}
      header={
        <>
          <Button variant="ghost" size="sm" onPress={onNewLayer}>
            <Icon as={newLayerIcon} />
            <Text>New Layer</Text>
          </Button>
          <View style={styled(styles.divider)} />
          <Space />
          <ActiveBlendMode key={String(isOpen)} onChange={onBlendMode} />
        </>
      }
    >
      <LayerPictures />
      <View style={styles.body}>
        <Once when={isOpen}>
          <PanelTree state={state} isOpen={isOpen} listRef={list} />
          <CheckedActions state={state} isOpen={isOpen} />
        </Once>
      </View>
    </SideBar>
  );
}

/**
 * Draws nothing. It is a component only so that the subscription to the layers renders this and
 * not its parent.
 */
function LayerPictures() {
  useNativeLayerThumbnails(useLayers(), true);
  return null;
}

interface BlendSelectProps {
  value: LayerBlendMode;
  onChange(mode: LayerBlendMode): void;
}

function ActiveBlendMode({ onChange }: Pick<BlendSelectProps, 'onChange'>) {
  const activeId = useActiveLayerId();
  // The active id may match no layer, for instance while the list is empty; the select then shows
  // Normal.
  const active = useLayers().find(({ id }) => id === activeId);
  return <BlendSelect value={active?.blend_mode ?? LayerBlendMode.Normal} onChange={onChange} />;
}

/**
 * Its parent renders whenever the layers change. The memo keeps the list of modes from being built
 * again unless the value or the handler differs.
 */
const BlendSelect = memo(({ value, onChange }: BlendSelectProps) => (
  <Select value={value} onValueChange={onChange} size="sm">
    <SelectTrigger accessibilityLabel="Blend mode" />
    <SelectContent side="bottom" align="end">
      {BLEND_MODE_LIST.map((mode) => (
        <SelectItem key={mode} value={mode} label={BLEND_MODE_LABELS[mode]} />
      ))}
    </SelectContent>
  </Select>
));

const styles = StyleSheet.create({
  divider: ({ colors }) => ({ width: StyleSheet.hairlineWidth, height: 16, backgroundColor: colors.border }),
  body: { flex: 1 },
});
