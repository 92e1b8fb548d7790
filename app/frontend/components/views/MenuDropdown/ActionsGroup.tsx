/*
 * Builds the group of buttons at the right edge and fits it to the screen width and to the puck's
 * corner. Below the xl breakpoint the app's actions fold into the More menu; from there up they
 * stand in the bar beside the account button. The group reports its own rectangle and reads it
 * back, with that of the title, to keep clear of the puck.
 */
import { __iconData as layersIcon } from 'lucide-react-native/icons/layers';
import { __iconData as settingsIcon } from 'lucide-react-native/icons/settings-2';
import { View } from 'react-native';
import { Block } from '#/components/ui/Block';
import { CHROME_GAP, CHROME_INSET } from '#/components/ui/chromeMetrics';
import { IconButton } from '#/components/ui/IconButton';
import { chromeCorners, useChromeRect, useChromeRectReporter, usePuckCorner } from '#/state/canvas/chromeGeometry';
import { StyleSheet, usePlivex } from '#/styling';
import { AccountButton } from './AccountButton';
import { besidePuck } from './barPlaces';
import { DirectActions } from './DirectActions';
import { type AppActions, MoreMenu } from './MoreMenu';
import { PeoplePill } from './PeoplePill';
import { RetractingGroup, useEdges } from './RetractingGroup';

interface ActionsGroupProps extends AppActions {
  withPeople: boolean;
  onShareVyn(): void;
}

/** What one does with the drawing and the app. */
export function ActionsGroup({ withPeople, onShareVyn, ...app }: ActionsGroupProps) {
  const { breakpoint, settled } = usePlivex();
  const isCompact = breakpoint.down('xl');
  const corner = usePuckCorner();
  // The group sits at the top unless the screen is wide and the puck's corner assigns the actions
  // to the bottom right.
  const atBottom = !isCompact && chromeCorners(corner).actions === 'br';
  const reporter = useChromeRectReporter('actions');
  // Goes on an empty view after the row, which marks where the stack ends. In the bottom layout
  // the column is reversed, so the mark lies above the row.
  const stackEnd = useChromeRectReporter('actionsStack');
  // Zero until the title has reported a rectangle; the same holds for the group's own width below.
  const titleWidth = useChromeRect('title')?.w ?? 0;
  const ownWidth = useChromeRect('actions')?.w ?? 0;
  // Extra distance from the right edge, needed just where a compact bar shares the top right
  // corner with the puck. Otherwise it is 0 and the inset alone counts.
  const aside = isCompact && corner === 'tr' ? besidePuck(settled, titleWidth, ownWidth) : 0;
  const edge = useEdges()[atBottom ? 'bottom' : 'top'];
  // Settings and Layers are optional, and their block goes when both handlers are absent. The
  // follow lock disables Layers but leaves Settings usable.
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
          {!isCompact && <AccountButton onPress={onOpenAccount} />}
        </View>
        <View {...stackEnd} />
      </View>
    </RetractingGroup>
  );
}

const styles = StyleSheet.create({
  actions: { position: 'absolute', alignItems: 'flex-end', gap: CHROME_GAP },
  upwards: { flexDirection: 'column-reverse' },
  row: { flexDirection: 'row', gap: CHROME_GAP },
});
