/*
 * Lays out the puck and everything that opens around it from two values: the centre, which follows
 * from the corner, the window and whether something is open, and the scale. `usePuck` holds the
 * state behind it; taps on the rings and the centre go there, and its answers decide what is
 * shown. A drag ends in the choice of a corner, which is also published in a Vyn slot for the rest
 * of the chrome. While the picker or the dock is open, the puck can't be dragged, rises above the
 * panels and gets a separate button over its centre.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { Pressable, View } from 'react-native';
import { BrushController } from '#/components/views/BrushDock/BrushController';
import { ColorController } from '#/components/views/ColorController/ColorController';
import { showChrome } from '#/components/views/SideBar/chromeRetract';
import type { BrushRow } from '#/lib/brushCatalog';
import { hexToPacked } from '#/lib/colors/colorModels';
import { BootMount } from '#/lib/startup/bootGates';
import { getVynValue, setVynValue, VynGestureHandler } from '#/native-package';
import { FIRST_INK } from '#/state/canvas/canvasBackground';
import { type Corner, PUCK_CORNER_CODE, puckStartCorner } from '#/state/canvas/chromeGeometry';
import { PEN_COLOR, PUCK_CORNER } from '#/state/canvas/uiSlots';
import { StyleSheet, usePlivex } from '#/styling';
import { Around } from './Around';
import { CenterDot, DOT } from './CenterDot';
import { CopicWheelPlace } from './CopicWheelPlace';
import { Dial } from './Dial';
import { Disc } from './Disc';
import { FadeNearPen } from './FadeNearPen';
import { FamilyDial } from './FamilyDial';
import { BOX, HANDLER, isCenterTap, VALUE_RING, valueZoneAt } from './geometry';
import { HIGHLIGHT_GO } from './Highlight';
import { NudgeSlider } from './NudgeSlider';
import {
  allowedCorners,
  dockBottom,
  dragRadius,
  handlerPlace,
  isPhone,
  nearestCorner,
  ORIENTATION,
  type PuckRoom,
  puckCenter,
  VALUE_REST,
} from './placement';
import { ToolsDial } from './ToolsDial';
import { type PuckActions, usePuck } from './usePuck';
import { ValueRing } from './ValueRing';

/**
 * One array for all renders: a literal as the default would be a new value each time and would
 * upset whatever compares `brushes` by identity.
 */
const NO_BRUSHES: readonly BrushRow[] = [];

/** Any touch of the puck. */
function bringChromeBack() {
  // Runs in the capture phase, before the views inside are asked. Returning false leaves the touch
  // to them.
  showChrome();
  return false;
}

/**
 * What the component does not take out by name, the callbacks of `PuckActions`, goes on to
 * `usePuck` as `actions`.
 */
interface CanvasControllerProps extends PuckActions {
  /**
   * Fills the pen's colour slot if that is still empty, and tints the centre dot. The wheels show
   * `wheelColor` of the puck's state instead.
   */
  color?: string;
  /** Where it stands first in a window larger than a phone's. */
  initialCorner?: Corner;
  brushes?: readonly BrushRow[];
  /** The user follows somebody else's view. */
  isWatching?: boolean;
  /** The user is in a room. */
  collabActive?: boolean;
  /** Diameter in dp. */
  size?: number;
}

