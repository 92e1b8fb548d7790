import { type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  layerId: string;
}

export const VynLayerThumbNativeComponent = nativeView<Attributes>('VynLayerThumb');

/** The picture that the engine keeps of a layer. */
export function VynLayerThumb(props: NativeViewProps & Attributes) {
  return <VynLayerThumbNativeComponent {...props} />;
}
