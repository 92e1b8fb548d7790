/*
 * Drives the whole menu bar in a real browser, with a fake engine and a fake hub behind it. The
 * tests click through the menus and then check the calls on the fakes and the contents of the
 * stores. Drawing and room stores are shared by the module, so they are emptied before each test,
 * and a test enters a room by setting the room state itself.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Toaster } from '#/components/ui/app/Toast';
import { PortalHost } from '#/components/ui/Portal';
import type { CollabHub } from '#/lib/collab/hub';
import { attachVynStoreKv, EngineProvider, useEngine, type VynEngine } from '#/native-package';
import { CollabContext } from '#/state/collab/CollabProvider';
import type { CollabClient } from '#/state/collab/collabClient';
import { collabStore } from '#/state/collab/collabStore';
import { activeDrawing, drawingStore } from '#/state/drawingStore';
import { AuthProvider } from '#/state/session/AuthContext';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { MenuDropdown } from './MenuDropdown';
import { byActivity } from './PeoplePill';

/**
 * Stands for clearing the local canvas; its call count shows whether a reset took place here.
 */
const clear = vi.fn();
/**
 * Both calls succeed unless a test makes one fail.
 */
const hub = { clearCanvas: vi.fn(async () => {}), updateDrawingName: vi.fn(async () => {}) };
/**
 * Here 'me' is flagged as host. Tests that need a guest change the room's hostId and leave this
 * flag as it is.
 */
const participants = ['me', 'b', 'c'].map((userId) => ({
  userId,
  displayName: `Person ${userId}`,
  avatarUrl: null,
  isHost: userId === 'me',
  isHandRaised: false,
  isMuted: true,
  isVideoOn: false,
}));
const room = { isInRoom: true, roomId: 'r', localUserId: 'me', hostId: 'me', participants };

/**
 * Puts the fake engine into the provider during render. It stands before the menu in the tree, so
 * the engine is set by the time the menu renders.
 */
function Holder() {
  useEngine().setEngine({ clear } as Partial<VynEngine> as VynEngine);
  return null;
}

/**
 * The given props come last and so replace the default share handler.
 */
const show = (props: Partial<Parameters<typeof MenuDropdown>[0]> = {}) =>
  render(
    <StyleProvider config={appStyleConfig}>
      <EngineProvider>
        <Holder />
        <CollabContext value={{ hub: hub as Partial<CollabHub> } as CollabClient}>
          <AuthProvider>
            <PortalHost>
              <MenuDropdown onShareVyn={() => {}} {...props} />
              <Toaster />
            </PortalHost>
          </AuthProvider>
        </CollabContext>
      </EngineProvider>
    </StyleProvider>,
  );

/**
 * The exact match matters: 'Reset' would otherwise also find 'Confirm reset'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

// Runs once, before the first render. Each key reads as absent, so no test starts from stored
// values.
attachVynStoreKv({ kvGet: async () => null });

beforeEach(() => {
  // Clears the recorded calls, so that the counts in a test start at zero.
  vi.clearAllMocks();
  drawingStore.set('list', []);
  drawingStore.set('activeId', '');
  collabStore.setState({ isInRoom: false, roomId: null, hostId: null, participants: [] });
});

/**
 * The menu entry does not reset by itself; a second button has to confirm it.
 */
async function reset() {
  await button('Menu').click();
  await button('Reset').click();
  await button('Confirm reset').click();
}

// Alone, the local canvas is cleared without the hub. In a room the hub comes first, and its
// failure must leave the local canvas as it was.
test('a room is reset for everyone or not at all', async () => {
  await show();
  await reset();
  expect(clear).toHaveBeenCalledOnce();
  expect(hub.clearCanvas).not.toHaveBeenCalled();

  collabStore.setState(room);
  hub.clearCanvas.mockRejectedValueOnce(new Error('offline'));
  await reset();
  await expect.element(page.getByText("Couldn't reset the canvas")).toBeVisible();
  // Still the one call from before the room: the refused reset did not clear anything here.
  expect(clear).toHaveBeenCalledOnce();
  await reset();
  // Polled because the local clearing waits for the hub's promise.
  await expect.poll(() => clear.mock.calls.length).toBe(2);
});