/** The puck: the round tool controller in a corner of the canvas, and what opens around it. */
export default function CanvasController({
  color = FIRST_INK,
  initialCorner,
  brushes = NO_BRUSHES,
  isWatching = false,
  collabActive = false,
  size = BOX,
  ...actions
}: CanvasControllerProps) {
  // Comes first, so that the slots are filled before any view below renders from them.
  useFirstValues(color);
  // 1 at the usual size. Radii and places are given for that size, so a length passed on without
  // this factor would be wrong at any other.
  const scale = size / BOX;
  const { settled, insets } = usePlivex();
  const room: PuckRoom = { width: settled.width, height: settled.height, insets };
  const [corner, setCorner] = useCorner(room, initialCorner);
  const puck = usePuck(color, brushes, actions);
  const { colors, isPickerOpen, tools, brushDock } = puck;
  const isOpen = isPickerOpen || brushDock.isOpen;

  const center = puckCenter(corner, room, scale, isOpen);
  const place = handlerPlace(center, scale);
  const orientation = ORIENTATION[corner];
  return (
    <View
      style={[StyleSheet.absoluteFill, isOpen && styles.abovePanels, isWatching && styles.watching]}
      pointerEvents={isWatching ? 'none' : 'box-none'}
      onStartShouldSetResponderCapture={bringChromeBack}
    >
      <CopicWheelPlace
        center={center}
        scale={scale}
        isPickerOpen={isPickerOpen}
        color={colors.wheelColor}
        onPick={(picked) => {
          // A pick on this wheel also closes the puck, whereas one in the colour picker goes to
          // `pickColor` alone and leaves it open.
          colors.pickColor(picked);
          puck.close();
        }}
      />
      <VynGestureHandler
        testID="puck"
        draggable={!isOpen}
        dragHitRadius={dragRadius(scale)}
        snapX={place.x}
        snapY={place.y}
        snapCorners={allowedCorners(room).map((at) => handlerPlace(puckCenter(at, room, scale, false), scale))}
        onPanEnd={(dropped) => setCorner(nearestCorner(dropped, room, scale))}
        onTap={(tap) => isCenterTap(tap, scale) && puck.onCenterTap()}
        pointerEvents="box-none"
        style={{ width: HANDLER * scale, height: HANDLER * scale }}
      >
        <FadeNearPen size={size}>
          <FamilyDial puck={puck} scale={scale} />
          <ToolsDial puck={puck} scale={scale} collabActive={collabActive} />
          <Disc radius={66} scale={scale} />
          <Dial
            ring={VALUE_RING}
            scale={scale}
            rest={VALUE_REST[corner]}
            idleMs={4000}
            onTap={(angle) => puck.onValueTap(valueZoneAt(angle))}
          >
            <ValueRing mode={puck.mode} turn={VALUE_REST[corner]} scale={scale} />
          </Dial>
          <CenterDot color={color} scale={scale} />
        </FadeNearPen>
      </VynGestureHandler>
      <BrushController {...brushDock.dock} bottom={dockBottom(corner, room, scale)} />
      <BootMount gate="extras">
        <ColorController
          open={isPickerOpen}
          centerX={center.x}
          centerY={center.y}
          scale={scale}
          color={colors.wheelColor}
          onPickColor={colors.pickColor}
          opacity={colors.wheelOpacity}
          onPickOpacity={colors.pickOpacity}
          busPrefix="puck"
          initialMode="copic"
          wheelInnerRadius={259 * scale}
          wheelOuterRadius={649 * scale}
          orientDeg={orientation}
          hintAngleDeg={270 + orientation}
        />
      </BootMount>
      {tools.isNudging && !isPickerOpen && (
        <NudgeSlider tools={tools} center={center} scale={scale} orientation={orientation} />
      )}
      {isOpen && (
        <Around center={center} radius={DOT * scale} style={styles.onTop}>
          <Pressable
            onPress={puck.onCenterTap}
            hitSlop={6}
            accessibilityRole="button"
            accessibilityLabel="Color"
            style={StyleSheet.absoluteFill}
          />
        </Around>
      )}
    </View>
  );
}

/** Slots that say nothing yet would show black, and a pen in the window's top left corner. */
function useFirstValues(color: string) {
  // A state initialiser serves here as code that runs during the first render, ahead of the
  // children and of all effects. The state itself is not used.
  useState(() => {
    // Only a slot still at 0 is filled, so a colour that is already there survives a new mount.
    if (getVynValue(PEN_COLOR) === 0) setVynValue(PEN_COLOR, hexToPacked(color));
    // Both must be 0: a pen at the left edge, say at 0 and 300, is a real place and stays. Moving
    // x alone is enough to put the pen far from everything in the window.
    if (getVynValue('__strokeX') === 0 && getVynValue('__strokeY') === 0) setVynValue('__strokeX', -100_000);
  });
  // Waits for the first commit, unlike the values above.
  useEffect(() => setVynValue(HIGHLIGHT_GO, 1), []);
}

/** The corner that the puck holds, which the rest of the chrome follows. */
function useCorner(room: PuckRoom, initial?: Corner) {
  // Read once: a later change of `initial` moves nothing. On a phone it is passed over for the
  // start corner.
  const [chosen, setCorner] = useState(() =>
    initial && !isPhone(room) ? initial : puckStartCorner(room.width, room.height),
  );
  // The window may have shrunk to a phone's since.
  const corner = allowedCorners(room).includes(chosen) ? chosen : puckStartCorner(room.width, room.height);
  // Publishes the corner in use, not the chosen one, so the chrome is right after a fallback too.
  // The choice itself is kept and holds again once the window allows it. A layout effect writes it
  // in the same commit that moves the puck.
  useLayoutEffect(() => setVynValue(PUCK_CORNER, PUCK_CORNER_CODE[corner]), [corner]);
  return [corner, setCorner] as const;
}

/**
 * `elevation` goes with `zIndex` because Android also orders views by it.
 */
const styles = StyleSheet.create({
  onTop: { zIndex: 10000 },
  // At rest the puck would cover what stands at a panel's foot.
  abovePanels: { zIndex: 31, elevation: 31 },
  watching: { opacity: 0.35 },
});
