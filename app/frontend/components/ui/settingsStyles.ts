/*
 * Builds the style sheet that the side panels draw from: header, tabs, accordion, rows, tile rail,
 * chips, inputs and slider rows. Entries that depend on sizes or colours of the theme are
 * functions of the token store, the others plain objects. `framed` is spread into the boxes at
 * rest and `chosen` replaces that frame, so an Active entry has to come after its base entry in a
 * style array to win. The tile step is exported beside the sheet, since it follows from the same
 * numbers as the rail.
 */
import { StyleSheet, type TokenStore } from '#/styling';
import { UI_FONT_FAMILY } from './fonts';

/** From one round tile to the next, and how far the rail's first one stands in. */
const TILE = 64;
const RAIL_GAP = 16;
/**
 * 64 + 16 = 80 dp, so the third tile starts 160 dp after the first. It holds only while `tile`
 * takes its width from TILE and `tileRail` its gap from RAIL_GAP.
 */
export const TILE_STEP = TILE + RAIL_GAP;

/**
 * Takes the whole token store, so entries that spread it receive `tokens` undivided and pass it
 * on.
 */
const framed = ({ theme, colors }: TokenStore) => ({
  backgroundColor: colors.card,
  borderWidth: theme.borderWidth.thin,
  borderColor: colors.border,
});

/**
 * Sets the same three properties as `framed`, so nothing of the resting frame shows through.
 */
const chosen = ({ colors }: TokenStore) => ({
  borderWidth: 2,
  borderColor: colors.primary,
  backgroundColor: colors['active-bg'],
});

