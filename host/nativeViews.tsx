/** The registry of native view classes: `host/views` fills it, `requireNativeComponent` reads it. */
import { type ComponentType, createElement } from 'react';

// biome-ignore lint/suspicious/noExplicitAny: every view has attributes of its own
type AnyView = ComponentType<any>;

const classes = new Map<string, AnyView>();

export function registerNativeView(name: string, view: AnyView) {
  classes.set(name, view);
}

/** React Native's own way to a native view class. The class is looked up when the view is drawn, so load order is free. */
export function requireNativeComponent(name: string): AnyView {
  // biome-ignore lint/correctness/noComponentHookFactories: called once per class, when a module loads
  const Native = (props: object) => {
    const view = classes.get(name);
    if (!view) throw new Error(`No native view "${name}" in this phone`);
    return createElement(view, props);
  };
  Native.displayName = name;
  return Native;
}
