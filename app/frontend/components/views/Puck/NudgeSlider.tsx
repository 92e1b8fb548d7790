import { Slider } from '#/components/ui/Slider';
import { useCanvasBgLuminance } from '#/state/canvas/canvasBackground';
import { useStyled } from '#/styling';
import { Around } from './Around';
import type { Puck } from './usePuck';

const RADIUS = 137;
const THUMB = 8;

interface NudgeSliderProps {
  tools: Puck['tools'];
  /** Of the puck. */
  center: { x: number; y: number };
  scale: number;
  orientation: number;
}

/** How wide the nudge reaches. It lies on the bare canvas, so that decides its colours, not the theme. */
export function NudgeSlider({ tools, center, scale, orientation }: NudgeSliderProps) {
  const scheme = useCanvasBgLuminance() < 0.5 ? 'dark' : 'light';
  const { prop } = useStyled();
  const ink = prop(({ colors }) => colors[`primary/${scheme}`]);
  return (
    <Around center={center} radius={RADIUS * scale + THUMB} turn={orientation}>
      <Slider
        variant="circular"
        radius={RADIUS * scale}
        thumbRadius={THUMB}
        // The quarter that faces the canvas, whichever corner it is.
        startAngle={180}
        endAngle={270}
        min={5}
        max={300}
        step={1}
        value={[tools.nudgeRadius]}
        onValueChangeLive={([radius]) => tools.onNudge(radius)}
        onValueCommit={([radius]) => tools.onNudged(radius)}
        accessibilityLabel="Nudge radius"
        trackColor={ink}
        thumbColor={ink}
        trackTintColor={prop(({ colors }) => colors[`border/${scheme}`])}
      />
    </Around>
  );
}
