/*
 * Builds the performance settings page from two sections; the ids in `open` repeat the sections'
 * `value` strings, so renaming one means changing it in both places.
 */
import { Sections } from '../controls/Sections';
import { PerformanceSection } from './PerformanceSection';
import { RenderQualitySection, WetScaleSection } from './QualitySections';

export const PerformanceTab = () => (
  <Sections
    type="multiple"
    open={['quality', 'live']}
    sections={[
      {
        value: 'quality',
        title: 'Render quality',
        content: (
          <>
            <RenderQualitySection />
            <WetScaleSection />
          </>
        ),
      },
      { value: 'live', title: 'Live performance', content: <PerformanceSection /> },
    ]}
  />
);
