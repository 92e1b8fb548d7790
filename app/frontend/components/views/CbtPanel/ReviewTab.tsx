/*
 * Lists the questions of a finished result so that they can be searched, narrowed to a subject,
 * paged through and opened. The query, subject, page and filtered rows come in with `view`, and
 * edits go straight back through its callbacks, so the tab keeps no filter state of its own. What
 * it does hold is the number of rows mounted so far, which grows over animation frames. The page
 * size takes another way: it is written to the store module, and the view is then sent back to
 * page 0.
 */
import { __iconData as previousIcon } from 'lucide-react-native/icons/chevron-left';
import { __iconData as nextIcon } from 'lucide-react-native/icons/chevron-right';
import { __iconData as searchIcon } from 'lucide-react-native/icons/search';
import { memo, useEffect, useState } from 'react';
import { Pressable, View } from 'react-native';
import { Button, type ButtonProps } from '#/components/ui/Button';
import { Icon, type IconData } from '#/components/ui/Icon';
import { InputGroup, InputGroupAddon, InputGroupInput } from '#/components/ui/InputGroup';
import { MathText } from '#/components/ui/MathText/MathText';
import { hasMath } from '#/components/ui/MathText/parseMath';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { OptionTabs } from '#/components/views/SideBar/panelParts';
import type { CbtCorrection } from '#/lib/cbt/records';
import { REVIEW_PAGE_SIZES, setReviewPageSize } from '#/state/cbtStore';
import { StyleSheet, useStyled } from '#/styling';
import { counted, formatClock } from './cbtTexts';
import { useContentWidth } from './contentWidth';
import { look, Section } from './parts';
import type { ResultView } from './resultView';
import { firstLine, subjectsOf } from './reviewRules';
import { verdictColor } from './verdictColor';

/** From the row's edges to its text: the verdict's dot before it, the time behind it. */
const ROW_EXTRAS = 78;
/**
 * Taken off the content width for a line with math. It is 12 more than `ROW_EXTRAS`, so the
 * formula's limit is a little tighter than the width its text was cut to.
 */
const MATH_EXTRAS = 90;

/** All questions of a result, to be searched and opened. */
export function ReviewTab({ view }: { view: ResultView }) {
  const styled = useStyled();
  const { result, corrections, passing, rows, page, pages, size, query, subject } = view;
  const subjects = subjectsOf(corrections);
  // A query of blanks alone is no filter: the title then gives the plain total instead of "x of
  // y".
  const isFiltering = query.trim() !== '' || subject !== '';
  const shown = useInSteps(rows.length);
  const title = isFiltering
    ? `${passing.length} of ${corrections.length} questions`
    : counted(corrections.length, 'question');
  // Pages count from 0 and the text from 1. With a size of 20 and 45 matches, page 1 reads "21–40
  // of 45", and page 2 reads "41–45 of 45" because the minimum caps its end. With a single page
  // this is `false` and nothing is drawn.
  const range = pages > 1 && (
    <Text style={styled(look.meta)}>
      {`${page * size + 1}–${Math.min(passing.length, (page + 1) * size)} of ${passing.length}`}
    </Text>
  );
  // `OptionTabs` marks "All" with null while the view marks it with an empty string, so the value
  // is translated on the way in and again on the way out.
  return (
    <Section title={title} aside={range}>
      <InputGroup size="sm">
        <InputGroupAddon align="inline-start">
          <Icon as={searchIcon} size={14} color={({ colors }) => colors['text-muted']} />
        </InputGroupAddon>
        <InputGroupInput
          value={query}
          onChangeText={view.search}
          placeholder="Search questions"
          autoCorrect={false}
          autoCapitalize="none"
          returnKeyType="search"
          testID="cbt-review-search"
        />
      </InputGroup>
      {subjects.length > 1 && (
        <OptionTabs<string | null>
          value={subject || null}
          options={[{ value: null, label: 'All' }, ...subjects.map((name) => ({ value: name, label: name }))]}
          onChange={(name) => view.narrow(name ?? '')}
        />
      )}
      {!result!.showAnswer && <Text style={styled(look.meta)}>This CBT does not reveal the correct answers.</Text>}
      {passing.length === 0 && (
        <Text style={styled(look.body)}>
          {`No question matches${query.trim() && ` "${query.trim()}"`}${subject && ` in ${subject}`}.`}
        </Text>
      )}
      <View>
        {rows.slice(0, shown).map((c) => (
          <ReviewRow key={c.questionId} c={c} onPick={view.pick} />
        ))}
      </View>
      <View style={styled(styles.footer)}>
        <PageSizes size={view.pageSize} onChange={() => view.setPage(0)} />
        {pages > 1 && (
          <View style={styled(styles.pager)}>
            <PageButton
              icon={previousIcon}
              accessibilityLabel="Previous page"
              testID="cbt-page-prev"
              disabled={page === 0}
              onPress={() => view.setPage(page - 1)}
            />
            <Text testID="cbt-page-label" style={styled(look.meta)}>{`${page + 1} / ${pages}`}</Text>
            <PageButton
              icon={nextIcon}
              accessibilityLabel="Next page"
              testID="cbt-page-next"
              disabled={page >= pages - 1}
              onPress={() => view.setPage(page + 1)}
            />
          </View>
        )}
      </View>
    </Section>
  );
}

