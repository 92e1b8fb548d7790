/*
 * Checks the pure placement of floating panels, with plain rectangles for trigger, panel and host.
 * The table covers side, alignment, host offset and insets; the last test covers the height left
 * to a list that fits nowhere. Positions are relative to the host, and an end-aligned panel is
 * given by its distance from the right edge.
 */
import { expect, test } from 'vitest';
import { type FloatingPlacement, placeFloating } from './position';

const frame = { x: 0, y: 0, width: 400, height: 800 };
const at = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

/**
 * In the first case only 800 - 740 = 60 is left below for a height of 150, so the panel goes
 * above: 700 - 150 - 6 = 544. Where neither alignment fits, 240 is wider than the 200 on either
 * side, and right drops from 160 to 360 - 240 = 120.
 */
const cases: [
  string,
  FloatingPlacement,
  size: [number, number],
  place: object,
  origin: string,
  frame?: typeof frame,
][] = [
  [
    'opens above where it does not fit below',
    { triggerPos: at(300, 700, 80, 40), sideOffset: 6 },
    [200, 150],
    { minWidth: 160, top: 544, right: 20 },
    'right bottom',
  ],
  [
    'takes the other alignment where the asked one does not fit',
    { triggerPos: at(20, 100, 120, 36) },
    [240, 200],
    { minWidth: 160, top: 136, left: 20 },
    'left top',
  ],
  [
    'subtracts the place of the host',
    { triggerPos: at(120, 150, 40, 40), align: 'start' },
    [200, 200],
    { minWidth: 160, top: 140, left: 20 },
    'left top',
    { x: 100, y: 50, width: 400, height: 800 },
  ],
  [
    'keeps its side and alignment until it has been measured',
    { triggerPos: at(20, 780, 40, 20) },
    [0, 0],
    { minWidth: 160, top: 800, right: 340 },
    'right top',
  ],
  [
    'moves into the frame where neither alignment fits',
    { triggerPos: at(160, 100, 40, 40) },
    [240, 200],
    { minWidth: 160, top: 140, right: 120 },
    'right top',
    { x: 0, y: 0, width: 360, height: 640 },
  ],
  [
    'the same from the left',
    { triggerPos: at(160, 100, 40, 40), align: 'start', insets: { right: 10 } },
    [240, 200],
    { minWidth: 160, top: 140, left: 110 },
    'left top',
    { x: 0, y: 0, width: 360, height: 640 },
  ],
  [
    'beside the trigger, within the frame',
    { triggerPos: at(100, 10, 40, 40), side: 'center', align: 'center', minWidth: 100, insets: { top: 20 } },
    [100, 200],
    { minWidth: 100, top: 20, left: 70 },
    'center',
  ],
];

// toMatchObject lets a case leave out what it isn't about, such as maxWidth.
test.each(cases)('%s', (_, placement, [width, height], posStyle, transformOrigin, within = frame) => {
  expect(placeFloating(placement, { width, height }, within)).toMatchObject({ posStyle, transformOrigin });
});

// At y 160 both sides have 160, too little for 280 but above the least useful room of 80, so the
// asked side stays. At y 270 only 50 is left below, and the list flips to the 270 above.
test('a list that fits on neither side gets the room of the side on which it opens', () => {
  const low = { x: 0, y: 0, width: 640, height: 360 };
  const open = (y: number, side: 'bottom' | 'top') => {
    const { posStyle, maxHeight } = placeFloating(
      { triggerPos: at(0, y, 100, 40), side },
      { width: 200, height: 280 },
      low,
    );
    return [posStyle.top, maxHeight];
  };
  expect(open(160, 'bottom')).toEqual([200, 160]);
  // The top edge counts from the cut height: 160 - 160 = 0, not 160 - 280.
  expect(open(160, 'top')).toEqual([0, 160]);
  // Below there would be nothing to see.
  expect(open(270, 'bottom')).toEqual([0, 270]);
});