/** The look that all side panels share. For the chosen item of a group add the entry ending in Active. */
export const settingsStyles = StyleSheet.create({
  headerCopy: { flex: 1, gap: 1 },
  title: ({ theme, colors }) => ({
    fontSize: theme.fontSize.display,
    fontWeight: theme.fontWeight.bold,
    color: colors.text,
  }),
  subtitle: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-secondary'] }),
  closeBtn: ({ theme, colors }) => ({
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.sm,
    backgroundColor: colors.hover,
  }),
  tabsBar: ({ theme, colors }) => ({
    paddingHorizontal: theme.spacing.lg,
    paddingTop: theme.spacing.md,
    paddingBottom: theme.spacing.xs,
    backgroundColor: colors.card,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  body: { paddingBottom: 96 },

  accordionItem: ({ colors }) => ({
    backgroundColor: colors.card,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  // Its side padding is the same as that of `accordionBody`, which keeps title and content on one
  // left edge.
  accordionHdr: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: theme.spacing.lg,
    paddingHorizontal: theme.spacing['4'],
  }),
  // Takes all the width left in the row, which pushes whatever follows it to the far end.
  accordionHdrTitle: ({ theme, colors }) => ({
    flex: 1,
    fontSize: 14,
    fontWeight: theme.fontWeight.bold,
    color: colors.text,
    textTransform: 'uppercase',
    letterSpacing: 0.8,
  }),
  accordionBody: ({ theme }) => ({
    paddingHorizontal: theme.spacing['4'],
    paddingBottom: theme.spacing['4'],
    gap: 16,
  }),
  sectionHead: ({ theme }) => ({ gap: theme.spacing.xxs }),
  sectionTitle: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.bold,
    color: colors['active-foreground'],
    textTransform: 'uppercase',
    letterSpacing: 0.6,
  }),
  sectionDesc: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    lineHeight: 14,
    color: colors['text-muted'],
  }),

  row: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: theme.spacing.lg,
    paddingVertical: theme.spacing.xs,
  }),
  // With `flex: 1` a long label wraps within its share instead of pushing the control out of the
  // row.
  rowLabel: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.sm, color: colors.text }),
  rowDesc: ({ theme, colors }) => ({
    marginTop: theme.spacing.xxs,
    fontSize: theme.fontSize.meta,
    color: colors['text-muted'],
  }),

  // A rail of round tiles that scrolls sideways, up to the panel's edges.
  tileRailBleed: ({ theme }) => ({ marginHorizontal: -theme.spacing['4'] }),
  // The side padding equals the negative margin of `tileRailBleed`: tiles scroll up to the panel's
  // edges, yet the first one rests in line with the content above it. Change both together.
  tileRail: ({ theme }) => ({
    gap: RAIL_GAP,
    paddingVertical: theme.spacing.xs,
    paddingHorizontal: theme.spacing['4'],
  }),
  // The width is fixed, so a long label breaks beneath its circle and can't spread the rail.
  tile: ({ theme }) => ({ width: TILE, alignItems: 'center', gap: theme.spacing.sm }),
  // The 64 and its half, 32, are written out here: a new TILE needs both changed too. Borders
  // count within the width, so the thicker one of the chosen tile leaves the circle's size as it
  // is.
  tileCircle: (tokens) => ({
    width: 64,
    height: 64,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 32,
    overflow: 'hidden',
    ...framed(tokens),
  }),
  tileCircleActive: chosen,
  tileLabel: ({ theme, colors }) => ({ fontSize: theme.fontSize.meta, color: colors.text, textAlign: 'center' }),
  tileLabelActive: ({ theme, colors }) => ({
    fontWeight: theme.fontWeight.bold,
    color: colors['active-foreground'],
  }),
  tileBigTxt: ({ theme, colors }) => ({ fontSize: 14, fontWeight: theme.fontWeight.bold, color: colors.text }),
  tileBigTxtActive: ({ colors }) => ({ color: colors['active-foreground'] }),
  tileSmallTxt: ({ colors }) => ({ fontSize: 8, color: colors['text-muted'] }),

  presetWrap: ({ theme }) => ({ gap: theme.spacing.sm }),
  presetRow: ({ theme }) => ({ flexDirection: 'row', flexWrap: 'wrap', gap: theme.spacing.sm }),
  // The minimum width gives chips with short texts an equal size, while longer ones grow and
  // `presetRow` wraps them.
  presetChip: (tokens) => ({
    minWidth: 56,
    minHeight: 36,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 10,
    paddingVertical: tokens.theme.spacing.sm,
    borderRadius: tokens.theme.borderRadius.sm,
    ...framed(tokens),
  }),
  presetChipActive: chosen,
  presetChipTxt: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  presetChipTxtActive: ({ colors }) => ({ color: colors['active-foreground'] }),
  presetChipSub: ({ colors }) => ({ fontSize: 9, color: colors['text-muted'] }),

  inputField: ({ theme }) => ({ flex: 1, gap: theme.spacing.xxs }),
  inputLabel: ({ theme, colors }) => ({
    fontSize: 9,
    fontWeight: theme.fontWeight.medium,
    color: colors['text-muted'],
  }),
  // Without vertical padding and Android's extra font padding the text fits the 30 dp and stays
  // centred. The font family is named here, as in no other entry.
  inputBox: (tokens) => ({
    height: 30,
    paddingHorizontal: 10,
    paddingVertical: 0,
    textAlignVertical: 'center',
    includeFontPadding: false,
    fontFamily: UI_FONT_FAMILY,
    fontSize: tokens.theme.fontSize.sm,
    color: tokens.colors.text,
    borderRadius: tokens.theme.borderRadius.sm,
    ...framed(tokens),
  }),
  inputSeparator: ({ theme, colors }) => ({
    marginBottom: theme.spacing.sm,
    fontSize: 14,
    color: colors['text-muted'],
  }),

  segGroup: ({ theme }) => ({ flexDirection: 'row', gap: theme.spacing.sm }),
  // `flex: 1` shares the row out evenly, however long each text is.
  segChip: (tokens) => ({
    flex: 1,
    minHeight: 32,
    alignItems: 'center',
    justifyContent: 'center',
    paddingVertical: tokens.theme.spacing.sm,
    borderRadius: tokens.theme.borderRadius.sm,
    ...framed(tokens),
  }),
  segChipActive: chosen,
  segChipTxt: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.medium,
    color: colors.text,
  }),
  segChipTxtActive: ({ theme, colors }) => ({
    fontWeight: theme.fontWeight.bold,
    color: colors['active-foreground'],
  }),

  sliderRow: ({ theme }) => ({ gap: theme.spacing.sm }),
  sliderHead: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  // Digits of equal width keep the number from jittering while the slider moves.
  sliderValue: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    fontVariant: ['tabular-nums'],
    color: colors.text,
  }),
});
