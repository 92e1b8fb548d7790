/*
 * Offers buttons that line up or spread out the selected pieces. Two tables pair each label with a
 * call into the arranging functions, and Group turns a table into a row of chips. A press passes
 * the current engine and the ids to the entry's function; nothing is kept here.
 */
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { ActionButton, ChipRow } from '#/components/views/SideBar/panelParts';
import { labAlign, labAlignCenters, labDistributeCenters, labDistributeGaps } from '#/lib/labs/arrange';
import { useEngine, type VynEngine } from '#/native-package';
import { useStyled } from '#/styling';
import { dashed } from './labTexts';
import { rowStyles } from './rowStyles';
import { Section } from './Section';

/**
 * The engine and the ids are arguments of the call, so the tables can be constants outside the
 * components.
 */
type Arrangement = readonly [label: string, run: (engine: VynEngine, ids: readonly number[]) => void];

/**
 * In both tables H goes with the axis 'x' and V with 'y'. A label is also the chip's key and,
 * through dashed, the end of its test id, so a new wording changes that id too.
 */
const ALIGN: readonly Arrangement[] = [
  ['Left', (engine, ids) => labAlign(engine, ids, 'left')],
  ['H centre', (engine, ids) => labAlignCenters(engine, ids, 'x')],
  ['Right', (engine, ids) => labAlign(engine, ids, 'right')],
  ['Top', (engine, ids) => labAlign(engine, ids, 'top')],
  ['V centre', (engine, ids) => labAlignCenters(engine, ids, 'y')],
  ['Bottom', (engine, ids) => labAlign(engine, ids, 'bottom')],
];
const DISTRIBUTE: readonly Arrangement[] = [
  ['H centres', (engine, ids) => labDistributeCenters(engine, ids, 'x')],
  ['H gaps', (engine, ids) => labDistributeGaps(engine, ids, 'x')],
  ['V centres', (engine, ids) => labDistributeCenters(engine, ids, 'y')],
  ['V gaps', (engine, ids) => labDistributeGaps(engine, ids, 'y')],
];

/**
 * Spreading out needs a piece between two outer ones, so two ids get the Align group alone and
 * three get both. The number is not checked for Align.
 */
export function ArrangeSection({ allIds }: { allIds: readonly number[] }) {
  return (
    <Section title="Arrange">
      <Group title="Align" prefix="lab-align-" arrangements={ALIGN} ids={allIds} />
      {allIds.length > 2 && <Group title="Distribute" prefix="lab-dist-" arrangements={DISTRIBUTE} ids={allIds} />}
    </Section>
  );
}

interface GroupProps {
  title: string;
  prefix: string;
  arrangements: readonly Arrangement[];
  ids: readonly number[];
}

/**
 * The engine is taken from the ref at the press, not at the render, so one that arrives later is
 * still found. The prefix keeps the test ids of the two groups apart.
 */
function Group({ title, prefix, arrangements, ids }: GroupProps) {
  const styled = useStyled();
  const { ref } = useEngine();
  return (
    <View style={styled(rowStyles.stack)}>
      <Text style={styled(rowStyles.heading)}>{title}</Text>
      <ChipRow>
        {arrangements.map(([label, run]) => (
          <ActionButton
            key={label}
            label={label}
            testID={prefix + dashed(label)}
            onPress={() => ref.current && run(ref.current, ids)}
          />
        ))}
      </ChipRow>
    </View>
  );
}
