/** How all apparatus is drawn, on every canvas of this device. */
import type { VynEngine } from '#/native-package';
import { labApply, reportFailure } from './edits';
import { labItemIds } from './registry';
import {
  applyLabsSettings,
  forgetRenders,
  type LabStateStyle,
  type LabStrokeTheme,
  labsRuntime,
  labsSettings,
} from './runtime';

export function setLabStrokeTheme(engine: VynEngine, theme: LabStrokeTheme) {
  labsSettings.set('strokeTheme', theme);
  void rerenderAllLabItems(engine);
}

export function setLabStateStyle(engine: VynEngine, style: LabStateStyle) {
  labsSettings.set('stateOfMatterStyle', style);
  void rerenderAllLabItems(engine);
}

async function rerenderAllLabItems(engine: VynEngine) {
  const renderer = labsRuntime();
  // Without one nothing is drawn yet, and it will come with these settings.
  if (!renderer) return;
  applyLabsSettings(renderer);
  forgetRenders();
  for (const id of labItemIds()) await labApply(engine, id, {}).catch(reportFailure);
}
