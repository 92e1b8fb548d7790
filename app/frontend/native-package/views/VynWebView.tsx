import { type ComponentRef, type Ref, useImperativeHandle, useRef } from 'react';
import { codegenNativeCommands, type View } from 'react-native';
import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';

export interface VynWebViewHandle {
  /** Runs a script in the page; before the page has loaded, nothing happens. */
  injectJavaScript(script: string): void;
}

export interface VynWebViewProps extends Omit<NativeViewProps, 'ref' | 'children'> {
  ref?: Ref<VynWebViewHandle>;
  /** The whole page. Another text replaces the page. */
  html: string;
  /** What the page gives to `window.ReactNativeWebView.postMessage`. */
  onMessage?: (text: string) => void;
}

export const VynWebViewNativeComponent = nativeView<{
  html: string;
  onWebMessage?: (event: NativeEvent<{ data: string }>) => void;
}>('VynWebView');

const Commands = codegenNativeCommands<{
  injectJavaScript: (view: ComponentRef<typeof View>, script: string) => void;
}>({ supportedCommands: ['injectJavaScript'] });

/**
 * Shows a page that the app has written itself. Its addresses start in the app's packaged assets; it can reach nothing
 * else of the app. The page is transparent and never scrolls as a whole, and a focus that the app asks for may open the
 * keyboard.
 */
export function VynWebView({ ref, onMessage, ...view }: VynWebViewProps) {
  const native = useRef<View>(null);
  useImperativeHandle(ref, () => ({
    injectJavaScript(script) {
      if (native.current) Commands.injectJavaScript(native.current, script);
    },
  }));
  return (
    <VynWebViewNativeComponent
      {...view}
      ref={native}
      onWebMessage={({ nativeEvent }) => onMessage?.(nativeEvent.data)}
    />
  );
}
