/*
 * Offers the choice between rectangle and lasso selection. The mode belongs to the owner: a press
 * only reports the wanted one, and the marked button follows `mode`.
 */
import { __iconData as lassoIcon } from 'lucide-react-native/icons/lasso';
import { __iconData as rectIcon } from 'lucide-react-native/icons/square-dashed';
import { memo } from 'react';
import { IconButton } from '#/components/ui/IconButton';
import { Pill } from './Pill';

export type SelectMode = 'rect' | 'lasso';

interface SelectModePillProps {
  vertical: boolean;
  mode: SelectMode;
  onChange: (mode: SelectMode) => void;
}

/**
 * A press on the mode that is already active isn't filtered out here, so `onChange` should bear a
 * repeated value.
 */
export const SelectModePill = memo(({ vertical, mode, onChange }: SelectModePillProps) => (
  <Pill vertical={vertical}>
    <IconButton
      icon={rectIcon}
      accessibilityLabel="Rectangle select"
      active={mode === 'rect'}
      onPress={() => onChange('rect')}
    />
    <IconButton
      icon={lassoIcon}
      accessibilityLabel="Lasso select"
      active={mode === 'lasso'}
      onPress={() => onChange('lasso')}
    />
  </Pill>
));