test('a name starts a drawing where none is open, and reaches the room from its host only', async () => {
  await show();
  const rename = async (name: string) => {
    await button('Menu').click();
    await button('Rename').click();
    await userEvent.fill(page.getByRole('textbox'), name);
    await userEvent.keyboard('{Enter}');
    // The next step starts when the field is gone, so two renames cannot overlap.
    await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
  };
  // The spaces around the name are trimmed, and a drawing is created since none is open.
  await rename(' Sketch ');
  await expect.poll(() => activeDrawing()?.name).toBe('Sketch');
  await expect.element(page.getByText('Saved just now')).toBeVisible();

  // As a guest: the new name stays local and is not sent to the hub.
  collabStore.setState({ ...room, hostId: 'b' });
  await rename('Maths');
  await expect.poll(() => activeDrawing()?.name).toBe('Maths');
  collabStore.setState(room);
  // A name of spaces alone falls back to 'Untitled'.
  await rename('  ');
  await expect.poll(() => activeDrawing()?.name).toBe('Untitled');
  // The three renames worked on one drawing and did not add others.
  expect(drawingStore.get('list')).toHaveLength(1);
  // Three names were given, but the hub got just the one set while the local user was host, along
  // with the drawing's id.
  expect(hub.updateDrawingName.mock.calls).toEqual([['Untitled', activeDrawing()!.id]]);
});

test('a chosen language is still chosen when the menu opens again', async () => {
  const onAction = vi.fn();
  await show({ onAction });
  await button('Menu').click();
  await button('English').click();
  await button('Français').click();
  // Unfolding the list reports nothing; the pick reports once, with the code and not the label.
  expect(onAction.mock.calls).toEqual([['language', 'fr']]);
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Rename')).not.toBeInTheDocument();
  await button('Menu').click();
  // The list is still unfolded, so the label is there twice and the first one is taken.
  await expect.element(button('Français').first()).toBeVisible();
});

// Covers two separate limits: the follow lock, which also holds outside a room, and the guest
// role, which blocks Reset but not Rename.
test('who follows another changes nothing, and a guest of a room does not reset it', async () => {
  const props = { onOpenSettings: () => {}, onToggleLayers: () => {} };
  const { unmount } = await show({ ...props, followLock: true });
  for (const name of ['Import', 'Export', 'Share drawing']) await expect.element(button(name)).toBeDisabled();
  await button('More').click();
  await expect.element(button('Layers')).toBeDisabled();
  // The click itself is the check: it would time out on a disabled row. It also closes More before
  // the main menu opens.
  await button('Settings').click();
  await button('Menu').click();
  for (const name of ['Rename', 'Reset']) await expect.element(button(name)).toBeDisabled();
  await expect.element(button('Help')).toBeEnabled();
  // The second render would otherwise put another 'Menu' button on the page, and the name would
  // match both.
  await unmount();

  collabStore.setState({ ...room, hostId: 'b' });
  await show();
  await button('Menu').click();
  await expect.element(button('Rename')).toBeEnabled();
  await expect.element(button('Reset')).toBeDisabled();
});

test('the people of a room come in the order of their activity, oneself before equals', () => {
  const order = (activityAt: Record<string, number>, localUserId: string) =>
    byActivity({ ...collabStore.getState(), participants, activityAt, localUserId })
      .map(({ userId }) => userId)
      .join(' ');
  // Only c has been active, so c leads. The other two are equal, and b goes before me because b is
  // the local user here.
  expect(order({ c: 5 }, 'b')).toBe('c b me');
  // Activity outranks being local: me with 9 comes before c with 5, and b without activity is
  // last.
  expect(order({ c: 5, me: 9 }, 'b')).toBe('me c b');
});
