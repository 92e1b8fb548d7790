// biome-ignore-all lint/correctness/useHookAtTopLevel: a component by another name
import { type ComponentType, type ReactNode, useState, useSyncExternalStore } from 'react';
import { type LayoutChangeEvent, View, type ViewProps } from 'react-native';
import { getTokenStore, subscribeTokenStore } from './tokenStore';
import type { TokenStore } from './tokens';

export interface LayoutTokens extends TokenStore {
  /** The view's own size in dp; 0 until it has been laid out. */
  readonly layout: { readonly width: number; readonly height: number };
}

interface LayoutViewProps extends ViewProps {
  __type?: ComponentType<ViewProps>;
  __childFn: (tokens: LayoutTokens) => ReactNode;
}

/** A view with content that depends on the size it was given. */
export function __LayoutView({ __type: Type = View, __childFn, onLayout, children, ...view }: LayoutViewProps) {
  const tokens = useSyncExternalStore(subscribeTokenStore, getTokenStore);
  const [layout, setLayout] = useState({ width: 0, height: 0 });
  const measure = (event: LayoutChangeEvent) => {
    const { width, height } = event.nativeEvent.layout;
    setLayout((known) => (known.width === width && known.height === height ? known : { width, height }));
    onLayout?.(event);
  };
  return (
    <Type {...view} onLayout={measure}>
      {children}
      {__childFn({ ...tokens, layout })}
    </Type>
  );
}
