/*
 * Draws the closing section of the panel, whose one button puts the appearance of every targeted
 * apparatus back to its default.
 */
import { __iconData as resetIcon } from 'lucide-react-native/icons/rotate-ccw';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { labResetAppearance, reportFailure } from '#/lib/labs/edits';
import { useEngine } from '#/native-package';
import { Section } from './Section';

export function ResetSection({ targets }: { targets: readonly number[] }) {
  const { ref } = useEngine();
  const reset = () => {
    if (!ref.current) return;
    // The resets start together and none waits for another. Each has its own catch, so one that
    // rejects is reported while the rest carry on.
    for (const id of targets) labResetAppearance(ref.current, id).catch(reportFailure);
  };
  return (
    <Section last>
      <Button variant="outline" size="sm" testID="lab-reset" onPress={reset}>
        <Icon as={resetIcon} size={16} color={({ colors }) => colors.text} />
        <Text>Reset to default</Text>
      </Button>
    </Section>
  );
}
