import { useEffect, useMemo } from 'react';
import type { CbtResult } from '#/lib/cbt/records';
import { setVynData, useVynState, useVynStringState } from '#/native-package';
import { cbtStore } from '#/state/cbtStore';
import { filterCorrections, pageOf } from './reviewRules';

/** The question under review, or "". */
export const REVIEW_OPEN = 'views:CbtPanel:reviewOpen';

export type ResultView = ReturnType<typeof useResultView>;

/** Where in a result the user is. It lasts while they look at one of its questions, and ends with the result. */
export function useResultView(result: CbtResult | null) {
  const [tab, setTab] = useVynStringState('views:CbtPanel:resultTab', 'analytics');
  const [wantedPage, setPage] = useVynState('views:CbtPanel:reviewPage', 0);
  const [query, setQuery] = useVynStringState('views:CbtPanel:reviewQuery', '');
  const [subject, setSubject] = useVynStringState('views:CbtPanel:reviewSubject', '');
  const pageSize = cbtStore.use('reviewPageSize');
  const id = result?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another result is looked at from its beginning
  useEffect(() => {
    setTab('analytics');
    setPage(0);
    setQuery('');
    setSubject('');
    setVynData(REVIEW_OPEN, '');
  }, [id, setTab, setPage, setQuery, setSubject]);

  const corrections = useMemo(() => result?.corrections ?? [], [result]);
  const passing = useMemo(() => filterCorrections(corrections, query, subject), [corrections, query, subject]);
  const paging = pageOf(passing, wantedPage, pageSize);

  return {
    result,
    corrections,
    passing,
    ...paging,
    pageSize,
    tab,
    setTab: (next: string | number) => setTab(String(next)),
    setPage,
    query,
    subject,
    search(text: string) {
      setQuery(text);
      setPage(0);
    },
    narrow(name: string) {
      setSubject(name);
      setPage(0);
    },
    /** Opens a question, and leaves the list at its page. */
    pick(questionId: string) {
      const isIt = (c: { questionId: string }) => c.questionId === questionId;
      let at = passing.findIndex(isIt);
      if (at < 0) {
        at = corrections.findIndex(isIt);
        setQuery('');
        setSubject('');
      }
      const size = pageSize > 0 ? pageSize : Math.max(1, corrections.length);
      setTab('review');
      setPage(Math.max(0, Math.floor(at / size)));
      setVynData(REVIEW_OPEN, questionId);
    },
  };
}
