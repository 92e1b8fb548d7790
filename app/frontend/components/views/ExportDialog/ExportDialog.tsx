/*
 * Lays out the export dialog and joins its parts. The user's stored choices are first fitted to
 * what the canvas has; the result drives `useImageExport`, whose state then feeds the header
 * texts, the footer and the preview. The options write back to the stored choices, which starts
 * the round again. Progress takes another way: only the names of its slots pass through here, and
 * the bar reads them itself.
 */
import { __iconData as shareIcon } from 'lucide-react-native/icons/share-2';
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { useMemo } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Dialog, DialogContent, DialogOverlay, DialogPortal } from '#/components/ui/Dialog';
import { Icon } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import {
  useEngine,
  useVynBoolState,
  useVynDataState,
  useVynJsonState,
  useVynState,
  useVynValueState,
} from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { ExportOptions } from './ExportOptions';
import { DIALOG_H, DIALOG_W, ExportPreview, usePreviewPlace } from './ExportPreview';
import {
  type ExportChoices,
  effectiveChoices,
  FORMATS,
  type FormatId,
  formatSize,
  isRaster,
  NO_PARTS,
  REGIONS,
  type RegionId,
  readCanvasParts,
} from './exportChoices';
import type { ExportState } from './exportJobs';
import { slotRecord } from './slotRecord';
import { useImageExport } from './useImageExport';

interface ExportDialogProps {
  /** The value slot that says whether the dialog is open. */
  openBind: string;
  onClose(): void;
}

/** Turns the drawing into a picture and hands it to other apps. */
export function ExportDialog({ openBind, onClose }: ExportDialogProps) {
  const styled = useStyled();
  // The slot holds a number; from 1 on the dialog counts as open.
  const open = useVynValueState(openBind) >= 1;
  const { getEngine } = useEngine();
  // Read from the engine when the dialog opens and kept while it stays open. Closed, it falls back
  // to `NO_PARTS`, so the next opening reads the canvas afresh.
  const has = useMemo(() => (open ? readCanvasParts(getEngine()) : NO_PARTS), [open, getEngine]);
  const [chosen, choose] = useExportChoices();
  // Everything below works with these and not with `chosen`, so that the options, the texts and
  // the exported picture agree. The stored wish stays untouched and applies again once the canvas
  // allows it.
  const choices = effectiveChoices(chosen, has);
  // Called while closed too, as hooks must be; `open` tells it which case it is.
  const { state, progress, phase, save, cancelSave } = useImageExport(open, choices);
  const { saving, generating } = state;
  // `covered` goes to the options as space at their end, and the rest places the preview.
  const { covered, ...place } = usePreviewPlace(state);
  // A failed save goes before a failed preview. The footer shows either only while nothing is
  // running, as the progress bar takes the same place.
  const error = state.exportError ?? state.previewError;

  // The dialog never closes itself: it calls `onClose`, and the owner of the slot has to change
  // the value. During a save the outlined button gives up the export and leaves the dialog open;
  // otherwise, also while a preview is being made, it closes. The preview is a sibling of the card
  // and is taken out as soon as `open` is false.
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <DialogPortal>
        <DialogOverlay />
        <DialogContent style={styles.card}>
          <View style={styled(styles.header)}>
            <View style={styles.titles}>
              <Text style={styled(styles.title)}>Export</Text>
              <Text style={styled(styles.subtitle)}>{describeChoices(choices)}</Text>
              <Text numberOfLines={1} style={styled(styles.meta)}>
                {describePreview(state, choices)}
              </Text>
            </View>
            <IconButton icon={closeIcon} accessibilityLabel="Close" onPress={onClose} />
          </View>
          <ExportOptions choices={choices} has={has} onChoose={choose} endSpace={covered} />
          <View style={styled(styles.footer)}>
            <View style={styles.status}>
              {generating || saving ? (
                <ProgressBar progress={progress} phase={phase} />
              ) : (
                error && (
                  <Text role="alert" numberOfLines={2} style={styled(styles.error)}>
                    {error}
                  </Text>
                )
              )}
            </View>
            <Button variant="outline" size="sm" onPress={saving ? cancelSave : onClose}>
              <Text>{saving ? 'Cancel export' : 'Cancel'}</Text>
            </Button>
            <Button size="sm" disabled={saving} onPress={save}>
              <Icon as={shareIcon} />
              <Text>{saving ? 'Saving…' : 'Save & Share'}</Text>
            </Button>
          </View>
        </DialogContent>
        {open && (
          <ExportPreview {...place} state={state} seeThrough={choices.transparent || !isRaster(choices.format)} />
        )}
      </DialogPortal>
    </Dialog>
  );
}

