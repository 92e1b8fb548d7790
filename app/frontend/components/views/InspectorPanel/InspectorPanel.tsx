/*
 * Puts the inspector into a side bar that opens and closes with a value slot. `useInspectedBrush`
 * supplies the brush with the user's edits merged in, and the functions to edit and reset it; the
 * header buttons and the body work on that one `config`. The figures of the stroke in hand take
 * another path: they are read from the engine during each render. Until there is a config, a short
 * text says whether a brush is loading or none is selected.
 */
import { __iconData as linkIcon } from 'lucide-react-native/icons/link';
import { __iconData as resetIcon } from 'lucide-react-native/icons/rotate-ccw';
import { View } from 'react-native';
import { Button, type ButtonProps } from '#/components/ui/Button';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Once } from '#/components/ui/Once';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import { PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { clipboardSetString } from '#/lib/systemActions';
import { useEngine, useVynValueState, type VynEngine } from '#/native-package';
import { FIRST_INK } from '#/state/canvas/canvasBackground';
import { puckStore } from '#/state/puckStore';
import { StyleSheet, useStyled } from '#/styling';
import { type BrushConfig, channelsToHex } from './brushConfig';
import { type CurrentStroke, InspectorBody } from './InspectorBody';
import { useInspectedBrush } from './useInspectedBrush';

interface InspectorPanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  /**
   * Closing is left to the owner of the slot; the panel does not write to it.
   */
  onClose(): void;
  /**
   * May be known before its config is, in which case the header shows the id in place of the name.
   */
  activeBrushId: string | null;
}

/** Shows how a brush is made. What the user changes stays in the panel. */
export function InspectorPanel({ openBind, onClose, activeBrushId }: InspectorPanelProps) {
  const isOpen = useVynValueState(openBind) >= 1;
  // Asked for the engine while rendering, so the stroke's figures are as fresh as the last render.
  const { getEngine } = useEngine();
  // The puck notes each change of the brush in hand: the panel shows it at once.
  puckStore.use('slots');
  // `config` is `null` without a brush or an engine. The hook is told about opening because
  // brushes may have arrived since the list was last read. Reset stays enabled without edits while
  // a brush is active, since it also takes back a changed width.
  const { config, hasEdits, basePath, updateEdit, reset } = useInspectedBrush(activeBrushId, isOpen);
  return (
    <SideBar
      visible={isOpen}
      onClose={onClose}
      header={
        <>
          <PanelTitles title="Brush Inspector" subtitle={config?.name ?? activeBrushId ?? '(no brush)'} />
          <HeaderButton
            icon={resetIcon}
            accessibilityLabel="Reset brush"
            disabled={!hasEdits && !activeBrushId}
            onPress={reset}
          />
          <HeaderButton
            icon={linkIcon}
            accessibilityLabel="Copy brush settings"
            disabled={!config}
            onPress={() => copySettings(config)}
          />
        </>
      }
    >
      <Once when={isOpen}>
        {config ? (
          <InspectorBody
            config={config}
            current={currentStroke(getEngine())}
            basePath={basePath}
            updateEdit={updateEdit}
          />
        ) : (
          <View style={styles.empty}>
            <Text variant="muted">{activeBrushId ? 'Loading brush…' : 'No brush selected.'}</Text>
          </View>
        )}
      </Once>
    </SideBar>
  );
}

/**
 * Leaves out variant, size and style, which are the same for the header's buttons.
 */
type HeaderButtonProps = Pick<ButtonProps, 'accessibilityLabel' | 'disabled' | 'onPress'> & { icon: IconData };

/**
 * The caller's props are spread first, so the fixed look wins over them.
 */
function HeaderButton({ icon, ...button }: HeaderButtonProps) {
  return (
    <Button {...button} variant="ghost" size="fit" style={useStyled()(settingsStyles.closeBtn)}>
      <Icon as={icon} size={16} />
    </Button>
  );
}

/** With the changes that the panel alone knows. */
async function copySettings(config: BrushConfig | null) {
  // Two spaces of indentation keep the copied text readable. The button is disabled without a
  // config, so `null` is not copied from there.
  const isCopied = await clipboardSetString(JSON.stringify(config, null, 2));
  if (isCopied) toast.success('Brush settings copied');
  else toast.error("Couldn't copy the brush settings");
}

/**
 * A plain snapshot, not a subscription: a later change in the engine shows after the next render.
 */
function currentStroke(engine: VynEngine | null): CurrentStroke {
  // Placeholder figures, so that the body can be drawn before there is an engine.
  if (!engine) return { width: 0, opacity: 0, smoothness: 0, color: FIRST_INK };
  return {
    width: engine.getWidth(),
    opacity: engine.getOpacity(),
    smoothness: engine.getSmoothness(),
    color: channelsToHex(engine.getColorR(), engine.getColorG(), engine.getColorB()),
  };
}

const styles = StyleSheet.create({
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
});
