import { memo } from 'react';
import { onceOpened } from '#/components/ui/later';
import type { PanelSlot } from '#/state/sidebarDock';
import { EngineSync } from './EngineSync';
import { StylusButtonDispatcher } from './interaction/StylusButtonDispatcher';
import type { SettingsBarProps } from './SettingsBar';

const SettingsBar = onceOpened(async () => (await import('./SettingsBar')).SettingsBar);

interface SettingsPanelProps extends SettingsBarProps {
  /** For the stylus buttons, which open other panels too. */
  onTogglePanel(slot: PanelSlot): void;
}

/** The settings. Closed, they still hand every change to the engine and serve the stylus buttons. */
export const SettingsPanel = memo(({ onTogglePanel, ...bar }: SettingsPanelProps) => (
  <>
    <SettingsBar {...bar} />
    <EngineSync />
    <StylusButtonDispatcher onTogglePanel={onTogglePanel} />
  </>
));