/** What the user has chosen last, also where the canvas can't fulfil it now. */
const useExportChoices = () =>
  slotRecord<ExportChoices>({
    format: useVynJsonState<FormatId>('views:ExportDialog:format', 'png'),
    region: useVynJsonState<RegionId>('views:ExportDialog:region', 'entire'),
    scale: useVynState('views:ExportDialog:scale', 1),
    includeBg: useVynBoolState('views:ExportDialog:includeBg', true),
    includeGrid: useVynBoolState('views:ExportDialog:includeGrid', false),
    includeArtboard: useVynBoolState('views:ExportDialog:includeArtboard', false),
    transparent: useVynBoolState('views:ExportDialog:transparent', true),
    quality: useVynState('views:ExportDialog:quality', 90),
  });

/**
 * The scale counts only for pixel formats: at 2 the text ends in "2×", while SVG ends in "vector"
 * whatever scale is stored.
 */
function describeChoices({ region, format, scale }: ExportChoices): string {
  const last = isRaster(format) ? `${scale}×` : 'vector';
  return `${REGIONS[region].label} · ${FORMATS[format].label} · ${last}`;
}

/**
 * A width of 0 or less means there is no preview to describe. A finished one of 30 × 20 pixels and
 * one byte reads "30 × 20 px · 1 B · image/png", with a remark added if it was reduced. For a
 * vector format the bytes are those of the rasterized preview, not of the file to be saved, hence
 * the different wording.
 */
function describePreview(state: ExportState, { format }: ExportChoices): string {
  if (state.previewW <= 0) return state.generating ? 'Rendering preview…' : 'No preview yet.';
  const size = `${state.previewW} × ${state.previewH} px`;
  const bytes = formatSize(state.previewBytes);
  if (!isRaster(format)) return `${size} · SVG vector — preview rasterized (${bytes})`;
  return `${size} · ${bytes} · ${state.previewMime}${state.previewFull ? '' : ' · preview reduced'}`;
}

/**
 * Keyed by what the phase slot holds. A value without an entry, such as one from before the first
 * report, reads "Preparing…".
 */
const PHASES: Readonly<Record<string, string>> = {
  region: 'Measuring…',
  walk: 'Drawing…',
  encode: 'Encoding…',
  done: 'Finishing…',
};

/** Takes the names of the slots, so that only the bar renders while an export goes on. */
function ProgressBar({ progress, phase }: { progress: string; phase: string }) {
  const styled = useStyled();
  // The slot holds a fraction. It is held between 0 and 1 because the result also sets the bar's
  // width: 0.426 gives 43, and 1.2 would give 100.
  const percent = Math.round(Math.min(1, Math.max(0, useVynValueState(progress))) * 100);
  const word = PHASES[useVynDataState(phase)] ?? 'Preparing…';
  return (
    <View role="progressbar" aria-valuenow={percent} aria-valuemin={0} aria-valuemax={100} style={styles.progress}>
      <Text style={styled(styles.meta)}>{`${word} ${percent}%`}</Text>
      <View style={styled(styles.track)}>
        <View style={styled([styles.fill, { width: `${percent}%` }])} />
      </View>
    </View>
  );
}

/**
 * Entries written as functions depend on the theme and must go through `styled`; plain objects are
 * given to the views directly.
 */
const styles = StyleSheet.create({
  card: { width: DIALOG_W, height: DIALOG_H },
  header: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: theme.spacing.md,
    paddingVertical: theme.spacing.lg,
    paddingHorizontal: theme.spacing['4'],
    borderBottomWidth: 1,
    borderBottomColor: colors.divider,
  }),
  titles: { flex: 1, gap: 2 },
  title: ({ theme }) => ({ fontSize: theme.fontSize.lg, fontWeight: theme.fontWeight.semibold }),
  subtitle: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-secondary'] }),
  // Digits of equal width keep the text from shifting while the percentage counts up.
  meta: ({ theme, colors }) => ({
    fontSize: theme.fontSize.label,
    fontVariant: ['tabular-nums'],
    color: colors['text-muted'],
  }),
  footer: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    paddingVertical: theme.spacing.lg,
    paddingHorizontal: theme.spacing['4'],
    borderTopWidth: 1,
    borderTopColor: colors.divider,
  }),
  status: { flex: 1, minHeight: 32, justifyContent: 'center' },
  error: ({ theme, colors }) => ({ fontSize: theme.fontSize.label, textAlign: 'right', color: colors.danger }),
  progress: { gap: 4 },
  // Cuts the fill off at the rounded ends.
  track: ({ theme, colors }) => ({
    height: 4,
    overflow: 'hidden',
    borderRadius: theme.borderRadius.full,
    backgroundColor: colors.border,
  }),
  // The width is missing here on purpose: `ProgressBar` adds it as a percentage of the track.
  fill: ({ colors }) => ({ height: '100%', backgroundColor: colors.primary }),
});
