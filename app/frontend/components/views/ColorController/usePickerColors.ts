/*
 * Keeps one colour in several models at once, each in its own slot, and reports changes to the
 * owner. Turning a ring changes one model and leaves the others behind; switching converts the
 * current colour into the model that is switched to. A colour from outside, or a recent one, is
 * written to all of them.
 */
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { hexToRgb } from '#/lib/colors/colorModels';
import { nearestCopicHex } from '#/lib/colors/nearestCopic';
import { useVynJsonState, useVynStringState } from '#/native-package';
import { type Channels, type ColorMode, RING_MODELS, RING_MODES, type RingMode } from './ringModels';

const inModel = (mode: RingMode, hex: string): Channels => {
  const { r, g, b } = hexToRgb(hex);
  return RING_MODELS[mode].fromRgb(r, g, b);
};

/** The colour in every model. They agree until one of them is changed, and meet again when the user switches. */
export function usePickerColors(color: string, initialMode: ColorMode, onPickColor: (color: string) => void) {
  // Converted once, on the first render, to give the slots their starting values.
  const [first] = useState(() => ({
    hsl: inModel('hsl', color),
    hsv: inModel('hsv', color),
    rgb: inModel('rgb', color),
    oklch: inModel('oklch', color),
  }));
  const states = {
    hsl: useVynJsonState('chrome:ColorController:hsl', first.hsl),
    hsv: useVynJsonState('chrome:ColorController:hsv', first.hsv),
    rgb: useVynJsonState('chrome:ColorController:rgb', first.rgb),
    oklch: useVynJsonState('chrome:ColorController:oklch', first.oklch),
  };
  const [copicHex, setCopicHex] = useVynStringState('chrome:ColorController:copicHex', () => nearestCopicHex(color));
  const [modeText, setMode] = useVynStringState('chrome:ColorController:colorMode', initialMode);
  const mode = modeText as ColorMode;
  const hexIn = (ringMode: RingMode) => RING_MODELS[ringMode].toHex(states[ringMode][0]);

  /** The colour that picker and owner last agreed on. */
  const known = useRef(color);
  // known is set before the owner hears of the colour, so that takeOver recognises it when it
  // returns as a prop.
  const pick = (picked: string) => {
    known.current = picked;
    onPickColor(picked);
  };

  const seed = (target: ColorMode, hex: string) => {
    if (target === 'copic') setCopicHex(nearestCopicHex(hex));
    else states[target][1](inModel(target, hex));
  };
  const seedAll = (hex: string) => {
    for (const target of [...RING_MODES, 'copic'] as const) seed(target, hex);
  };
  const takeOver = useEffectEvent((given: string) => {
    // The owner gives back what was picked: taken anew, it would lose what the rings say beyond its digits.
    if (!given || given.toLowerCase() === known.current.toLowerCase()) return;
    // Set without onPickColor, since the owner already has this colour.
    known.current = given;
    seedAll(given);
  });
  // On mount known equals color, so nothing is seeded over what the slots hold.
  useLayoutEffect(() => takeOver(color), [color]);

  return {
    mode,
    copicHex,
    channels: { hsl: states.hsl[0], hsv: states.hsv[0], rgb: states.rgb[0], oklch: states.oklch[0] },
    switchMode(target: ColorMode) {
      if (target === mode) return;
      // Only the target is written, and the owner is not told: going to copic finds the nearest
      // marker but leaves the owner's colour as it was.
      seed(target, mode === 'copic' ? copicHex : hexIn(mode));
      setMode(target);
    },
    setChannel(ringMode: RingMode, channel: string, value: number) {
      // The channels are stored as given, not read back from the hex. A hue chosen while the
      // colour is black therefore survives, although #000000 cannot express it.
      const changed = { ...states[ringMode][0], [channel]: value };
      states[ringMode][1](changed);
      pick(RING_MODELS[ringMode].toHex(changed));
    },
    pickRecent(hex: string) {
      // Must seed here, because pick marks the colour as known and takeOver will then skip it.
      seedAll(hex);
      pick(hex);
    },
  };
}
