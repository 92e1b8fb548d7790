import type { ComponentType, Ref } from 'react';
import { requireNativeComponent, type View, type ViewProps } from 'react-native';

// biome-ignore lint/suspicious/noExplicitAny: every class has attributes of its own
const classes = new Map<string, ComponentType<any>>();

/** A native view class by its name. React Native refuses to register a class twice, hence the map. */
export function nativeView<Attributes>(name: string): ComponentType<Attributes & NativeViewProps> {
  const known = classes.get(name);
  if (known) return known;
  const view = requireNativeComponent(name) as unknown as ComponentType<Attributes & NativeViewProps>;
  classes.set(name, view);
  return view;
}

/** What every wrapper passes on beside its own attributes. */
export type NativeViewProps = ViewProps & { ref?: Ref<View> };

/** How React Native hands over the event of a native view. */
export interface NativeEvent<Payload> {
  nativeEvent: Payload;
}

/** For views that only drive slots. */
export const invisible = {
  style: { position: 'absolute', width: 0, height: 0 },
  pointerEvents: 'none',
} as const satisfies ViewProps;
