/*
 * Shows pictures that are made elsewhere and looked up by brush or layer id. Both exported views
 * subscribe through onPicture and read the present picture as their snapshot, so React draws again
 * only when the looked-up value for that id differs.
 */
import { useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { brushPicture, layerPicture, onPicture } from '../engine/madePictures';
import type { NativeProps } from './element';

/** Fills its box with a picture of the engine's; empty until there is one. */
function Picture({ source, children, ...view }: NativeProps & { source: string | undefined }) {
  return (
    <View {...view}>
      {source && <img src={source} alt="" style={fill} />}
      {children}
    </View>
  );
}

export function VynBrushPreview({ brushId, ...view }: NativeProps & { brushId: string }) {
  return <Picture {...view} source={useSyncExternalStore(onPicture, () => brushPicture(brushId))} />;
}

export function VynLayerThumb({ layerId, ...view }: NativeProps & { layerId: string }) {
  return <Picture {...view} source={useSyncExternalStore(onPicture, () => layerPicture(layerId))} />;
}

/**
 * Read only while rendering, when the module has long been evaluated, so it may stand below its
 * use.
 */
const fill = { position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'fill' } as const;
