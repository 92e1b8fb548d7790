import { StyleSheet } from '#/styling';

export const CHECK_W = 32;
export const ACTIONS_W = 40;
/** Between the columns; in the header the dividers take it. */
export const COLUMN_GAP = 12;

/** What header and rows have in common. */
export const tableStyles = StyleSheet.create({
  check: { width: CHECK_W, alignItems: 'center', justifyContent: 'center' },
  cell: { height: '100%', flexGrow: 0, flexShrink: 0, overflow: 'hidden', justifyContent: 'center' },
  actions: { width: ACTIONS_W, alignItems: 'center', justifyContent: 'center' },
});
