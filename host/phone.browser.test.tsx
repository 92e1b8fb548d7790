/*
 * Tries the phone's modules in a browser, reached through `NativeModules`: scaling pictures,
 * picking files, signing in and hiding the start picture, with the keyboard's height besides.
 * Where a call waits for the user, the test keeps its promise, plays the user's part and then
 * awaits the result.
 */
import { NativeModules } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { VynFs, VynSystemModule } from '#/native-package/moduleTypes';
import { CACHE, readFile, writeFile } from './files';
import { getKeyboardHeight } from './keyboard';

const { VynFs: fs, VynSystemModule: system } = NativeModules as { VynFs: VynFs; VynSystemModule: VynSystemModule };

async function picture(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return canvas.convertToBlob();
}

test('pictures are scaled down, never up, and encoded as asked', async () => {
  writeFile(`${CACHE}in.png`, new Uint8Array(await (await picture(300, 100)).arrayBuffer()));
  // The longer side sets the scale: a limit of 150 halves 300 × 100. With a limit of 1 the height
  // would round to 0, and is held at 1. A limit of 0, or one above the longer side, changes
  // nothing.
  const cases = [
    { format: 'webp', maxDim: 150, size: [150, 50] },
    { format: 'jpeg', maxDim: 1, size: [1, 1] },
    { format: 'png', maxDim: 0, size: [300, 100] },
    { format: 'png', maxDim: 500, size: [300, 100] },
  ];
  for (const { format, maxDim, size } of cases) {
    const out = `${CACHE}out.${format}`;
    expect(await fs.transcodeImage(`${CACHE}in.png`, out, format, 80, maxDim)).toBe(true);
    const { width, height } = await createImageBitmap(new Blob([readFile(out) as BlobPart]));
    expect([width, height], format).toEqual(size);
  }
  // An unknown format and a missing source both give null, and neither may leave a file at the
  // target path.
  expect(await fs.transcodeImage(`${CACHE}in.png`, `${CACHE}x`, 'nonsense', 80, 0)).toBeNull();
  expect(await fs.transcodeImage(`${CACHE}none.png`, `${CACHE}x`, 'png', 80, 0)).toBeNull();
  expect(readFile(`${CACHE}x`)).toBeNull();
});

test('picked files are copied where the script can read them', async () => {
  const chooser = () => document.querySelector<HTMLInputElement>('input[type=file]')!;
  const picked = system.pickImages(true);
  const file = new File([await picture(12, 8)], 'a b.png', { type: 'image/png' });
  // Two files of the same name: each is read back by its own uri below, so a copy that overwrote
  // the other would show.
  await userEvent.upload(chooser(), [file, new File(['no picture'], 'a b.png', { type: 'image/png' })]);
  const [good, broken] = await picked;
  expect(good).toMatchObject({ name: 'a b.png', width: 12, height: 8 });
  expect(broken).toMatchObject({ name: 'a b.png', width: 0, height: 0 });
  expect((await fs.info(good.uri)).size).toBe(file.size);
  expect(await fs.read(broken.uri, false)).toBe('no picture');

  const cancelled = system.pickDocuments(['*/*'], false);
  // Closing the chooser without a choice resolves with an empty list and doesn't reject.
  chooser().dispatchEvent(new Event('cancel'));
  expect(await cancelled).toEqual([]);
});

test('the keyboard stays up while a text field keeps the focus', async () => {
  document.body.innerHTML = '<input id="a"><input id="b"><button>c</button>';
  const focus = (selector: string) => document.querySelector<HTMLElement>(selector)!.focus();
  focus('#a');
  window.vynPhone.keyboard(300);
  focus('#b');
  // Between two fields the focus is lost for a moment. The pause gives a mistaken closing time to
  // happen before the height is read.
  await new Promise((later) => setTimeout(later, 20));
  expect(getKeyboardHeight()).toBe(300);
  focus('button');
  await expect.poll(() => getKeyboardHeight()).toBe(0);
});

test('the sign-in form gives a token for who filled it in; closing it cancels', async () => {
  const { auth } = NativeModules;
  const signIn = auth.authorize({});
  await page.getByLabelText('Name').fill('Zoë');
  await page.getByLabelText('E-mail').fill('zoe@example.org');
  await userEvent.keyboard('{Enter}');
  const { idToken } = await signIn;
  // The token's middle part is in base64url, while `atob` wants `+` and `/`. Its bytes are then
  // decoded as UTF-8, or the "ë" would come out as two characters.
  const payload = idToken.split('.')[1].replaceAll('-', '+').replaceAll('_', '/');
  const person = JSON.parse(new TextDecoder().decode(Uint8Array.from(atob(payload), (char) => char.charCodeAt(0))));
  expect(person).toEqual({ sub: 'zoe@example.org', name: 'Zoë', email: 'zoe@example.org' });

  // The expectation is attached before Escape is pressed, so the rejection has a handler when it
  // comes.
  const cancelled = expect(auth.authorize({})).rejects.toMatchObject({ code: 'authorization_cancelled' });
  await userEvent.keyboard('{Escape}');
  await cancelled;
});

test('the start picture goes, and asking again settles too', async () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="splash"></div>');
  await NativeModules.VynSplashScreen.hide({ policy: 'finish' });
  expect(document.getElementById('splash')).toBeNull();
  // The element is gone by now, so `hide` returns at its first check and doesn't wait for a fade.
  await NativeModules.VynSplashScreen.hide({});
});
