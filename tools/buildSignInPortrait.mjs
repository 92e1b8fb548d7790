/**
 * Draws the portrait on the sign-in screen: somebody at work, in ink lines with scribbled hair, as a mask. Run it after a
 * change: node tools/buildSignInPortrait.mjs
 */
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright';
import { findChromium } from './chromium.mjs';

/** Ink lines through points; `w` is the width of the pen pressed down. */
const lines = [
  // Forehead, nose, lips, chin and jaw.
  {
    w: 7,
    way: [
      [1012, 150],
      [974, 205],
      [962, 262],
      [964, 300],
      [970, 326],
      [950, 364],
      [916, 408],
      [906, 428],
      [920, 446],
      [944, 452],
      [940, 470],
      [924, 486],
      [930, 500],
      [952, 505],
      [934, 512],
      [930, 530],
      [946, 546],
      [940, 572],
      [950, 604],
      [986, 624],
      [1040, 616],
      [1110, 580],
      [1166, 524],
      [1194, 462],
    ],
  },
  // Nostril, corner of the mouth.
  {
    w: 5,
    way: [
      [936, 432],
      [950, 424],
      [960, 436],
      [954, 446],
    ],
  },
  {
    w: 4,
    way: [
      [952, 505],
      [968, 503],
      [980, 508],
    ],
  },
  // Eye: lid, fold, lashes, iris; brow.
  {
    w: 7,
    way: [
      [984, 352],
      [1000, 336],
      [1022, 332],
      [1052, 346],
    ],
  },
  {
    w: 3,
    way: [
      [996, 322],
      [1022, 316],
      [1052, 328],
    ],
  },
  {
    w: 4,
    way: [
      [990, 358],
      [1012, 366],
      [1038, 358],
    ],
  },
  {
    w: 8,
    way: [
      [1000, 338],
      [996, 350],
      [1002, 362],
    ],
  },
  {
    w: 5,
    way: [
      [984, 352],
      [974, 346],
      [966, 344],
    ],
  },
  {
    w: 8,
    way: [
      [974, 292],
      [1004, 274],
      [1040, 274],
      [1076, 290],
    ],
  },
  // Ear.
  {
    w: 5,
    way: [
      [1204, 452],
      [1186, 420],
      [1182, 376],
      [1202, 346],
      [1230, 350],
      [1240, 382],
      [1226, 418],
      [1216, 450],
      [1204, 452],
    ],
  },
  {
    w: 3,
    way: [
      [1200, 372],
      [1218, 366],
      [1224, 386],
      [1208, 408],
      [1210, 428],
    ],
  },
  // Neck and shoulders.
  {
    w: 6,
    way: [
      [1050, 614],
      [1062, 670],
      [1052, 724],
      [1010, 764],
      [940, 792],
      [868, 808],
    ],
  },
  {
    w: 6,
    way: [
      [1258, 488],
      [1268, 560],
      [1290, 640],
      [1346, 706],
      [1440, 748],
      [1530, 792],
      [1600, 870],
    ],
  },
  {
    w: 4,
    way: [
      [1010, 764],
      [1066, 812],
      [1150, 828],
      [1230, 800],
      [1300, 690],
    ],
  },
  {
    w: 3,
    way: [
      [1076, 740],
      [1110, 790],
      [1130, 806],
    ],
  },
];

