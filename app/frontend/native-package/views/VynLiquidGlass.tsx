/*
 * Turns a glass configuration into the numbers the native pane draws from. The glass fields are
 * split from the view props and resolved into one config, from which the refraction profile, light
 * stops and shadows are derived and memoised. An outer view carries style and shadow, with the
 * pane filling it beneath the children.
 */
import { useMemo } from 'react';
import { StyleSheet, useColorScheme, View } from 'react-native';
import {
  backdropLuma,
  DEFAULT_GLASS,
  type GlassConfig,
  glassShadows,
  isGlassDark,
  lightStops,
  refractionProfile,
  resolveGlassConfig,
} from './liquidGlass';
import { type NativeViewProps, nativeView } from './nativeView';
import { useOwnFields } from './useOwnFields';

export type VynLiquidGlassProps = NativeViewProps & Partial<GlassConfig>;

export const VynLiquidGlassNativeComponent = nativeView<{
  blurRadius: number;
  saturation: number;
  refractionStrength: number;
  bezelWidth: number;
  thickness: number;
  ior: number;
  chromaticAberration: number;
  refractionProfile: readonly number[];
  lightAngle: number;
  rimStops: readonly number[];
  sheenStops: readonly number[];
  tintColor: string;
  tintOpacity: number;
  cornerRadius: number;
}>('VynLiquidGlass');

/**
 * The last two are named by hand, as the keys of `DEFAULT_GLASS` cover only what that object holds
 * at run time.
 */
const FIELDS = [
  ...(Object.keys(DEFAULT_GLASS) as (keyof GlassConfig)[]),
  'material',
  'backdropLuminance',
] as const satisfies readonly (keyof GlassConfig)[];

/** A pane of glass: blurs, tints and bends what lies behind it. */
export function VynLiquidGlass(props: VynLiquidGlassProps) {
  const [given, { style, children, ...view }] = useOwnFields(props, FIELDS);
  const config = useMemo(() => resolveGlassConfig(given), [given]);
  const systemDark = useColorScheme() === 'dark';
  // Depends on three numbers rather than on the whole config, so a new tint, for example, keeps
  // the same array.
  const profile = useMemo(
    () => refractionProfile(config.thickness, config.bezelWidth, config.ior),
    [config.thickness, config.bezelWidth, config.ior],
  );
  const stops = useMemo(
    () =>
      lightStops(config.edgeHighlight, config.specularStrength, config.fresnelPower, backdropLuma(config, systemDark)),
    [config, systemDark],
  );
  const shadows = useMemo(() => glassShadows(config, isGlassDark(config, systemDark)), [config, systemDark]);
  // Only a numeric `borderRadius` counts: "50%" or radii given per corner leave the pane at 0.
  const radius = StyleSheet.flatten(style)?.borderRadius;
  const cornerRadius = typeof radius === 'number' ? radius : 0;

  // The caller's style comes last and can override the clipping and the shadow. The pane takes no
  // touches.
  return (
    <View {...view} style={[{ overflow: 'hidden' }, shadows.length > 0 && { boxShadow: shadows }, style]}>
      <VynLiquidGlassNativeComponent
        style={fill}
        pointerEvents="none"
        blurRadius={config.blur}
        saturation={config.saturation}
        refractionStrength={config.refractionStrength}
        bezelWidth={config.bezelWidth}
        thickness={config.thickness}
        ior={config.ior}
        chromaticAberration={config.chromaticAberration}
        refractionProfile={profile}
        lightAngle={config.lightAngle}
        rimStops={stops.rim}
        sheenStops={stops.sheen}
        tintColor={config.tint}
        tintOpacity={config.tintOpacity}
        cornerRadius={cornerRadius}
      />
      {children != null && <View style={{ borderRadius: cornerRadius }}>{children}</View>}
    </View>
  );
}

/**
 * Declared below the component, which works because it is read only at render, after the module
 * has loaded.
 */
const fill = { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 } as const;
