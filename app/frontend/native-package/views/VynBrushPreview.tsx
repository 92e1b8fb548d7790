import { type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  brushId: string;
}

export const VynBrushPreviewNativeComponent = nativeView<Attributes>('VynBrushPreview');

/** The preview that the engine has baked for a brush. */
export function VynBrushPreview(props: NativeViewProps & Attributes) {
  return <VynBrushPreviewNativeComponent {...props} />;
}
