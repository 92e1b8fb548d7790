/*
 * Two people, each in a browser context of their own, join one live session with made-up cameras
 * and microphones, and each page is asked what reaches it. `visit` signs a person in and leaves
 * them at the collab tool, having first arranged that the page's WebRTC connections are collected.
 * `received` adds up the statistics of those connections. The test compares these sums before and
 * after a camera or the right to speak changes hands, so it relies on media that arrived, not only
 * on what the buttons say.
 */
import type { Browser, Page } from 'playwright';
import { expect, inject } from 'vitest';
import { button, openBrowser, pickTool, signIn, test } from './visit.ts';

/** Devices that hum and show a clock. */
const DEVICES = [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  '--autoplay-policy=no-user-gesture-required',
  // A machine may have no other network.
  '--allow-loopback-in-peer-connection',
];

async function visit(browser: Browser, name: string): Promise<Page> {
  const context = await browser.newContext({ baseURL: inject('address'), viewport: { width: 412, height: 915 } });
  // The page's connections, to ask them what arrives.
  await context.addInitScript(() => {
    const connections: RTCPeerConnection[] = [];
    // The window holds the same array that the constructor below fills, so `received` also finds
    // connections made later.
    Object.assign(window, { connections });
    // The `extends` clause is evaluated before the assignment, so it still means the browser's own
    // class.
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        connections.push(this);
      }
    };
  });
  // The page must come after the init script: scripts added to a context run in a page before its
  // own code, and a connection made earlier would not be collected.
  const page = await context.newPage();
  await signIn(page, name);
  await pickTool(page, 'collab');
  return page;
}

/** How loud the voices are that arrive, and how many pictures came. */
const received = (page: Page) =>
  page.evaluate(async () => {
    const { connections } = window as unknown as { connections: RTCPeerConnection[] };
    const reports = await Promise.all(connections.map((connection) => connection.getStats()));
    const streams = reports.flatMap((report) => [...report.values()]).filter(({ type }) => type === 'inbound-rtp');
    // Audio streams have no `framesDecoded` and video streams may lack `totalAudioEnergy`, so a
    // missing field counts as 0. One stream with an energy of 0.2 and one with 30 frames give a
    // sound of 0.2 and 30 pictures.
    const sum = (field: string) => streams.reduce((total, stream) => total + (stream[field] ?? 0), 0);
    return { sound: sum('totalAudioEnergy'), pictures: sum('framesDecoded') };
  });

test('two people hear and see each other, also after the camera was off', async () => {
  const browser = await openBrowser(...DEVICES);
  try {
    const host = await visit(browser, 'Uma');
    await button(host, 'Start session').click();
    await host.getByPlaceholder('Drawing name').fill('Waves');
    await button(host, 'Save and go live').click();
    // The anchors let only an element match whose whole text is six characters long, so a sentence
    // with a code in it is passed over.
    const code = await host.getByText(/^[A-Z2-9]{6}$/).textContent();
    await button(host, 'Close panel').click();
    await button(host, 'Turn camera on').click();

    const guest = await visit(browser, 'Vic');
    await guest.getByPlaceholder('Invite code').fill(code!);
    await button(guest, 'Join').click();
    // A few pictures more are asked for, not just one: after 50, the first count that passes is
    // 54.
    const seesMore = async (pictures: number, message: string) =>
      expect.poll(async () => (await received(guest)).pictures, { message }).toBeGreaterThan(pictures + 3);
    await seesMore(0, 'the camera was on before');
    await host.getByRole('slider', { name: 'Slide to unmute' }).press('End');
    await expect.poll(async () => (await received(guest)).sound).toBeGreaterThan(0);

    await button(host, 'Turn camera off').click();
    await guest.getByTestId('class-video-float').waitFor({ state: 'hidden' });
    // Counted only once the guest's video has gone from the screen; otherwise pictures from before
    // the switch could pass for new ones.
    const { pictures } = await received(guest);
    await button(host, 'Turn camera on').click();
    await seesMore(pictures, 'the camera is on again');

    // The floor goes to whoever slides, and comes back.
    await guest.getByRole('slider', { name: 'Slide to speak' }).press('End');
    await expect.poll(async () => (await received(host)).sound).toBeGreaterThan(0);
    await guest.getByRole('slider', { name: 'Speaking' }).press('Home');
    await guest.getByRole('slider', { name: 'Slide to speak' }).waitFor();
  } finally {
    // This browser comes from no fixture, so it is closed here, with both contexts, even when a
    // step above fails.
    await browser.close();
  }
});
