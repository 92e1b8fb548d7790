import { memo } from 'react';
import { View } from 'react-native';
import { VynBind, type VynBinding } from '#/native-package';
import { LIVE_MIC_BAND } from '#/state/canvas/uiSlots';

/** The voice's bands by place, from left to right: the low ones, which carry it, stand in the middle. */
export const MIC_WAVE_ORDER = [15, 10, 8, 9, 6, 5, 2, 1, 0, 4, 3, 7, 11, 12, 13, 14] as const;

/** Lets the bars named `stem` and their place follow the microphone. */
export const micWaveBindings = (stem: string): VynBinding[] =>
  MIC_WAVE_ORDER.flatMap((band, at) => {
    const bar = { value: LIVE_MIC_BAND(band), target: `${stem}${at}`, inMin: 0, inMax: 1 };
    return [
      { ...bar, prop: 'scaleY', from: 0, to: 1 },
      { ...bar, prop: 'opacity', from: 0.25, to: 1 },
    ] as const;
  });

interface MicBarsProps {
  stem: string;
  color: string;
  height: number;
  width: number;
}

export const MicBars = memo(({ stem, color, height, width }: MicBarsProps) =>
  MIC_WAVE_ORDER.map((band, at) => (
    <View key={band} testID={`${stem}${at}`} collapsable={false} style={{ width, height, backgroundColor: color }} />
  )),
);

const BINDINGS = micWaveBindings('micwave');

interface MicWaveProps {
  color: string;
  height?: number;
  barWidth?: number;
  gap?: number;
}

/** How loud the microphone is, in bars that move without the script. */
export const MicWave = memo(({ color, height = 28, barWidth = 3, gap = 6 }: MicWaveProps) => (
  <VynBind
    bind={BINDINGS}
    pointerEvents="none"
    style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap, height }}
  >
    <MicBars stem="micwave" color={color} height={height} width={barWidth} />
  </VynBind>
));
