/**
 * What the slide-to-act rails share: a track with a square knob that is dragged to the far end. Positions on the rail
 * run from 0, the knob at rest, to 1.
 */
import { StyleSheet } from '#/styling';
import { SEG_BTN, SEG_BTN_RADIUS } from './chromeMetrics';

/** A drag counts only when it begins at or before this place: on or near the resting knob. */
export const RAIL_START = 0.35;
/** From here on a drag is armed, and a release completes the slide. */
export const RAIL_ARM = 0.92;
/** A shorter way is a tap, never a slide. */
export const RAIL_TAP = 0.05;
/** For every binding that follows the rail, so that knob and label glide when a release writes 0 or 1. */
export const RAIL_TWEEN = { tweenMs: 220, tweenSnap: 0.12 } as const;

/** The owner adds the track's width. */
export const railStyles = StyleSheet.create({
  railTrack: ({ colors }) => ({
    height: SEG_BTN,
    borderRadius: SEG_BTN_RADIUS,
    overflow: 'hidden',
    backgroundColor: colors.muted,
  }),
  railDisabled: { opacity: 0.45 },
  railFill: { position: 'absolute', left: 0, top: 0, right: 0, bottom: 0, justifyContent: 'center' },
  railLabel: ({ colors }) => ({
    position: 'absolute',
    left: SEG_BTN,
    right: 0,
    textAlign: 'center',
    fontSize: 12,
    color: colors['text-muted'],
  }),
  railKnob: ({ theme, colors }) => ({
    position: 'absolute',
    left: 0,
    top: 0,
    width: SEG_BTN,
    height: SEG_BTN,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SEG_BTN_RADIUS,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  }),
  railKnobLive: ({ colors }) => ({ borderColor: colors['active-bg'], backgroundColor: colors['active-bg'] }),
});