/**
 * Rows mounted on the first render, and again the number added per frame.
 */
const STEP = 10;

/** How many rows to build by now: the first screen shows at once, the others follow frame by frame. */
function useInSteps(count: number): number {
  // Not reset when the page changes: once 50 rows have been built, a later page of up to 50 shows
  // at once while the tab stays mounted.
  const [built, setBuilt] = useState(STEP);
  useEffect(() => {
    // Each new `built` runs the effect again, and this check ends the chain. For 25 rows it goes
    // 10, 20, 30 and stops; the overshoot does no harm because `slice` ends at the last row.
    if (built >= count) return;
    const frame = requestAnimationFrame(() => setBuilt(built + STEP));
    // Drops the waiting frame when the tab unmounts or the count changes, so no late callback sets
    // the state from an outdated `built`.
    return () => cancelAnimationFrame(frame);
  }, [built, count]);
  return built;
}

/**
 * Tabs work with strings, so the sizes are turned into text here and back with `Number` on a
 * choice. A size of 0 stands for all questions on one page.
 */
function PageSizes({ size, onChange }: { size: number; onChange(): void }) {
  const choose = (value: string) => {
    // The page goes back to 0 after the size is set, because the old page number may not exist any
    // more: 45 questions fill five pages of 10 but only one of 50.
    setReviewPageSize(Number(value));
    onChange();
  };
  return (
    <Tabs value={String(size)} onValueChange={choose} size="sm">
      <TabsList>
        {REVIEW_PAGE_SIZES.map((each) => (
          <TabsTrigger key={each} value={String(each)} testID={`cbt-page-size-${each}`}>
            {each === 0 ? 'All' : String(each)}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}

/**
 * `variant` and `size` stand after the spread, so they win over whatever a caller passes for them.
 */
export function PageButton({ icon, ...button }: ButtonProps & { icon: IconData }) {
  return (
    <Button {...button} variant="outline" size="icon-sm">
      <Icon as={icon} size={16} />
    </Button>
  );
}

interface ReviewRowProps {
  c: CbtCorrection;
  onPick(questionId: string): void;
}

/**
 * Each step of the gradual build renders the whole tab again. The memo spares the rows already
 * there, as long as `c` and `onPick` keep their identity.
 */
const ReviewRow = memo(({ c, onPick }: ReviewRowProps) => {
  const styled = useStyled();
  const width = useContentWidth();
  // The index counts from 0, so index 0 reads "Q1". The line is fitted to the space that the dot
  // and the time leave over.
  const text = firstLine(`Q${c.index + 1} · ${c.question}`, width - ROW_EXTRAS);
  // Missing facts are undefined or empty here and are filtered out before joining, so no stray
  // separators appear. Zero changes give an empty text as well.
  const facts = [
    c.subject,
    c.verdict?.replace('_', ' '),
    counted(c.visits, 'visit'),
    c.changes ? `changed ${c.changes}×` : '',
    c.flagged ? 'flagged' : '',
  ];
  // Math is looked for in the shortened line, not in the whole question, so the choice between the
  // two text components depends on what is really shown.
  return (
    <Pressable
      role="button"
      accessibilityLabel={`Question ${c.index + 1}, open`}
      testID={`cbt-review-${c.index + 1}`}
      onPress={() => onPick(c.questionId)}
      style={({ pressed }) => styled([styles.row, pressed && styles.pressed])}
    >
      <View style={styled(styles.line)}>
        <View style={styled([styles.dot, { backgroundColor: styled.prop(verdictColor(c.verdict)) }])} />
        {hasMath(text) ? (
          <MathText text={text} maxWidth={width - MATH_EXTRAS} style={styles.question} />
        ) : (
          <Text numberOfLines={1} style={styled(styles.question)}>
            {text}
          </Text>
        )}
        <Text style={styled(look.meta)}>{formatClock(c.timeSpent)}</Text>
        <Icon as={nextIcon} size={12} color={({ colors }) => colors['text-muted']} />
      </View>
      <Text style={styled([look.meta, styles.facts])}>{facts.filter(Boolean).join(' · ')}</Text>
    </Pressable>
  );
});

const styles = StyleSheet.create({
  footer: ({ theme }) => ({
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: theme.spacing.md,
  }),
  pager: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  row: ({ theme, colors }) => ({
    gap: 2,
    paddingVertical: theme.spacing.md,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  pressed: ({ colors }) => ({ backgroundColor: colors.hover }),
  line: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  dot: { width: 8, height: 8, borderRadius: 4 },
  question: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.sm, lineHeight: 18, color: colors.text }),
  facts: { marginLeft: 16 },
});
