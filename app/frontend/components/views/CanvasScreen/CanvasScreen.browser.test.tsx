import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { PortalHost } from '#/components/ui/Portal';
import { type EngineHolder, EngineProvider, useEngine, VynKeyboardProvider } from '#/native-package';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { CanvasScreen } from './CanvasScreen';

let holder: EngineHolder;
const engine = () => holder.getEngine()!;

function Probe() {
  holder = useEngine();
  return null;
}

beforeEach(async () => {
  await render(
    <StyleProvider config={appStyleConfig}>
      <VynKeyboardProvider>
        <EngineProvider>
          <Probe />
          <PortalHost>
            <CanvasScreen />
          </PortalHost>
        </EngineProvider>
      </VynKeyboardProvider>
    </StyleProvider>,
  );
});
afterEach(cleanup);

const veil = page.getByText('Recovering canvas…');

test('writes on the canvas', async () => {
  await expect.element(veil).not.toBeInTheDocument();
  engine().setToolMode(1);
  await expect.element(page.getByText('Tap to place text')).toBeVisible();
  await userEvent.click(document.querySelector('canvas')!, { position: { x: 100, y: 100 }, force: true });
  await new Promise((r) => setTimeout(r, 1500));
  await page.screenshot({ path: '/tmp/vyn/canvas/t1.png' });
  await userEvent.keyboard('Hello');
  await new Promise((r) => setTimeout(r, 500));
  await page.screenshot({ path: '/tmp/vyn/canvas/t2.png' });
  console.log(engine().getAllStrokesPayload!());
});