/** Runs in the page: `lines` in ink, then the hair, which is scribbled. */
function draw(lines) {
  // Only the function's text reaches the page, so everything it uses must be its argument or
  // declared in here. Nothing fills the canvas: what no stroke touches stays transparent, and that
  // makes the mask.
  const canvas = new OffscreenCanvas(1600, 896);
  const pen = canvas.getContext('2d');
  pen.lineCap = 'round';
  // A fixed seed gives the same numbers at every run. All strokes draw from this one sequence, so
  // a call of `random` added or removed changes whatever is drawn after it.
  let seed = 7;
  const random = () => {
    // The first value is 7 × 16807 = 117649. The modulus is prime, so the seed never becomes 0,
    // and the products stay small enough to be exact.
    seed = (seed * 16807) % 2147483647;
    return seed / 2147483647;
  };
  // Evenly spread from −reach to +reach.
  const off = (reach) => (random() - 0.5) * 2 * reach;

  // A Catmull-Rom spline: it passes through every given point, and its direction there comes from
  // the two neighbours. At the ends `at` repeats the outermost point in place of the missing
  // neighbour.
  function curve(points) {
    const at = (i) => points[Math.min(points.length - 1, Math.max(0, i))];
    const out = [];
    for (let i = 0; i < points.length - 1; i++) {
      const [p0, p1, p2, p3] = [at(i - 1), at(i), at(i + 1), at(i + 2)];
      // One step for about 4 units, but at least 4: from 1012 150 to 974 205 it is about 67 units,
      // hence 17 steps.
      const steps = Math.max(4, Math.ceil(Math.hypot(p2[0] - p1[0], p2[1] - p1[1]) / 4));
      for (let k = 0; k < steps; k++) {
        const t = k / steps;
        out.push(
          [0, 1].map(
            (a) =>
              0.5 *
              (2 * p1[a] +
                (p2[a] - p0[a]) * t +
                (2 * p0[a] - 5 * p1[a] + 4 * p2[a] - p3[a]) * t * t +
                (3 * p1[a] - p0[a] - 3 * p2[a] + p3[a]) * t ** 3),
          ),
        );
      }
    }
    // `t` stops short of 1, as the next section begins there; only the very last point has to be
    // added.
    return [...out, points.at(-1)];
  }

  /** Pressed in the middle, light at the ends, never quite even. */
  function ink(points, width) {
    const line = curve(points);
    const beat = random() * 6;
    // A path has one width for its whole length, so each short section is stroked by itself; the
    // round caps close the joints.
    for (let i = 1; i < line.length; i++) {
      const t = i / line.length;
      // 0.35 at the tips and full from about 15 to 85 percent of the way: a pen of 7 starts at
      // about 2.5. The next line takes up to 28 percent off again, in slow waves.
      const press = 0.35 + 0.65 * Math.min(1, Math.sin(Math.PI * t) * 2.2);
      pen.lineWidth = width * press * (0.86 + 0.14 * Math.sin(i / 9 + beat));
      pen.beginPath();
      pen.moveTo(...line[i - 1]);
      pen.lineTo(...line[i]);
      pen.stroke();
    }
  }

  for (const { way, w } of lines) {
    ink(way, w);
    // Searched for once more, lightly, as one does in a sketch.
    if (way.length > 5)
      ink(
        way.map(([x, y]) => [x + off(4), y + off(4)]),
        w * 0.3,
      );
  }

  // Combed back from the hairline into a knot.
  const knot = [1392, 214];
  for (let i = 0; i < 46; i++) {
    const t = i / 45;
    const root = [1004 + 196 * t ** 1.2 + off(6), 168 + 190 * t ** 1.5 + off(8)];
    // Raises the second point of the strand: by 0.35 × 120 = 42 units on the first strand, by
    // nothing on the last.
    const lift = 120 * (1 - t) ** 1.1;
    ink(
      [
        root,
        [1060 + 130 * t + off(8), 108 + 190 * t - lift * 0.35 + off(8)],
        [1200 + 50 * t + off(10), 62 + 240 * t + off(10)],
        [1320 + 10 * t + off(10), 116 + 200 * t + off(12)],
        [knot[0] - 40 + off(16), knot[1] + 10 + 40 * t + off(18)],
      ],
      1.6 + random() * 3,
    );
  }
  const tangle = [];
  for (let i = 0; i < 130; i++) {
    // Somewhat less than half a turn each time, so the line crosses the knot again and again. The
    // square root below spreads the points evenly over the ring between radius 29 and 84.
    const turn = i * 2.5 + off(0.9);
    const radius = 84 * Math.sqrt(0.12 + 0.88 * random());
    tangle.push([knot[0] + 24 + Math.cos(turn) * radius, knot[1] - 10 + Math.sin(turn) * radius * 0.86]);
  }
  ink(tangle, 2.6);
  // From the nape up, and what came loose.
  for (let i = 0; i < 28; i++) {
    const t = i / 27;
    ink(
      [
        [1216 + 54 * t + off(5), 348 + 146 * t + off(8)],
        [1276 + 34 * t + off(8), 330 + 92 * t + off(8)],
        [1362 + off(10), 262 + 34 * t + off(8)],
      ],
      1.6 + random() * 2.4,
    );
  }
  for (const way of [
    [
      [1150, 300],
      [1140, 350],
      [1152, 410],
      [1138, 462],
      [1150, 500],
    ],
    [
      [1196, 350],
      [1172, 420],
      [1186, 490],
      [1160, 552],
      [1176, 590],
    ],
    [
      [1270, 486],
      [1290, 530],
      [1282, 584],
      [1310, 610],
    ],
    [
      [1440, 150],
      [1490, 120],
      [1520, 150],
      [1546, 138],
    ],
    [
      [1450, 260],
      [1494, 286],
      [1490, 330],
      [1524, 352],
    ],
  ]) {
    ink(way, 3);
  }

  // The rough line that everything starts as.
  const rough = [];
  for (let i = 0; i <= 160; i++) {
    const t = i / 160;
    // The `min` ends the loops at five sixths of the way. It also keeps the sine from turning
    // negative, whose broken power would be NaN.
    const loop = 72 * Math.sin(Math.PI * Math.min(1, t * 1.2)) ** 1.6;
    const turn = t * 2 * Math.PI * 7;
    rough.push([872 - 840 * t + Math.sin(turn) * loop, 808 - (1 - Math.cos(turn)) * loop * 0.9 + 24 * Math.sin(3 * t)]);
  }
  ink(rough, 5);

  // What the page hands back has to be serialised, which a blob does not survive; so it travels as
  // base64, cut from the data URL after its comma.
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.9 }).then(
    (blob) =>
      new Promise((resolve) => {
        const reader = new FileReader();
        reader.onload = () => resolve(reader.result.split(',')[1]);
        reader.readAsDataURL(blob);
      }),
  );
}

const browser = await chromium.launch({ executablePath: findChromium() });
// The file is written only once the picture has arrived, so a failure in the page leaves the old
// one; the browser is closed either way.
try {
  const page = await browser.newPage();
  const picture = await page.evaluate(draw, lines);
  const file = new URL('../app/frontend/assets/images/scribble-human-art.webp', import.meta.url);
  writeFileSync(fileURLToPath(file), Buffer.from(picture, 'base64'));
} finally {
  await browser.close();
}
