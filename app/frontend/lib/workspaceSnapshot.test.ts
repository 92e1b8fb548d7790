import { expect, test, vi } from 'vitest';
import { createEngine } from '../../../host/engine/createEngine';
import { applyWorkspaceSnapshot, restoreOverlays } from './workspaceSnapshot';

test.each([
  [0, undefined],
  [1, undefined],
  [2, '/textures/Background_TransparencyPattern.avif'],
  [7, '/textures/Background_Blueprint.avif'],
])('a background of type %i is drawn with %s', (type, file) => {
  // Both methods write to one list, so the comparison also proves the order: the texture is loaded
  // before the background that uses it is set.
  const calls: unknown[] = [];
  const engine = {
    getBundledTexturesPath: () => '/textures',
    loadBackgroundTexture: (...call: unknown[]) => calls.push(call),
    setBackground: (...call: unknown[]) => calls.push(call),
  };
  applyWorkspaceSnapshot(engine, { background: { type, r: 0.1, g: 0.2, b: 0.3 } });
  expect(calls).toEqual([...(file ? [[type, file]] : []), [type, 0.1, 0.2, 0.3]]);
});

test('an artboard keeps what its snapshot lacks, and a custom size needs both sides', () => {
  const engine = createEngine();
  engine.setArtboardShowBorder(0);
  engine.setArtboardPosition!(7, 8);
  const size = vi.spyOn(engine, 'setArtboardCustomSizeCm');
  // Each gap tests a rule: width 0 blocks the custom size despite height 5, x of NaN discards y as
  // well, and the missing border flag leaves the border off.
  const artboard = { preset: 99, widthCm: 0, heightCm: 5, enabled: true, confineGrid: false, x: Number.NaN, y: 1 };
  applyWorkspaceSnapshot(engine, { artboard });
  expect(size).not.toHaveBeenCalled();
  const state = JSON.parse(engine.getWorkspaceStateJson!()).artboard;
  expect(state).toMatchObject({ preset: 99, enabled: true, showBorder: false, x: 7, y: 8 });
});

test('a drawing without guide hides the one before, and the puck knows', () => {
  const engine = createEngine();
  const { guide } = JSON.parse(engine.getOverlaysStateJson!());
  // Visible comes first, so that the second round has a shown guide to hide.
  for (const visible of [true, false]) {
    restoreOverlays(engine, { guide: { ...guide, visible } });
    expect(engine.guideIsVisible!()).toBe(Number(visible));
  }
});
