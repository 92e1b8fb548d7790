import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { attachVynStoreKv } from '#/native-package';
import { CollabContext } from '#/state/collab/CollabProvider';
import type { CollabClient } from '#/state/collab/collabClient';
import { collabStore } from '#/state/collab/collabStore';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { ClassCard } from './ClassCard';

const client = { ringClass: vi.fn(async () => null) };
const enter = (classKey: string) =>
  collabStore.setState({
    localUserId: 'me',
    hostId: 'me',
    status: 'connected',
    classState: { classKey, subscribers: 2, hostTotal: 2, subscribed: false, title: classKey },
  });

attachVynStoreKv({ kvGet: async () => null });
beforeEach(() => vi.clearAllMocks());

test('each class is called in its own words', async () => {
  enter('BIOLOGY');
  await render(
    <StyleProvider config={appStyleConfig}>
      <CollabContext value={client as Partial<CollabClient> as CollabClient}>
        <ClassCard />
      </CollabContext>
    </StyleProvider>,
  );
  await userEvent.fill(page.getByTestId('ringTitle'), ' Leaves today ');
  await page.getByRole('button', { name: 'Ring the class' }).click();
  expect(client.ringClass).toHaveBeenLastCalledWith('board', 'Leaves today', null);

  enter('PHYSICS');
  await expect.element(page.getByPlaceholder('Title · PHYSICS')).toHaveValue('');
  await page.getByRole('button', { name: 'Ring the class' }).click();
  expect(client.ringClass).toHaveBeenLastCalledWith('board', null, null);
  enter('BIOLOGY');
  await expect.element(page.getByTestId('ringTitle')).toHaveValue(' Leaves today ');
});
