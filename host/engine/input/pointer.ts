import type { ViewControl } from '../model.ts';

/** Of a pointer event: what went down or up. Higher ones are a mouse's "back" and "forward", and a pen's far end. */
export const BUTTON = { Main: 0, Middle: 1, Secondary: 2 } as const;

/** What a gesture hears of one finger, pen or mouse. */
export interface Sample {
  /** Surface pixels. */
  x: number;
  y: number;
  /** Milliseconds. */
  time: number;
  pressure: number;
  /** Radians; NaN = the device gives none. */
  altitude: number;
  azimuth: number;
}

/** What one pointer does from down to up. */
export interface Gesture {
  /** `ahead` = where the pointer will probably be next. */
  move(samples: readonly Sample[], ahead: readonly Sample[]): void;
  end(): void;
  /** Ends without a trace: a second finger came, the system took the pointer away, a long press took over. */
  cancel(): void;
  /** It has had an effect that a second finger must not undo. */
  readonly firm?: boolean;
  /** It has hold of what is selected, and may still move it after a rest. */
  readonly carries?: boolean;
  /** It draws, cuts or pushes lines. */
  readonly leavesMarks?: boolean;
}

export function createSampler(host: HTMLElement, view: Pick<ViewControl, 'width' | 'dpr'>) {
  let left = 0;
  let top = 0;
  let scale = 1;
  let dpr = 0;
  return {
    /** The host may have moved since the last touch. */
    measure() {
      const rect = host.getBoundingClientRect();
      left = rect.left;
      top = rect.top;
      scale = rect.width > 0 ? view.width / rect.width : 1;
      dpr = view.dpr;
    },
    read(event: PointerEvent): Sample {
      const isPen = event.pointerType === 'pen';
      return {
        x: (event.clientX - left) * scale,
        y: (event.clientY - top) * scale,
        time: event.timeStamp,
        pressure: isPen ? event.pressure : 0.5,
        altitude: isPen ? (event.altitudeAngle ?? Number.NaN) : Number.NaN,
        azimuth: isPen ? (event.azimuthAngle ?? Number.NaN) : Number.NaN,
      };
    },
    /** Everything the device measured since the last event, not only where the pointer is now. */
    readAll(event: PointerEvent): Sample[] {
      // In the middle of a line the page can be zoomed, or shown on another screen.
      if (dpr !== view.dpr) this.measure();
      const all = event.getCoalescedEvents?.() ?? [];
      return (all.length > 0 ? all : [event]).map(this.read);
    },
    readAhead(event: PointerEvent): Sample[] {
      return (event.getPredictedEvents?.() ?? []).map(this.read);
    },
    point: (x: number, y: number) => ({ x: (x - left) * scale, y: (y - top) * scale }),
  };
}

export const distance = (a: { x: number; y: number }, b: { x: number; y: number }) => Math.hypot(a.x - b.x, a.y - b.y);
