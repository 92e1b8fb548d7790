/*
 * Draws the shapes of `gridDrawing` as SVG inside the shared tile frame. The view box is the
 * 64-unit square in which the shapes are given, so their coordinates go in unchanged. The position
 * serves as key because a type's list is made once and keeps its order.
 */
import { memo } from 'react';
import { Circle, Line, Svg } from 'react-native-svg';
import { gridDrawing, PRIMARY } from './gridDrawing';
import { TileFrame } from './Tile';

interface GridThumbnailProps {
  type: number;
  label: string;
  active: boolean;
  disabled?: boolean;
  onPress(): void;
}

/** A tile that draws a type of grid. */
export const GridThumbnail = memo(({ type, ...frame }: GridThumbnailProps) => (
  <TileFrame {...frame}>
    <Svg width={64} height={64} viewBox="0 0 64 64">
      {gridDrawing(type).map((shape, at) =>
        shape.kind === 'dot' ? (
          <Circle key={at} cx={shape.at[0]} cy={shape.at[1]} r={shape.radius} fill={PRIMARY} />
        ) : (
          <Line
            key={at}
            x1={shape.from[0]}
            y1={shape.from[1]}
            x2={shape.to[0]}
            y2={shape.to[1]}
            stroke={shape.color}
            strokeWidth={shape.width}
          />
        ),
      )}
    </Svg>
  </TileFrame>
));
