import { useEffect, useRef } from 'react';
import { ScrollView, View } from 'react-native';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { measureFocusedInputRect, measureView } from '#/components/views/SideBar/focusedInput';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useVynBoolState, useVynJsonState, useVynValueState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { MeasureBody, type MeasureField } from './MeasureBody';

/** Above a field that has been scrolled to, in dp. */
const FIELD_GAP = 12;

interface MeasurePanelProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  onClose(): void;
}

/** Shows and sets zoom, rotation and position of the canvas. */
export function MeasurePanel({ openBind, onClose }: MeasurePanelProps) {
  const styled = useStyled();
  const isOpen = useVynValueState(openBind) >= 1;
  const [wasOpened, setOpened] = useVynBoolState('chrome:MeasurePanel:everOpened', false);
  const [editing, setEditing] = useVynJsonState<MeasureField | null>('chrome:MeasurePanel:editing', null);
  useEffect(() => {
    if (isOpen) setOpened(true);
    else setEditing(null);
  }, [isOpen, setOpened, setEditing]);

  const scroll = useRef<ScrollView>(null);
  const body = useRef<View>(null);
  /** The keyboard takes room from the panel, and may leave the field that it serves below. */
  const keepFieldInView = () => {
    if (!editing) return;
    measureFocusedInputRect(async (field) => {
      const content = await measureView(body.current);
      if (field && content) scroll.current?.scrollTo({ y: field.y - content.y - FIELD_GAP });
    });
  };

  return (
    <SideBar
      hug
      visible={isOpen}
      onClose={onClose}
      header={
        <View style={styled(settingsStyles.headerCopy)}>
          <Text style={styled(settingsStyles.title)}>Measurement</Text>
          <Text style={styled(settingsStyles.subtitle)}>Zoom, rotation and position</Text>
        </View>
      }
    >
      <ScrollView
        ref={scroll}
        onLayout={keepFieldInView}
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
