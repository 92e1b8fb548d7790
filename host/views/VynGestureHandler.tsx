/*
 * Renders a view whose touches are read by a `Gestures` object, and passes on what that reports as
 * native events. The object lives as long as the element and gets the current props and callback
 * after each render. With a `trackArc` the view itself takes no touches; a transparent stroke
 * along the arc takes them instead.
 */
import { useLayoutEffect, useMemo, useRef } from 'react';
import { View, type ViewStyle } from 'react-native';
import type { NativeEvent } from '#/native-package/views/nativeView';
import type { VynGestureEvent, VynTrackArc } from '#/native-package/views/VynGestureHandler';
import { type NativeProps, useElement } from './element';
import { type GestureAttributes, Gestures, isPlaced, isSideways } from './gestures';
import { hitLine, type Point } from './ring';
import { ringTouch, sideways } from './touchability';

type Props = NativeProps &
  Omit<GestureAttributes, 'trackArc' | 'snapCorners'> & {
    trackArc?: string;
    snapCorners?: string;
    childPassthrough?: boolean;
    onVynGesture?: (event: NativeEvent<VynGestureEvent>) => void;
  };

export function VynGestureHandler({ ref, children, trackArc, snapCorners, onVynGesture, ...props }: Props) {
  const [element, setElement] = useElement(ref);
  const probe = useRef<SVGSVGElement>(null);
  const gestures = useRef<Gestures>(null);
  // Parsed again only when the text changes, so `Gestures` gets the same object from one render to
  // the next.
  const arc = useMemo(() => (trackArc ? (JSON.parse(trackArc) as VynTrackArc) : undefined), [trackArc]);
  const corners = useMemo(() => (snapCorners ? (JSON.parse(snapCorners) as Point[]) : undefined), [snapCorners]);

  // Has to stand before the updating effect, which needs the object.
  useLayoutEffect(() => {
    gestures.current = new Gestures(element.current, probe.current!);
    return () => gestures.current!.dispose();
  }, [element]);
  useLayoutEffect(() =>
    gestures.current!.update({ ...props, trackArc: arc, snapCorners: corners }, (event) =>
      onVynGesture?.({ nativeEvent: event }),
    ),
  );

  const { enabled = true, childPassthrough, style } = props;
  // Off its ring a handler lets touches through to its children, if they may have them, and to what lies beneath.
  const untouchable = arc && props.pointerEvents !== 'none';
  // `box-none` keeps the children touchable. Without passthrough `styles.untouchable` shuts the
  // view, and the ring's path stays open by a value of its own.
  const pointerEvents = untouchable ? (childPassthrough ? 'box-none' : undefined) : props.pointerEvents;

  return (
    <View
      {...props}
      ref={setElement}
      pointerEvents={pointerEvents}
      style={[
        enabled && (isSideways(props) ? sideways : styles.held),
        style,
        isPlaced(props) && styles.placed,
        untouchable && !childPassthrough && styles.untouchable,
      ]}
    >
      <svg ref={probe} aria-hidden width={1} height={1} style={probeStyle}>
        {arc && (
          <path
            d={hitLine(arc)}
            fill="none"
            stroke="transparent"
            strokeWidth={2 * arc.tol}
            style={{ pointerEvents: enabled ? ringTouch : 'none' } as object}
          />
        )}
      </svg>
      {children}
    </View>
  );
}

/**
 * The svg is 1 by 1 and the path is drawn beyond it, hence the visible overflow. The stroke is
 * twice the tolerance wide: a `tol` of 8 reaches 8 to either side of the line.
 */
const probeStyle = { position: 'absolute', left: 0, top: 0, overflow: 'visible', pointerEvents: 'none' } as const;

/**
 * Later styles win: `placed` and `untouchable` come after the owner's style, `held` before it.
 */
const styles = {
  // The browser would take the touch for scrolling or selecting.
  held: { touchAction: 'none', userSelect: 'none' } as ViewStyle,
  placed: { position: 'absolute', left: 0, top: 0 },
  untouchable: { pointerEvents: 'none' },
} as const;
