/*
 * Draws the settings as a side bar with tabs. Whether it is open comes from the slot named by
 * `openBind`, and which tab is shown from the settings store, so both can be changed from outside
 * this component. Choosing a tab writes to the store, and the new value comes back through
 * `useSettings`; closing is left to the caller's `onClose`.
 */
import { View } from 'react-native';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { SideBar } from '#/components/views/SideBar/SideBar';
import { useVynValueState } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { AccountTab } from './AccountTab';
import { InteractionTab } from './interaction/InteractionTab';
import { PerformanceTab } from './performance/PerformanceTab';
import { settingsStore, useSettings } from './settingsStore';
import { WorkspaceTab } from './workspace/WorkspaceTab';

/**
 * Feeds both the row of triggers and the contents, so a new tab needs one entry here. Each `value`
 * is also what the store keeps as the active tab, so the two have to agree.
 */
const TABS = [
  { value: 'workspace', label: 'Workspace', Content: WorkspaceTab },
  { value: 'interaction', label: 'Interaction', Content: InteractionTab },
  { value: 'performance', label: 'Performance', Content: PerformanceTab },
  { value: 'account', label: 'Account', Content: AccountTab },
] as const;

export interface SettingsBarProps {
  /** The panel's slot: open at 1. */
  openBind: string;
  /**
   * Called when the side bar asks to be closed; the slot is not changed here.
   */
  onClose(): void;
}

/** What one sees of the settings. */
export function SettingsBar({ openBind, onClose }: SettingsBarProps) {
  const styled = useStyled();
  // The slot holds a number, not a flag: anything below 1, such as 0.5, still counts as closed.
  const isOpen = useVynValueState(openBind) >= 1;
  const tab = useSettings((settings) => settings.activeTab);
  // Four labels share one row. At a width of 359 they shrink from 13 to 11; at 360 they keep 13.
  const isNarrow = usePlivex().settled.width < 360;
  return (
    <SideBar
      visible={isOpen}
      onClose={onClose}
      header={
        <View style={styled(s.headerCopy)}>
          <Text style={styled(s.title)}>Settings</Text>
          <Text style={styled(s.subtitle)}>Canvas, input, performance & account</Text>
        </View>
      }
    >
      <Tabs value={tab} onValueChange={settingsStore.setActiveTab} size="md" style={styles.tabs}>
        <View style={styled(s.tabsBar)}>
          <TabsList style={styles.list}>
            {TABS.map(({ value, label }) => (
              <TabsTrigger key={value} value={value} style={styles.trigger}>
                <Text numberOfLines={1} style={styled([styles.label, isNarrow && styles.narrow])}>
                  {label}
                </Text>
              </TabsTrigger>
            ))}
          </TabsList>
        </View>
        {TABS.map(({ value, Content }) => (
          <TabsContent key={value} value={value}>
            <Content />
          </TabsContent>
        ))}
      </Tabs>
    </SideBar>
  );
}

/**
 * The triggers may grow and shrink, so they fill the row, and the small padding leaves the room to
 * the labels.
 */
const styles = StyleSheet.create({
  tabs: { flex: 1, gap: 0 },
  list: { alignSelf: 'stretch' },
  trigger: { flexGrow: 1, flexShrink: 1, paddingHorizontal: 2 },
  narrow: { fontSize: 11 },
  // Stands before `narrow` in the style list above, so that the smaller size there overrides this
  // one.
  label: ({ theme }) => ({ fontSize: 13, fontWeight: theme.fontWeight.semibold }),
});
