import { createContext, memo, useContext } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { Circle, Ellipse, Line, Path, Polygon, Polyline, Rect, Svg } from 'react-native-svg';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';

const elements = {
  circle: Circle,
  ellipse: Ellipse,
  line: Line,
  path: Path,
  polygon: Polygon,
  polyline: Polyline,
  rect: Rect,
};

/**
 * A stroked drawing on a square of 24 units. Take it from its own file of the icon set, so that only the icons in use
 * ship: `import { __iconData as closeIcon } from 'lucide-react-native/icons/x'`.
 */
export interface IconData {
  node: readonly (readonly [kind: string, attributes: Readonly<Record<string, unknown>>, ...unknown[]])[];
}

export interface IconDefaults {
  size?: number;
  color?: string;
}

/** Size and colour of the icons and spinners inside a container that don't name their own. */
export const IconClassContext = createContext<IconDefaults | ((tokens: TokenStore) => IconDefaults) | undefined>(
  undefined,
);

export interface IconProps {
  as?: IconData;
  /** dp */
  size?: number;
  color?: string | ((tokens: TokenStore) => string);
  /** A somewhat heavier line. */
  solid?: boolean;
  strokeWidth?: number;
  /** True fills with the icon's own colour. */
  fill?: true | string;
  style?: StyleProp<ViewStyle>;
}

export function Icon({ as, size, color, solid, strokeWidth = solid ? 1.8 : 1.4, fill, style }: IconProps) {
  const styled = useStyled();
  const defaults = useIconDefaults();
  if (!as) return null;
  const stroke = styled.prop(color ?? defaults.color ?? textColor);
  return (
    <Drawing
      icon={as}
      size={size ?? defaults.size}
      stroke={stroke}
      strokeWidth={strokeWidth}
      fill={fill === true ? stroke : fill}
      style={styled(style)}
    />
  );
}

export function useIconDefaults(): { size: number; color?: string } {
  const { size = 18, color } = useStyled().prop(useContext(IconClassContext)) ?? {};
  return { size, color };
}

const textColor = ({ colors }: TokenStore) => colors.text;

interface DrawingProps {
  icon: IconData;
  size: number;
  stroke: string;
  strokeWidth: number;
  fill?: string;
  style: StyleProp<ViewStyle>;
}

const Drawing = memo(({ icon, size, stroke, strokeWidth, fill = 'none', style }: DrawingProps) => (
  <Svg width={size} height={size} viewBox="0 0 24 24" color={stroke} style={[styles.icon, style]}>
    {icon.node.map(([kind, { key, ...attributes }], at) => {
      const Element = elements[kind as keyof typeof elements];
      return (
        <Element
          key={String(key ?? at)}
          stroke="currentColor"
          strokeWidth={strokeWidth}
          strokeLinecap="round"
          strokeLinejoin="round"
          {...attributes}
          fill={fill}
        />
      );
    })}
  </Svg>
));

// A long text beside it takes nothing of its size.
const styles = StyleSheet.create({ icon: { flexShrink: 0 } });
