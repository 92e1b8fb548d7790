/**
 * Which parts take touches, where react-native-web's styles can't say it.
 *
 * Rings take them on their line only, which lies in an element of its own. That element cannot inherit `pointerEvents`
 * from the views above it, so "none" comes down to it as a custom property.
 */
import type { ViewStyle } from 'react-native';
import * as ReactNativeWeb from 'react-native-web';

const { unstable_createElement } = ReactNativeWeb as unknown as {
  unstable_createElement(type: string, props: object): { props: { className: string } };
};

/** How the native ids of a table's handles begin. */
export const DIVIDER = 'it:div:';

const classOf = (pointerEvents: string) =>
  /r-pointerEvents-\w+/.exec(unstable_createElement('div', { pointerEvents }).props.className)?.[0];

const style = document.createElement('style');
style.textContent = `
  .${classOf('none')}, .${classOf('box-only')} > * { --vyn-touch: none }
  [id^="${DIVIDER}"] { touch-action: none }
`;
document.head.append(style);

/** For the stroke of a ring: touched where it is visible and nothing above forbids it. */
export const ringTouch = 'var(--vyn-touch, visibleStroke)';

/** For what a finger moves sideways: the list around it still scrolls. */
export const sideways = { touchAction: 'pan-y', userSelect: 'none' } as ViewStyle;
