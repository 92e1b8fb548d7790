/*
 * Registers a stylus button in two steps inside one dialog. While no key is captured it asks for a
 * press; once the native button state shows one, it asks whether the system reacts to a long
 * press. Either answer stores that choice and passes the key to the caller, which is expected to
 * close the dialog by setting `open` to false. Closing also forgets the key, so the next opening
 * starts again at the first step.
 */
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Dialog, DialogContent, DialogDescription, DialogPortal, DialogTitle } from '#/components/ui/Dialog';
import { Text } from '#/components/ui/Text';
import { getVynValue, useVynJsonState, useVynValueState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { settingsStore } from '../settingsStore';
import { lowestBit, STYLUS_BTN_DEVICE, STYLUS_BTN_STATE, stylusButtonKey } from './stylusButtons';

interface StylusButtonCaptureDialogProps {
  open: boolean;
  onClose(): void;
  onCaptured(key: string): void;
}

/** Waits for a press of the button that is meant, then asks what else the device makes of it. */
export function StylusButtonCaptureDialog({ open, onClose, onCaptured }: StylusButtonCaptureDialogProps) {
  const styled = useStyled();
  const key = useCapturedKey(open);
  // The override is one setting for all buttons, so the latest answer counts for those registered
  // earlier too. It is stored before onCaptured runs, so the caller already finds it in place.
  const answer = (isSystemOwned: boolean) => {
    settingsStore.setStylusButtonSystemOverride(isSystemOwned);
    if (key) onCaptured(key);
  };
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()} modal={false}>
      <DialogPortal>
        <DialogContent style={styled(styles.card)}>
          {key ? (
            <>
              <DialogTitle>Now long-press that button</DialogTitle>
              <DialogDescription>
                Hold the button for a second. Did your device do something on its own (take a screenshot, open an app)?
                If yes, the system owns the long-press and only single-click actions will be offered.
              </DialogDescription>
              <Button size="sm" onPress={() => answer(true)}>
                <Text>Yes — the system reacted</Text>
              </Button>
              <Button variant="outline" size="sm" onPress={() => answer(false)}>
                <Text>No — nothing happened</Text>
              </Button>
            </>
          ) : (
            <>
              <DialogTitle>Press a stylus button</DialogTitle>
              <DialogDescription>
                Click the pen button you want to configure. It will be added to the list.
              </DialogDescription>
              <View style={styles.end}>
                <Button variant="outline" size="sm" onPress={onClose}>
                  <Text>Cancel</Text>
                </Button>
              </View>
            </>
          )}
        </DialogContent>
      </DialogPortal>
    </Dialog>
  );
}

/** The first button that goes down while the dialog is open. */
function useCapturedKey(open: boolean): string | null {
  // The state arrives as a plain number and is used as a bit mask. Rounding comes first because
  // bit operations cut off decimals: 63.999 would turn into 63, a quite different set of buttons,
  // instead of 64.
  const mask = Math.round(useVynValueState(STYLUS_BTN_STATE));
  const last = useRef(0);
  const [key, setKey] = useVynJsonState<string | null>('views:StylusButtonCapture:capturedKey', null);
  useEffect(() => {
    // Keeps only the bits that were not set before. With 32 held and 64 added, the mask is 96, and
    // 96 & ~32 leaves 64.
    const pressed = mask & ~last.current;
    // Updated while the dialog is closed as well, so a button that is already held when it opens
    // does not count as a new press.
    last.current = mask;
    if (!open) setKey(null);
    else if (pressed) {
      const device = Math.round(getVynValue(STYLUS_BTN_DEVICE));
      // The first capture wins: later presses, such as the long press of the second step, leave
      // the key alone. If several buttons go down at once, the lowest bit is taken.
      setKey((captured) => captured ?? stylusButtonKey(device, lowestBit(pressed)));
    }
  }, [open, mask, setKey]);
  // The effect clears the key only after a render, so the closed state is answered here at once.
  return open ? key : null;
}

const styles = StyleSheet.create({
  card: ({ theme }) => ({ width: 320, gap: theme.spacing.lg, padding: theme.spacing['4'] }),
  end: { alignItems: 'flex-end' },
});
