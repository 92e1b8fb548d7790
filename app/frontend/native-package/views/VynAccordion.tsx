import { type NativeViewProps, nativeView } from './nativeView';

interface Attributes {
  durationMs?: number;
  /** "x" for widths; vertical without it. */
  axis?: 'x';
}

export const VynAccordionNativeComponent = nativeView<Attributes>('VynAccordion');

/** Its children glide to their new places when the layout changes. */
export function VynAccordion(props: NativeViewProps & Attributes) {
  return <VynAccordionNativeComponent {...props} />;
}
