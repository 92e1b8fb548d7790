/*
 * Places the native colour wheel in a box around the puck's centre and hands a picked colour on
 * through both the PEN_COLOR slot and onPick.
 */
import { View } from 'react-native';
import { CopicWheelNative } from '#/components/views/ColorController/CopicWheelNative';
import { useVynValueState } from '#/native-package';
import { PEN_COLOR } from '#/state/canvas/uiSlots';
import { StyleSheet } from '#/styling';
import { Around } from './Around';

interface CopicWheelPlaceProps {
  center: { x: number; y: number };
  scale: number;
  isPickerOpen: boolean;
  color: string;
  onPick(color: string): void;
}

/** The large wheel of marker colours, beneath the puck. The colour picker reveals it. */
export function CopicWheelPlace({ center, scale, isPickerOpen, color, onPick }: CopicWheelPlaceProps) {
  // The slot holds a number, so 0.5 is the threshold. Both conditions must hold: otherwise the
  // wheel is disabled and its layer lets touches through.
  const isActive = useVynValueState('puck_copicActive') >= 0.5 && isPickerOpen;
  // The wheel's size is twice the radius of its box, 1314 = 2 × 657, so these two change together.
  return (
    <Around center={center} radius={657 * scale}>
      <View style={StyleSheet.absoluteFill} pointerEvents={isActive ? 'box-none' : 'none'}>
        <CopicWheelNative
          size={1314 * scale}
          innerRadius={259 * scale}
          outerRadius={649 * scale}
          showLabels
          revealBind="puck_copicReveal"
          colorOut={PEN_COLOR}
          disabled={!isActive}
          selectedColor={color}
          onColorChange={(picked) => onPick(picked.color)}
        />
      </View>
    </Around>
  );
}
