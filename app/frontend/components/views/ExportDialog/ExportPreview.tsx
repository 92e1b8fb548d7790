import { Image } from 'react-native';
import { FLOAT_MARGIN, FloatingCard } from '#/components/ui/FloatingCard';
import { type Size, smallCardSize } from '#/components/ui/floatingCard/placement';
import { useVynBoolState, useVynJsonState } from '#/native-package';
import { StyleSheet, usePlivex } from '#/styling';
import type { ExportState } from './exportJobs';

/** The dialog's card and its footer, beside which the preview rests. */
export const DIALOG_W = 460;
export const DIALOG_H = 620;
const FOOTER_H = 72;

/** Where a dialog of this size ends in a window of that. */
const dialogEnd = (dialog: number, window: number) => Math.min(window - 16, (window + dialog) / 2);

/** There is room for it neither beside the dialog nor beneath. */
const coversDialog = ({ w, h }: Size, winW: number, winH: number) =>
  dialogEnd(DIALOG_W, winW) + FLOAT_MARGIN + w > winW && dialogEnd(DIALOG_H, winH) + FLOAT_MARGIN + h > winH;

function restPlace(size: Size, winW: number, winH: number) {
  const { w, h } = size;
  const y = coversDialog(size, winW, winH) ? dialogEnd(DIALOG_H, winH) - FOOTER_H - h : winH - h - FLOAT_MARGIN;
  return { x: winW - w - FLOAT_MARGIN, y };
}

/** Where the preview was dragged to, and how much of the dialog's lower end it covers until then. */
export function usePreviewPlace({ previewW, previewH }: ExportState) {
  const { width, height } = usePlivex().settled;
  const [pos, setPos] = useVynJsonState<{ x: number; y: number } | null>('views:ExportDialog:floatPos', null);
  const size = smallCardSize(previewW, previewH);
  return { pos, setPos, covered: pos === null && coversDialog(size, width, height) ? size.h : 0 };
}

interface ExportPreviewProps extends Pick<ReturnType<typeof usePreviewPlace>, 'pos' | 'setPos'> {
  state: ExportState;
  seeThrough: boolean;
}

/** Floats over the dialog, so that it stays in view while the options scroll. */
export function ExportPreview({ state, seeThrough, pos, setPos }: ExportPreviewProps) {
  const { width, height } = usePlivex().settled;
  const [big, setBig] = useVynBoolState('views:ExportDialog:floatBig', false);
  const { previewUri, previewError, generating, saving } = state;
  const shows = previewUri !== null && previewError === null;
  return (
    <FloatingCard
      aspectW={state.previewW}
      aspectH={state.previewH}
      pos={pos}
      setPos={setPos}
      big={big}
      setBig={setBig}
      winW={width}
      winH={height}
      defaultRest={restPlace}
      checker={shows && seeThrough}
      showState={!shows}
      stateText={previewError ? "Couldn't generate preview." : generating || saving ? 'Rendering…' : 'No preview yet.'}
      testID="export-preview-float"
      accessibilityLabel={(isBig) => `Export preview (tap to ${isBig ? 'shrink' : 'enlarge'}, drag to move)`}
      content={
        shows && (
          <Image
            source={{ uri: previewUri }}
            resizeMode="contain"
            resizeMethod="resize"
            fadeDuration={0}
            style={styles.picture}
          />
        )
      }
    />
  );
}

const styles = StyleSheet.create({ picture: { width: '100%', height: '100%' } });
