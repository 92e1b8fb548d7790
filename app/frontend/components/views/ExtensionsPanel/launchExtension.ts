/*
 * Decides what opening an extension leads to: its own panel, or a toast that says why there is
 * none.
 */
import { toast } from '#/components/ui/toast/toast';
import { extensionAvailable } from '#/lib/config';
import { CBT_OPEN, LABS_OPEN, type PanelSlot, setPanelSlots } from '#/state/sidebarDock';
import type { Extension } from './extensions';

/**
 * An available extension whose id is missing here gets the "coming soon" toast.
 */
const panels: Readonly<Record<string, PanelSlot>> = { cbt: CBT_OPEN, 'science-labs': LABS_OPEN };

/** Opens the extension's own panel in place of this one. */
export function launchExtension({ id, name, available }: Extension) {
  // Asked first, so that an extension that is switched off stays shut although it has a panel.
  if (!extensionAvailable(id, available)) toast(`${name} is switched off right now`);
  else if (panels[id]) setPanelSlots(panels[id]);
  else toast(`${name} — coming soon`);
}
