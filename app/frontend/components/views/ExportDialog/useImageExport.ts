import { useEffect, useState } from 'react';
import {
  addEngineEventListener,
  readEngineEvent,
  setVynData,
  setVynValue,
  useEngine,
  useVynBoolState,
  useVynJsonState,
  useVynSlot,
  useVynState,
  useVynStringState,
} from '#/native-package';
import { type ExportChoices, exportKey, requestFor } from './exportChoices';
import { createExportJobs, type ExportState, NO_PREVIEW } from './exportJobs';
import { slotRecord } from './slotRecord';

/** Choosing several options in a row gives one preview. */
const PREVIEW_PAUSE_MS = 250;

/** Keeps a preview of the chosen picture while the dialog is open, and saves the picture. */
export function useImageExport(open: boolean, choices: ExportChoices) {
  const { getEngine } = useEngine();
  const [state, report] = useExportState();
  // Followed by the progress bar alone: it moves often.
  const progress = useVynSlot('views:ExportDialog:progress');
  const phase = useVynSlot('views:ExportDialog:phase');
  const [jobs] = useState(() => {
    const restartProgress = () => {
      setVynValue(progress, 0);
      setVynData(phase, 'region');
    };
    return createExportJobs({ getEngine, report, restartProgress });
  });

  useEffect(() => {
    if (!open) return;
    jobs.contentChanged();
    report(NO_PREVIEW);
    return addEngineEventListener((name, payload) => {
      if (name !== 'exportProgress') return jobs.contentChanged();
      try {
        const event = readEngineEvent(name, payload);
        setVynValue(progress, event.fraction);
        setVynData(phase, event.phase);
      } catch {
        // The bar stands still until the next event.
      }
    });
  }, [open, jobs, report, progress, phase]);

  const key = exportKey(requestFor(choices));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the choices
  useEffect(() => {
    if (!open) return;
    // An error of the last try is about other choices; one that comes while the preview waits stays.
    report({ exportError: null });
    const timer = setTimeout(() => void jobs.preview(choices), PREVIEW_PAUSE_MS);
    return () => {
      clearTimeout(timer);
      jobs.cancelPreview();
    };
  }, [open, key, jobs]);

  return { state, progress, phase, save: () => void jobs.save(choices), cancelSave: jobs.cancelSave };
}

function useExportState(): [ExportState, (change: Partial<ExportState>) => void] {
  const [state, change] = slotRecord<ExportState>({
    previewUri: useVynJsonState<string | null>('views:ExportDialog:previewUri', null),
    previewW: useVynState('views:ExportDialog:previewW', 0),
    previewH: useVynState('views:ExportDialog:previewH', 0),
    previewBytes: useVynState('views:ExportDialog:previewBytes', 0),
    previewMime: useVynStringState('views:ExportDialog:previewMime', 'image/png'),
    previewFull: useVynBoolState('views:ExportDialog:previewFull', false),
    previewError: useVynJsonState<string | null>('views:ExportDialog:previewError', null),
    generating: useVynBoolState('views:ExportDialog:generating', false),
    saving: useVynBoolState('views:ExportDialog:saving', false),
    exportError: useVynJsonState<string | null>('views:ExportDialog:exportError', null),
  });
  // The slots stay the same ones.
  const [report] = useState(() => change);
  return [state, report];
}
