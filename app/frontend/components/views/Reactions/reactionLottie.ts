/** The moving pictures of reactions. Each is made when it is first wanted. */
import { skinToneIndex } from '#/state/live/collabSettings';
import { bar, curve, type Layer, lottie, oval } from './lottie';

/** Skin, and the line around it: without a tone, then from light to dark. */
const SKINS: readonly (readonly [fill: string, line: string])[] = [
  ['#ffcb3d', '#d9930d'],
  ['#fadcbc', '#d9a57a'],
  ['#e0bb95', '#b58a5f'],
  ['#bf8f68', '#8f6240'],
  ['#9b643d', '#6b4024'],
  ['#594539', '#352720'],
];
/**
 * The entry without a tone also colours the faces and the waving hand.
 */
const FACE = SKINS[0];
const DARK = '#5b3a12';
const TEAR = '#4fb3f6';
const PARTY = ['#f0476b', '#3fa7f5', '#47c97e', '#f9a826', '#9a6bf0'];

function thumbUp([fill, line]: readonly string[]): Layer[] {
  const skin = { fill, line };
  // Bars 12 high stand 10.5 apart, so neighbours overlap by 1.5 and no gap shows. Each lies one
  // unit further left than the one above.
  const fingers = [0, 1, 2, 3].map((at) => bar(60 - at, 50 + 10.5 * at, 34, 12, skin));
  const thumb = bar(46, 32, 15, 42, { ...skin, turn: 14 });
  // The palm comes last and so lies beneath fingers and thumb. All turn about the lower left, and
  // each motion ends on its first value, so the loop has no jump.
  return [
    [[...fingers, thumb, bar(42, 64, 30, 44, skin, 12)], { about: [30, 88], turn: [8, -12, 8], size: [94, 104, 94] }],
  ];
}

/**
 * The palm is drawn twice: the outlined one at the bottom, the one without a line on top. The
 * upper one hides the finger lines that run into the palm, while the outer edge keeps its line.
 */
const openHand = ([fill, line]: readonly string[]) => {
  const skin = { fill, line };
  return [
    bar(50, 66, 40, 40, { fill }, 15),
    bar(27, 60, 12, 34, { ...skin, turn: -38 }),
    bar(35, 36, 11, 42, { ...skin, turn: -9 }),
    bar(46, 31, 11, 46, { ...skin, turn: -3 }),
    bar(57, 33, 11, 44, { ...skin, turn: 4 }),
    bar(67, 40, 10, 38, { ...skin, turn: 11 }),
    bar(50, 66, 40, 40, skin, 15),
  ];
};

/**
 * Both hands turn about the same low point in opposite ways, and the negative width mirrors the
 * first. Five values fall 15 frames apart, so the hands are closest at frames 15 and 45, just when
 * the sparks are at full opacity. A steady size is still given twice, because the spacing divides
 * by the number of values less one. The plain `[72, 72]` is two moments at 72 per cent, not a
 * width and a height.
 */
function clap(skin: readonly string[]): Layer[] {
  const spark = (x: number, y: number, turn: number) => bar(x, y, 4, 12, { fill: '#f9a826', turn });
  return [
    [[spark(50, 10, 0), spark(34, 14, -28), spark(66, 14, 28)], { opacity: [0, 100, 0, 100, 0] }],
    [
      openHand(skin),
      {
        about: [50, 100],
        turn: [30, 8, 30, 8, 30],
        size: [
          [-72, 72],
          [-72, 72],
        ],
        shift: [
          [10, -4],
          [4, -4],
          [10, -4],
          [4, -4],
          [10, -4],
        ],
      },
    ],
    [
      openHand(skin),
      {
        about: [50, 100],
        turn: [-30, -8, -30, -8, -30],
        size: [72, 72],
        shift: [
          [-10, -4],
          [-4, -4],
          [-10, -4],
          [-4, -4],
          [-10, -4],
        ],
      },
    ],
  ];
}

function fist([fill, line]: readonly string[]): Layer[] {
  const skin = { fill, line };
  // Centres run from 33.5 to 66.5, so the row is centred on 50; bars 12 wide and 11 apart overlap
  // by one.
  const fingers = [0, 1, 2, 3].map((at) => bar(33.5 + 11 * at, 38, 12, 30, skin));
  // The slanted thumb is first and so crosses over the fingers. The fist is largest at the middle
  // of the loop, when it is also highest.
  return [
    [
      [
        bar(46, 58, 36, 13, { ...skin, turn: -14 }),
        ...fingers,
        bar(50, 54, 46, 42, skin, 13),
        bar(50, 82, 28, 32, skin, 6),
      ],
      {
        shift: [
          [0, 6],
          [0, -6],
          [0, 6],
        ],
        size: [94, 104, 94],
      },
    ],
  ];
}

