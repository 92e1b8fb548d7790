/*
 * Puts the measuring controls into a sidebar that opens and closes with a slot. The panel holds
 * which field is edited and passes it down to `MeasureBody`, so that closing can end the editing.
 */
import { useEffect } from 'react';
import { ScrollView, View } from 'react-native';
import { PanelTitles } from '#/components/views/SideBar/panelParts';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useFieldInView } from '#/components/views/SideBar/useFieldInView';
import { useVynBoolState, useVynJsonState, useVynValueState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { MeasureBody, type MeasureField } from './MeasureBody';

interface MeasurePanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/** Shows and sets zoom, rotation and position of the canvas. */
export function MeasurePanel({ openBind, onClose }: MeasurePanelProps) {
  const styled = useStyled();
  // Any value below 1 counts as closed.
  const isOpen = useVynValueState(openBind) >= 1;
  // The body is first mounted at the first opening and stays mounted after that, so closing
  // doesn't empty the sidebar.
  const [wasOpened, setOpened] = useVynBoolState('chrome:MeasurePanel:everOpened', false);
  const [editing, setEditing] = useVynJsonState<MeasureField | null>('chrome:MeasurePanel:editing', null);
  // Closing ends any editing, so the next opening starts with readouts instead of an input that
  // takes the focus.
  useEffect(() => {
    if (isOpen) setOpened(true);
    else setEditing(null);
  }, [isOpen, setOpened, setEditing]);

  // `keepFieldInView` runs when the scroll view's layout changes, and only while a field is
  // edited.
  const { scroll, body, keepFieldInView } = useFieldInView();

  return (
    <SideBar
      hug
      visible={isOpen}
      onClose={onClose}
      header={<PanelTitles title="Measurement" subtitle="Zoom, rotation and position" />}
    >
      <ScrollView
        ref={scroll}
        onLayout={() => editing && keepFieldInView()}
        keyboardShouldPersistTaps="handled"
        style={styles.scroll}
        contentContainerStyle={styled(styles.content)}
      >
        <View ref={body} collapsable={false}>
          {(wasOpened || isOpen) && <MeasureBody isOpen={isOpen} editing={editing} setEditing={setEditing} />}
        </View>
      </ScrollView>
    </SideBar>
  );
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: ({ theme }) => ({ paddingBottom: theme.spacing['6'] }),
});
