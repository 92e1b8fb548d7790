import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import type { BrowserCommandContext } from 'vitest/node';
import { findChromium } from './tools/chromium.mjs';
import { shared } from './vite.config.ts';

const launchOptions = {
  executablePath: findChromium(),
  args: [
    '--disable-background-networking',
    '--disable-quic',
    // A microphone that hums and a camera that shows a clock.
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    '--autoplay-policy=no-user-gesture-required',
    // A machine may have no other network.
    '--allow-loopback-in-peer-connection',
  ],
};

/** Servers that a test in the browser asks for. */
const commands = {
  openMediaRoom: async ({ project }: BrowserCommandContext, ...userIds: string[]) => {
    const { openMediaRoom } =
      await project.import<typeof import('./server/media/testRoom')>('/server/media/testRoom.ts');
    return openMediaRoom(...userIds);
  },
};

/** A busy machine is slow: a test waits for what must come true, and gives up late. */
const patience = { testTimeout: 300_000, hookTimeout: 300_000, expect: { poll: { timeout: 120_000 } } };

export default defineConfig({
  test: {
    // On a busy machine the first page takes its time.
    browser: { connectTimeout: 300_000 },
    projects: [
      {
        ...shared,
        test: {
          name: 'node',
          ...patience,
          sequence: { groupOrder: 0 },
          include: ['{app,apparatus,host,server,tools}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.browser.test.*'],
          server: { deps: { inline: [/react-native/] } },
        },
      },
      {
        ...shared,
        plugins: [react()],
        test: {
          name: 'browser',
          ...patience,
          sequence: { groupOrder: 1 },
          include: ['{app,host}/**/*.browser.test.{ts,tsx}'],
          setupFiles: ['./host/testSetup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions }),
            commands,
            instances: [{ browser: 'chromium', viewport: { width: 412, height: 915 } }],
          },
        },
      },
      {
        // Whole stories in the built app, against the local server.
        test: {
          name: 'journeys',
          sequence: { groupOrder: 2 },
          include: ['journeys/**/*.test.ts'],
          globalSetup: ['./journeys/globalSetup.ts'],
          ...patience,
        },
      },
    ],
  },
});