const wave = (): Layer[] => [[openHand(FACE), { about: [50, 88], turn: [-16, 16, -16, 16, -16] }]];

/**
 * Every handle lies in the centre, which pulls the four sides inwards and leaves sharp tips.
 */
const star = (x: number, y: number, r: number, fill: string) =>
  curve(
    [
      [
        [x, y - r],
        [x, y],
        [x, y],
      ],
      [
        [x + r, y],
        [x, y],
        [x, y],
      ],
      [
        [x, y + r],
        [x, y],
        [x, y],
      ],
      [
        [x - r, y],
        [x, y],
        [x, y],
      ],
    ],
    { fill },
  );

/**
 * The size peaks at 110 and again at 108, two beats in a loop, while the stars are faintest
 * halfway through.
 */
const heart = (): Layer[] => [
  [[star(80, 22, 13, '#ffd54a'), star(20, 74, 10, '#ffd54a')], { opacity: [100, 20, 100], size: [100, 88, 100] }],
  [
    [
      oval(35, 36, 14, 9, { fill: '#ffb3cf', turn: -35 }),
      curve(
        [
          [
            [50, 86],
            [62, 78],
            [38, 78],
          ],
          [
            [13, 40],
            [13, 58],
            [13, 20],
          ],
          [
            [50, 30],
            [42, 14],
            [58, 14],
          ],
          [
            [87, 40],
            [87, 20],
            [87, 58],
          ],
        ],
        { fill: '#f5558f' },
      ),
    ],
    { size: [92, 110, 96, 108, 92] },
  ],
];

const flame = (scale: number, fill: string) => {
  // Scales towards the foot at [50, 92], so flames of any size stand on the same spot: at 0.5 the
  // tip [44, 8] lands on [47, 50].
  const at = (x: number, y: number) => [50 + (x - 50) * scale, 92 + (y - 92) * scale] as const;
  return curve(
    [
      [at(50, 92), at(74, 92), at(26, 92)],
      [at(22, 62), at(20, 80), at(24, 46)],
      [at(44, 8), at(44, 30), at(62, 18)],
      [at(66, 42), at(64, 30), at(70, 38)],
      [at(72, 32), at(72, 36), at(80, 44)],
      [at(79, 64), at(80, 54), at(78, 80)],
    ],
    { fill },
  );
};

/**
 * The small flame is the first layer and lies on top. It is tallest halfway through, just when the
 * large one is lowest.
 */
const fire = (): Layer[] => [
  [
    [flame(0.5, '#ffe27a')],
    {
      about: [50, 92],
      size: [
        [100, 92],
        [90, 112],
        [100, 92],
      ],
    },
  ],
  [
    [flame(1, '#f9712e')],
    {
      about: [50, 92],
      size: [
        [96, 100],
        [102, 92],
        [96, 100],
      ],
      turn: [-3, 4, -3],
    },
  ],
];

/**
 * Must come last wherever it is used, or it covers the features.
 */
const face = () => oval(50, 50, 84, 84, { fill: FACE[0], line: FACE[1] });
/**
 * The top point has no handle before it and only a short one after, which keeps the tip pointed.
 * The drop reaches about 10 units above and below y.
 */
const drop = (x: number, y: number) =>
  curve(
    [
      [[x, y - 10], undefined, [x + 3, y - 4]],
      [
        [x + 7, y + 4],
        [x + 7, y],
        [x + 7, y + 12],
      ],
      [
        [x - 7, y + 4],
        [x - 7, y + 12],
        [x - 7, y],
      ],
    ],
    { fill: TEAR },
  );
/**
 * Here `width` is half the span, and a positive `rise` bends the line upwards. The curve gets to
 * three quarters of the handles' height, so a rise of 12 lifts the middle by 9.
 */
const arc = (x: number, y: number, width: number, rise: number) =>
  curve(
    [
      [[x - width, y], undefined, [x - width / 2, y - rise]],
      [
        [x + width, y],
        [x + width / 2, y - rise],
      ],
    ],
    { line: DARK, width: 4.5 },
  );

/**
 * The tears are layers of their own, so they don't turn with the head. They end away from where
 * they began; fading out over the second half hides the jump back.
 */
const joy = (): Layer[] => [
  [
    [drop(14, 56)],
    {
      shift: [
        [4, -6],
        [-4, 10],
      ],
      opacity: [100, 100, 0],
    },
  ],
  [
    [drop(86, 56)],
    {
      shift: [
        [-4, -6],
        [4, 10],
      ],
      opacity: [100, 100, 0],
    },
  ],
  [
    [
      arc(33, 42, 9, 12),
      arc(67, 42, 9, 12),
      bar(50, 59, 38, 6, { fill: '#ffffff' }, 2),
      curve(
        [
          [
            [26, 56],
            [26, 86],
            [50, 56],
          ],
          [
            [74, 56],
            [50, 56],
            [74, 86],
          ],
        ],
        { fill: DARK },
      ),
      face(),
    ],
    {
      turn: [-9, 9, -9],
      shift: [
        [0, 0],
        [0, 3],
        [0, 0],
        [0, 3],
        [0, 0],
      ],
    },
  ],
];

