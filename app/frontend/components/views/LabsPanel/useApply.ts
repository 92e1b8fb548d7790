import { useEffect, useMemo, useRef } from 'react';
import type { Appearance, LabLiquid } from '#/lib/labs/apparatusTypes';
import { labApply, labApplyLive, labEditBegin, labEditCommit, labSet, reportFailure } from '#/lib/labs/edits';
import type { LabPatch } from '#/lib/labs/patches';
import { type LabItem, labItem } from '#/lib/labs/registry';
import { LABS_OVERLAY_HIDDEN } from '#/lib/labs/slots';
import { setVynValue, useEngine, type VynEngine } from '#/native-package';

/** What to change of a piece, seen from its own state: several may be selected. */
export type PatchOf = (item: LabItem) => LabPatch;

export const appearancePatch =
  (key: string, value: Appearance[string]): PatchOf =>
  () => ({ appearance: { [key]: value } });

/** A piece without a liquid stays without. */
export const liquidPatch =
  (change: (liquid: LabLiquid) => Partial<LabLiquid>): PatchOf =>
  ({ liquid }) =>
    liquid ? { liquid: change(liquid) } : {};

/** What a drag has opened, and on which items. */
interface OpenEdit {
  engine: VynEngine;
  ids: readonly number[];
}

function open(engine: VynEngine, ids: readonly number[]): OpenEdit {
  engine.setSelectionOverlayHidden?.(1);
  setVynValue(LABS_OVERLAY_HIDDEN, 1);
  for (const id of ids) labEditBegin(engine, id);
  return { engine, ids };
}

function close({ engine, ids }: OpenEdit) {
  for (const id of ids) labEditCommit(engine, id);
  engine.setSelectionOverlayHidden?.(0);
  setVynValue(LABS_OVERLAY_HIDDEN, 0);
}

/** Changes the pieces: as a finger moves, with one undo step for each at its release, or in one go. */
export function useApply(targets: readonly number[]) {
  const { ref } = useEngine();
  const edit = useRef<OpenEdit>(null);
  const latest = useRef(targets);
  latest.current = targets;
  useEffect(
    () => () => {
      // The control goes away under the finger, and no release will come.
      if (edit.current) close(edit.current);
      edit.current = null;
    },
    [],
  );
  const drag = useMemo(() => {
    const begin = () => {
      if (!edit.current && ref.current) edit.current = open(ref.current, latest.current);
      return edit.current;
    };
    return {
      live(patchOf: PatchOf) {
        const running = begin();
        for (const id of running?.ids ?? []) {
          const item = labItem(id);
          if (item) labApplyLive(running!.engine, id, patchOf(item));
        }
      },
      async commit(patchOf: PatchOf) {
        const running = begin();
        if (!running) return;
        edit.current = null;
        try {
          for (const id of running.ids) {
            const item = labItem(id);
            if (item) await labApply(running.engine, id, patchOf(item));
          }
        } catch (error) {
          reportFailure(error);
        } finally {
          close(running);
        }
      },
    };
  }, [ref]);
  return {
    ...drag,
    /** May come late: it changes the pieces that were selected when it was given. */
    set(patchOf: PatchOf) {
      for (const id of targets) {
        const item = labItem(id);
        if (item && ref.current) labSet(ref.current, id, patchOf(item)).catch(reportFailure);
      }
    },
  };
}
