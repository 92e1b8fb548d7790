/*
 * Offers the actions for the checked items while the panel is open: a round button that unfolds
 * into group, delete and clear, and an opacity slider bent round it. Both parts work through the
 * operations of the panel's state and keep nothing themselves. The ids that are checked decide
 * whether they are shown, so clearing the checks also takes the controls away.
 */
import { __iconData as groupIcon } from 'lucide-react-native/icons/group';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as trashIcon } from 'lucide-react-native/icons/trash';
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { View } from 'react-native';
import { Fab, FabAction, FabTrigger } from '#/components/ui/Fab';
import { Icon } from '#/components/ui/Icon';
import { Slider } from '#/components/ui/Slider';
import { useLayers } from '#/state/LayerPanelContext';
import { StyleSheet } from '#/styling';
import type { LayerOperations } from './layerOperations';
import type { PanelStateOfDrawing } from './usePanelState';

/** What one can do to all that is checked. */
export function CheckedActions({ state, isOpen }: { state: PanelStateOfDrawing; isOpen: boolean }) {
  const { operations, checkedIds, setCheckedIds } = state;
  // The button stays mounted and is told whether it is visible, whereas the arc exists only while
  // this holds. Grouping needs two items at least, and these are counted only while the button is
  // shown, because the && stops before checkedItems() otherwise.
  const isShown = isOpen && checkedIds.length > 0;
  return (
    <>
      <Fab variant="circular" position="bottom-right" actionDistance={120} visible={isShown}>
        <FabTrigger accessibilityLabel="Checked items">
          <Icon as={plusIcon} />
        </FabTrigger>
        <FabAction
          accessibilityLabel="Group"
          disabled={isShown && operations.checkedItems().length < 2}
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
      {isShown && <OpacityArc operations={operations} />}
    </>
  );
}

/** Curves round the button. */
function OpacityArc({ operations }: { operations: LayerOperations }) {
  // Others, and the undo button, change it too.
  useLayers();
  // The slider's value is asked for at each render, so it depends on the subscription above to
  // follow changes made elsewhere. Only the committed value is written, not those that the thumb
  // passes on its way.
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
        value={[operations.shownOpacity()]}
        showDragBubble
        onValueCommit={([opacity]) => operations.onOpacity(opacity)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  arc: { position: 'absolute', right: -66, bottom: -58, zIndex: 99, elevation: 99 },
});
