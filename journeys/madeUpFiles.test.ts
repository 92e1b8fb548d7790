/*
 * Builds small files whose content is costly or impossible to show and drops them one after
 * another on the same page. Each entry in the table holds only the parts that matter, and bytesOf
 * fills in the rest of the file. A refused file must give its message; any other must open with
 * the right number of items and take one more stroke. As the page is never reloaded, a file that
 * blocks it also stops the entries after it.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { button, draw, itemsOf, showEngines, slideIn, test } from './visit.ts';

const { raw } = String;
const text = (html: string, more = {}) => ({ kind: 'text', html, x: 20, y: 200, fontSize: 24, ...more });
/**
 * Eight clip paths, each with ten rectangles that are clipped by the path before. Followed from c7
 * down to c0, that makes 10 to the power of 8 rectangles. c0 points to c-1, which does not exist,
 * so the chain ends there.
 */
const clips = Array.from(
  { length: 8 },
  (_, of) =>
    `<clipPath id="c${of}">${`<rect width="9" height="9" clip-path="url(#c${of - 1})"/>`.repeat(10)}</clipPath>`,
).join('');
const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${clips}<rect width="9" height="9" clip-path="url(#c7)"/></svg>`;
/**
 * The group holds 99 circles and is shown once itself and 190 times by reference: 191 times 99 is
 * 18,909 circles in one image. The table uses the image for 1,000 items, which makes about 18.9
 * million.
 */
const many = `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="300"><g id="a">${'<circle r="99"/>'.repeat(99)}</g>${'<use href="#a"/>'.repeat(190)}</svg>`;
const guide = { visible: true, originX: 9, originY: 9, rotation: 0, viewScale: 1, sectorStart: 0, sectorEnd: 9 };

/** Each stands for a kind of small file that once held up the page for half a minute or for good. */
const FILES: Record<string, { items?: object[]; document?: object; images?: object; refused?: true }> = {
  'Clips in clips': {
    items: [{ kind: 'image', src: 'a.svg', x: 20, y: 200, width: 300, height: 300 }],
    images: { 'a.svg': btoa(svg) },
  },
  'A thousand shapes a thousand times over': {
    items: Array.from({ length: 1000 }, () => ({
      kind: 'image',
      src: 'a.svg',
      x: 20,
      y: 200,
      width: 300,
      height: 300,
    })),
    images: { 'a.svg': btoa(many) },
  },
  'A view far away': { document: { viewport: { panX: 6e18, panY: 6e18, zoom: 1, rotation: 0 } } },
  'A guide as large as a country': {
    document: {
      overlays: { guide: { ...guide, radius1: 2.8e6, radius2: 2.8e6, showCircle1: true, showCircle2: true } },
    },
  },
  'Formulas without an end': {
    items: [text(`$${'x+'.repeat(4e5)}$`), text(raw`$\def\a{\text{${'a'.repeat(4000)}}}${raw`\a `.repeat(300)}$`)],
  },
  'Letters like mountains': { items: [text('$x^2$', { fontSize: 1e8, x: -2e7, y: -9e7 })] },
  'Letters like dust': { items: [text('dust '.repeat(2e4), { fontSize: 0.001 })] },
  'A line to and fro': {
    items: [{ points: Array.from({ length: 5000 }, (_, at) => ({ x: at % 2 ? 20 : 390, y: 200 + at / 20, p: 0.5 })) }],
  },
  [`A name ${'and more '.repeat(3e5)}`]: {},
  'A line out of the world': { items: [{ points: [{ x: 1e12, y: 0 }] }], refused: true },
};

/**
 * Puts a short binary head before the JSON. Its characters all lie below 128, so each becomes one
 * byte when File encodes the text as UTF-8. The items are JSON text inside the JSON and so are
 * encoded twice.
 */
const bytesOf = (name: string, { items = [], document = {}, images = {} }: (typeof FILES)[string]) =>
  `VYNDRAW1\x01\0\0\0\x01\0\0\0${JSON.stringify({
    format: 'vyn',
    version: 1,
    meta: { name },
    document: { ...document, itemsPayloadJson: JSON.stringify(items) },
    assets: { images },
  })}`;

/**
 * Sends a made-up drop event to the window, as no real file can be dragged in from outside the
 * page.
 */
const drop = (page: Page, file: string) =>
  page.evaluate((content) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File([content], 'a.vyn'));
    window.dispatchEvent(new DragEvent('drop', { dataTransfer, cancelable: true }));
  }, file);

test('a file made to end the page is shown or refused in words, and one draws on', async ({ page, context }) => {
  await showEngines(context);
  await page.goto('/');
  await slideIn(page);
  for (const [name, file] of Object.entries(FILES)) {
    // One name is about 2.7 million characters long. The first 20 are enough to find its button,
    // since a role's name also matches in part, and they keep failure messages short.
    const message = name.slice(0, 20);
    await drop(page, bytesOf(name, file));
    if (file.refused) {
      await page.getByText('This drawing holds more than the canvas can bear.').waitFor();
      continue;
    }
    await page.getByRole('button', { name: message }).first().click();
    await button(page, 'Close').waitFor({ state: 'detached' });
    await expect.poll(async () => (await itemsOf(page)).length, { message }).toBe(file.items?.length ?? 0);
    await draw(page, [
      [60, 500],
      [350, 560],
    ]);
    // The new stroke must add exactly one item: after the file with 1,000 images the count goes
    // from 1,000 to 1,001. This shows that the page still answers once the content is open.
    await expect.poll(async () => (await itemsOf(page)).length, { message }).toBe((file.items?.length ?? 0) + 1);
  }
});
