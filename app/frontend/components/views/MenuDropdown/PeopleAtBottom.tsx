/*
 * Places the people pill at the lower edge, on the side where the tools are, and reports its
 * rectangle as 'people'. The puck's corner gives the side, the measured tools give the distances.
 */
import { View } from 'react-native';
import { chromeCorners, useChromeRect, useChromeRectReporter, usePuckCorner } from '#/state/canvas/chromeGeometry';
import { usePlivex } from '#/styling';
import { besideTools } from './barPlaces';
import { PeoplePill } from './PeoplePill';
import { RetractingGroup, useEdges } from './RetractingGroup';

/** On phones: between the tools and the puck, or above the tools. */
export function PeopleAtBottom() {
  const reporter = useChromeRectReporter('people');
  const side = chromeCorners(usePuckCorner()).tools === 'bl' ? 'left' : 'right';
  // In a window 412 by 915 with tools 160 by 40, this gives inset 12, lift 48 and a width of at
  // most 250, which ends where the puck's zone begins.
  const { inset, lift, maxWidth } = besideTools(usePlivex().settled, useChromeRect('tools'));
  const { bottom } = useEdges().bottom;
  return (
    <RetractingGroup atBottom>
      <View {...reporter} style={{ position: 'absolute', [side]: inset, bottom: bottom + lift, maxWidth }}>
        <PeoplePill />
      </View>
    </RetractingGroup>
  );
}
