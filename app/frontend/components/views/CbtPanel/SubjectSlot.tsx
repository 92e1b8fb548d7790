/*
 * Draws the settings of one subject for the next sitting: its name, the number of questions and
 * the shuffling of questions and options. It keeps no state; values and rules come in as props,
 * and edits are reported under the subject's name. The rules decide what can be changed, and where
 * the switches are not allowed, the same two facts appear as plain text.
 */
import { __iconData as lockIcon } from 'lucide-react-native/icons/lock';
import { __iconData as removeIcon } from 'lucide-react-native/icons/trash';
import { View } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Stepper } from '#/components/ui/Stepper';
import { SettingsToggle } from '#/components/ui/Switch';
import { Text } from '#/components/ui/Text';
import type { CbtSubjectChoice } from '#/lib/cbt/records';
import type { SetupRow, SubjectRules } from '#/lib/cbt/subjectRules';
import { StyleSheet, useStyled } from '#/styling';
import { look } from './parts';

interface SubjectSlotProps extends SetupRow {
  /**
   * Decided by the parent and not derived from `isCompulsory`, which only adds the lock in front
   * of the name.
   */
  removable: boolean;
  /**
   * Leaves out the dividing line below the row.
   */
  last: boolean;
  /**
   * The choice carries just the field that changed. A new count arrives as `{ questionCount: 20 }`
   * and says nothing about shuffling, so the receiver has to merge it with what was chosen before.
   */
  onChange(name: string, choice: CbtSubjectChoice): void;
  onRemove(name: string): void;
}

/** One subject of the next sitting. */
export function SubjectSlot({
  name,
  rules,
  count,
  shuffleQuestions,
  shuffleOptions,
  isCompulsory,
  removable,
  last,
  onChange,
  onRemove,
}: SubjectSlotProps) {
  const styled = useStyled();
  // The name goes into the test ids as it stands, including any spaces, and the ids of the bin and
  // the stepper build on this one.
  const testID = `cbt-slot-${name}`;
  // With a count that cannot be edited, the stepper still shows the number but is disabled, and
  // the hint about allowed values disappears.
  return (
    <View testID={testID} style={styled([styles.slot, !last && styles.line])}>
      <View style={styled(styles.row)}>
        {isCompulsory && <Icon as={lockIcon} size={13} color={({ colors }) => colors['text-muted']} />}
        <Text numberOfLines={1} style={styled(styles.name)}>
          {name}
        </Text>
        {removable && (
          <IconButton
            icon={removeIcon}
            size="sm"
            tone="danger"
            accessibilityLabel={`Remove ${name}`}
            testID={`${testID}-remove`}
            onPress={() => onRemove(name)}
          />
        )}
      </View>
      <View style={styled(styles.row)}>
        <View style={styles.grows}>
          <Text style={styled(look.body)}>Questions</Text>
          {rules.canEditCount && <Text style={styled(look.meta)}>{rangeText(rules)}</Text>}
        </View>
        <Stepper
          value={count}
          min={rules.min}
          max={rules.max}
          allowed={rules.options}
          disabled={!rules.canEditCount}
          accessibilityLabel={`${name} questions`}
          testID={`${testID}-count`}
          onChange={(questionCount) => onChange(name, { questionCount })}
        />
      </View>
      {rules.canToggle ? (
        <View style={styled(styles.toggles)}>
          <View style={styles.grows}>
            <SettingsToggle
              label="Shuffle questions"
              checked={shuffleQuestions}
              onCheckedChange={(on) => onChange(name, { shuffleQuestions: on })}
            />
          </View>
          <View style={styles.grows}>
            <SettingsToggle
              label="Shuffle options"
              checked={shuffleOptions}
              onCheckedChange={(on) => onChange(name, { shuffleOptions: on })}
            />
          </View>
        </View>
      ) : (
        <Text style={styled(look.meta)}>
          {[
            shuffleQuestions ? 'Questions shuffled' : 'Fixed question order',
            shuffleOptions ? 'options shuffled' : 'fixed option order',
          ].join(' · ')}
        </Text>
      )}
    </View>
  );
}

/**
 * A list of allowed counts goes before a range: options 10, 20 and 40 give "one of 10 · 20 · 40",
 * while a minimum of 5 and a maximum of 50 without options give "5–50". If either bound is null,
 * the text is empty. Comparing with null, not by truthiness, keeps a minimum of 0 as a real bound.
 */
const rangeText = ({ options, min, max }: SubjectRules) =>
  options ? `one of ${options.join(' · ')}` : min !== null && max !== null ? `${min}–${max}` : '';

const styles = StyleSheet.create({
  slot: ({ theme }) => ({ gap: theme.spacing.xs, paddingVertical: theme.spacing.md }),
  line: ({ colors }) => ({ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.border }),
  // The minimum height keeps rows without a button or stepper from becoming lower than 28.
  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.sm, minHeight: 28 }),
  name: ({ theme, colors }) => ({
    flex: 1,
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  toggles: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.lg }),
  grows: { flex: 1 },
});
