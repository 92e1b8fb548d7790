/*
 * Stacks a header with an optional description over its controls, at the same spacing for each
 * group of interaction settings.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { SectionHeader } from '../controls/rows';

interface SubSectionProps {
  title: string;
  description?: string;
  children: ReactNode;
}

export const SubSection = ({ title, description, children }: SubSectionProps) => (
  <View style={{ gap: 12 }}>
    <SectionHeader title={title} description={description} />
    {children}
  </View>
);
