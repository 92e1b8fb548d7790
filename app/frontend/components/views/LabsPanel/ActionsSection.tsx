/*
 * Draws a button for each action of a piece and runs it on the engine when pressed. An
 * 'appearance' action changes the piece itself through labSet; any other is handed to
 * addCompanion. A falsy answer from addCompanion and a thrown error both end in the same toast.
 */
import { Button } from '#/components/ui/Button';
import { Text } from '#/components/ui/Text';
import { toast } from '#/components/ui/toast/toast';
import type { ApparatusAction } from '#/lib/labs/apparatusTypes';
import { addCompanion } from '#/lib/labs/companions';
import { labSet } from '#/lib/labs/edits';
import type { LabItem } from '#/lib/labs/registry';
import { useEngine } from '#/native-package';
import { StyleSheet } from '#/styling';
import { Section } from './Section';

/** What usually goes with the piece, at a touch. */
export function ActionsSection({ item }: { item: LabItem }) {
  const { ref } = useEngine();
  const run = async (action: ApparatusAction, label: string) => {
    // Without an engine a press does nothing, and no toast is shown.
    if (!ref.current) return;
    try {
      if (action.type === 'appearance') {
        // The new look is worked out from the appearance in the item prop. The await matters:
        // without it a rejection would pass by the catch below.
        await labSet(ref.current, item.id, { appearance: action.action(item.appearance) });
      } else if (!(await addCompanion(ref.current, item, action))) toast(`Couldn't do that: ${label}`);
    } catch (error) {
      console.warn('[labs] an action failed', error);
      toast(`Couldn't do that: ${label}`);
    }
  };
  return (
    <Section title="Assistant">
      {item.props.actions.map((action, at) => {
        // A label given as a function is called at each render, so its text may change. It is also
        // the button's key, so the labels of one piece must differ.
        const label = typeof action.label === 'function' ? action.label() : action.label;
        return (
          <Button
            key={label}
            variant="outline"
            size="sm"
            testID={`lab-action-${at}`}
            onPress={() => void run(action, label)}
            style={styles.action}
          >
            <Text>{label}</Text>
          </Button>
        );
      })}
    </Section>
  );
}

const styles = StyleSheet.create({ action: { justifyContent: 'flex-start' } });
