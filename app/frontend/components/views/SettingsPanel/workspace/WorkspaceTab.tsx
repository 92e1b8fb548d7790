/*
 * Puts the workspace settings together as four sections that fold, with background and grid
 * sharing the first. It holds no state and passes no props; each section gets its own data.
 */
import { Sections } from '../controls/Sections';
import { ArtboardSection } from './ArtboardSection';
import { BackgroundSection } from './BackgroundSection';
import { CalibrationSection } from './CalibrationSection';
import { GridSection } from './GridSection';
import { StorageSection } from './StorageSection';

/**
 * The names in "open" must match a section's value. Type "multiple" goes with naming two of them.
 */
export const WorkspaceTab = () => (
  <Sections
    type="multiple"
    open={['canvas', 'artboard']}
    sections={[
      {
        value: 'canvas',
        title: 'Canvas',
        content: (
          <>
            <BackgroundSection />
            <GridSection />
          </>
        ),
      },
      { value: 'calibration', title: 'Display calibration', content: <CalibrationSection /> },
      { value: 'artboard', title: 'Artboard', content: <ArtboardSection /> },
      { value: 'storage', title: 'Storage', content: <StorageSection /> },
    ]}
  />
);
