import { Image } from 'react-native';
import { FLOAT_MARGIN, FloatingCard } from '#/components/ui/FloatingCard';
import { useVynBoolState, useVynJsonState } from '#/native-package';
import { StyleSheet, usePlivex } from '#/styling';
import type { ExportState } from './exportJobs';

/** The dialog's card and its footer, beside which the preview rests. */
const DIALOG_H = 620;
const FOOTER_H = 72;

function restPlace({ w, h }: { w: number; h: number }, winW: number, winH: number) {
  const dialogEnd = Math.min(winH - 16, (winH + DIALOG_H) / 2);
  const covers = dialogEnd + FLOAT_MARGIN + h > winH;
  return { x: winW - w - FLOAT_MARGIN, y: covers ? dialogEnd - FOOTER_H - h : winH - h - FLOAT_MARGIN };
}

/** Floats over the dialog, so that it stays in view while the options scroll. */
export function ExportPreview({ state, seeThrough }: { state: ExportState; seeThrough: boolean }) {
  const { width, height } = usePlivex().settled;
  const [pos, setPos] = useVynJsonState<{ x: number; y: number } | null>('views:ExportDialog:floatPos', null);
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