/**
 * Four values fall 20 frames apart, so eyes and brows stay raised from frame 20 to 40 while the
 * mouth is wide. The face has a layer without motion, and the features move across it.
 */
const wow = (): Layer[] => [
  [[oval(50, 68, 20, 26, { fill: DARK })], { about: [50, 68], size: [60, 115, 110, 60] }],
  [
    [oval(34, 42, 9, 13, { fill: DARK }), oval(66, 42, 9, 13, { fill: DARK })],
    {
      shift: [
        [0, 2],
        [0, -3],
        [0, -3],
        [0, 2],
      ],
    },
  ],
  [
    [arc(33, 28, 8, 6), arc(67, 28, 8, 6)],
    {
      shift: [
        [0, 2],
        [0, -5],
        [0, -5],
        [0, 2],
      ],
    },
  ],
  [[face()]],
];

/**
 * The tear falls 26 units and is gone before it starts again. The upward arc makes a mouth with
 * its corners down, and brows given as bare points come out as straight lines.
 */
const sad = (): Layer[] => [
  [
    [drop(32, 62)],
    {
      shift: [
        [0, -4],
        [0, 22],
      ],
      opacity: [100, 100, 0],
    },
  ],
  [
    [
      arc(50, 74, 13, 12),
      oval(34, 48, 9, 12, { fill: DARK }),
      oval(66, 48, 9, 12, { fill: DARK }),
      curve([[[24, 36]], [[40, 30]]], { line: DARK, width: 4 }),
      curve([[[76, 36]], [[60, 30]]], { line: DARK, width: 4 }),
      face(),
    ],
    { turn: [-4, 4, -4] },
  ],
];

const party = (): Layer[] => [
  ...PARTY.map((fill, at): Layer => {
    // The five pieces fly at 12, 29, 46, 63 and 80 degrees, by turns 54 and 36 units far.
    const angle = ((12 + at * 17) * Math.PI) / 180;
    const way = at % 2 ? 36 : 54;
    // The sine is negated because y grows downwards: the first piece ends about 53 to the right
    // and 11 up. It covers 80 per cent of that in the first half of the loop, then slows and
    // fades.
    const [x, y] = [Math.cos(angle) * way, -Math.sin(angle) * way];
    const piece = at % 2 ? oval(44, 52, 9, 9, { fill }) : bar(44, 52, 6, 13, { fill, turn: at * 40 }, 2);
    return [
      [piece],
      {
        about: [44, 52],
        shift: [
          [0, 0],
          [x * 0.8, y * 0.8],
          [x, y],
        ],
        turn: [0, 140],
        opacity: [100, 100, 0],
      },
    ];
  }),
  [
    [
      curve([[[24, 66]], [[42, 78]]], { line: '#f0476b', width: 5 }),
      curve(
        [
          [[10, 94]],
          [[30, 42], undefined, [44, 44]],
          [
            [60, 70],
            [58, 56],
          ],
        ],
        { fill: '#f9c23c', line: '#d9930d' },
      ),
    ],
    { about: [10, 94], turn: [4, -6, 4], size: [100, 94, 100] },
  ],
];

/**
 * Only these are drawn in the sender's tone; the makers in PLAIN take no skin at all.
 */
const TONED: Record<string, (skin: readonly string[]) => Layer[]> = { '👍': thumbUp, '👏': clap, '✊': fist };
const PLAIN: Record<string, () => Layer[]> = {
  '👋': wave,
  '💖': heart,
  '🔥': fire,
  '😂': joy,
  '😮': wow,
  '🎉': party,
  '😢': sad,
};

/**
 * Finished JSON by emoji and tone index. It is never emptied, but only emoji from the two tables
 * get in.
 */
const made = new Map<string, string>();

/** For an emoji without its skin tone; null where only the letter exists. */
export function reactionLottie(emoji: string, tone: string): string | null {
  // Emoji without toned drawings use 0, so that one picture serves all tones. For the others the
  // index must lie within SKINS, since the maker takes the pair apart at once.
  const index = TONED[emoji] ? skinToneIndex(tone) : 0;
  const key = `${emoji}${index}`;
  const known = made.get(key);
  if (known) return known;
  const layers = TONED[emoji]?.(SKINS[index]) ?? PLAIN[emoji]?.();
  // Nothing is stored for an unknown emoji such as 👎; each call finds that out anew, and Float
  // then draws the emoji as text.
  if (!layers) return null;
  const picture = lottie(layers);
  made.set(key, picture);
  return picture;
}
