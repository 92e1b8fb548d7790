/*
 * Draws the drawing tool's buttons for guide, shapes and brush inspector. It keeps no state: a
 * press only calls the owner's callback, and the guide button changes its look when `guideOn`
 * comes back changed.
 */
import { __iconData as shapesIcon } from 'lucide-react-native/icons/shapes';
import { __iconData as inspectorIcon } from 'lucide-react-native/icons/sliders-horizontal';
import { memo } from 'react';
import { Block } from '#/components/ui/Block';
import { IconButton } from '#/components/ui/IconButton';
import { guideIcon } from './toolIcons';

interface DrawActionsPillProps {
  vertical: boolean;
  /** A button without an action is there, but can't be pressed. */
  onOpenInspector?: () => void;
  onShapes?: () => void;
  onGuide: () => void;
  guideOn: boolean;
}

/**
 * `memo` compares props one by one, so it saves renders only if the owner passes the same
 * callbacks each time.
 */
export const DrawActionsPill = memo(
  ({ vertical, onOpenInspector, onShapes, onGuide, guideOn }: DrawActionsPillProps) => (
    <Block seg vertical={vertical}>
      <IconButton icon={guideIcon} accessibilityLabel="Guide" active={guideOn} onPress={onGuide} />
      <IconButton icon={shapesIcon} accessibilityLabel="Shapes" disabled={!onShapes} onPress={onShapes} />
      <IconButton
        icon={inspectorIcon}
        accessibilityLabel="Brush inspector"
        disabled={!onOpenInspector}
        onPress={onOpenInspector}
      />
    </Block>
  ),
);
