/*
 * Runs the dialog in a browser, from the system pickers to the media store and back to the caller.
 * The pickers are spied on and given answers, while the picture files are written through VynFs
 * and transcoding is counted and then passed on to the function behind the spy. The store outlives
 * a single test, so it is emptied before each one.
 */
import { NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import { EngineProvider, setVynValue, VynFs } from '#/native-package';
import { MediaProvider } from '#/state/MediaContext';
import { mediaStore, offerNewMediaWith } from '#/state/media/mediaStore';
import { StyleProvider } from '#/styling';
import { ImportDialog } from './ImportDialog';

const SLOT = 'ui:dialogAssets';
const PNG = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

const system = NativeModules.VynSystemModule;
const pickImages = vi.spyOn(system, 'pickImages');
const pickDocuments = vi.spyOn(system, 'pickDocuments');

beforeEach(() => {
  mediaStore.set('media', []);
  mediaStore.set('docs', []);
});

/**
 * Answers a live list: what the dialog reports later is added to it, so a test can check both the
 * calls and their order.
 */
async function openDialog() {
  const calls: string[] = [];
  await render(
    <StyleProvider>
      <EngineProvider>
        <MediaProvider>
          <PortalHost>
            <ImportDialog
              openBind={SLOT}
              onClose={() => calls.push('close')}
              onPickImage={({ uri }) => calls.push(uri)}
            />
          </PortalHost>
        </MediaProvider>
      </EngineProvider>
    </StyleProvider>,
  );
  setVynValue(SLOT, 1);
  return calls;
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('pictures are imported, kept, offered to the room and placed', async () => {
  const offered: string[] = [];
  offerNewMediaWith(async ({ uri }) => offered.push(uri));
  const folder = await VynFs.cacheDirectoryAsync();
  const names = ['first.png', 'second.png'];
  for (const name of names) await VynFs.writeAsStringAsync(folder + name, PNG, { encoding: 'base64' });
  pickImages.mockResolvedValue(names.map((name) => ({ uri: folder + name, name, width: 1, height: 1 })));
  // Large photos together would end the app where memory is short.
  let open = 0;
  const openAtOnce: number[] = [];
  // Taken before the spy goes in; read inside the mock it would be the mock, calling itself
  // without end.
  const { transcodeImage } = NativeModules.VynFs;
  vi.spyOn(NativeModules.VynFs, 'transcodeImage').mockImplementation(async (...args) => {
    open++;
    openAtOnce.push(open);
    const isDone = await transcodeImage(...args);
    open--;
    return isDone;
  });

  const calls = await openDialog();
  await expect.element(page.getByText('No images yet')).toBeVisible();
  await button('Import image').click();
  await expect.element(button('second.png')).toBeVisible();
  await expect.poll(() => offered).toHaveLength(2);
  // Two copies running together would have been counted as 1 and 2.
  expect(openAtOnce).toEqual([1, 1]);
  // Read after both offers have arrived: the store gets a copy's uri before the room is offered
  // it, so these are the copies and not the picked files.
  const kept = mediaStore.get('media').map(({ uri }) => uri);
  for (const uri of kept) expect(uri).toContain('/media/');
  expect(new Set(offered)).toEqual(new Set(kept));

  // The newest is the first.
  await page.getByRole('button', { name: '.png' }).first().click();
  expect(calls).toEqual([kept[1], 'close']);
});

test('documents are listed with size and kind; a cancelled pick changes nothing', async () => {
  await openDialog();
  pickDocuments.mockResolvedValueOnce([]);
  await button('Add').click();
  // The empty documents panel has a button of the same name, and the menu comes after the panels,
  // so the last one is the menu's row.
  await button('Import document').last().click();
  // A pick that brought something would have switched to the documents tab.
  await expect.element(page.getByText('No images yet')).toBeVisible();

  pickDocuments.mockResolvedValue([
    { uri: 'content://a', name: 'Unit.DOCX', size: 2_500_000 },
    { uri: 'content://b', name: 'Notes.pdf', size: 0 },
  ]);
  await button('Add').click();
  await button('Import document').last().click();
  // 2,500,000 / 1024 / 1024 is 2.38, shown with one decimal.
  await expect.element(page.getByText('2.4 MB · DOCX')).toBeVisible();
  await page.getByText('0 B · PDF').click();
  await expect.element(page.getByText('Pages not available yet.').first()).toBeVisible();
});
