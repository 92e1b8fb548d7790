/*
 * Draws four rows, one for each order, and fills each with the saved choice of that order or marks
 * it as not set. A row can open a picker beneath itself and, once it has a choice, clear it.
 * Whether it is open is kept per order, so several rows can be open at once. The picker saves by
 * itself and reports back only so that its row closes; what the row displays comes from the
 * store's hook.
 */
import { __iconData as deleteIcon } from 'lucide-react-native/icons/trash';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import type { InstitutionChoice } from '#/lib/account/enrollment';
import { useVynBoolState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { Card, sh } from '../blocks';
import { tell } from '../tell';
import { ChoicePicker } from './ChoicePicker';
import { type ChoiceOrder, ORDINALS } from './choiceOrders';
import { clearChoice, useInstitutionChoices } from './enrollmentStore';

/** The four institutions that a UTME candidate applies to. */
export function ChoicesCard() {
  // Matched by `choiceOrder`, not by position, so the list may have gaps and any sequence: choices
  // for 3 and 1 fill the first and third rows, and the other two read "Not set".
  const choices = useInstitutionChoices();
  return (
    <Card
      title="Institution choices"
      description="Your four JAMB choices against the national list. Pick the school, then the course."
    >
      {([1, 2, 3, 4] as const).map((order) => (
        <ChoiceRow key={order} order={order} choice={choices.find(({ choiceOrder }) => choiceOrder === order)} />
      ))}
    </Card>
  );
}

/**
 * `choice` is undefined for an order without a saved choice; the clear button is then missing, and
 * the main button offers to set one.
 */
function ChoiceRow({ order, choice }: { order: ChoiceOrder; choice?: InstitutionChoice }) {
  const styled = useStyled();
  const [isOpen, setOpen] = useVynBoolState(`views:Enrol:choice:${order}:open`, false);
  const ordinal = ORDINALS[order];
  // Serves the button's text and its accessibility label alike. The text gives way to "Close"
  // while the picker is open.
  const verb = choice ? 'Change' : 'Set';
  return (
    <View style={styled(styles.choice)}>
      <View style={styled(sh.row)}>
        <Text style={styled([sh.label, styles.ordinal])}>{ordinal}</Text>
        <View style={styles.copy}>
          <Text numberOfLines={1}>{choice ? nameOf(choice) : 'Not set'}</Text>
          {choice?.programme && (
            <Text numberOfLines={1} style={styled(sh.hint)}>
              {[choice.programme.title, choice.programme.department].filter(Boolean).join(' · ')}
            </Text>
          )}
        </View>
        <Button
          variant="outline"
          size="xs"
          accessibilityLabel={`${verb} ${ordinal} choice`}
          testID={`choice-${order}`}
          onPress={() => setOpen((open) => !open)}
        >
          <Text>{isOpen ? 'Close' : verb}</Text>
        </Button>
        {choice && (
          <IconButton
            icon={deleteIcon}
            size="sm"
            accessibilityLabel={`Clear ${ordinal} choice`}
            onPress={() => void tell(clearChoice(order), { done: `${ordinal} choice cleared`, failed: '' })}
          />
        )}
      </View>
      {isOpen && <ChoicePicker order={order} onDone={() => setOpen(false)} />}
    </View>
  );
}

/**
 * Empty strings fall through as well as missing ones: without a title and a name, id 12 reads
 * "Institution 12".
 */
const nameOf = ({ institution: { id, title, name } }: InstitutionChoice) => title || name || `Institution ${id}`;

const styles = StyleSheet.create({
  choice: ({ theme }) => ({ gap: theme.spacing.md }),
  ordinal: { width: 34 },
  copy: { flex: 1, gap: 2 },
});
