/*
 * Shows the state of the drawing in one line of text. A shared room comes before the saved state,
 * and a clock renews the age of the last save while that age is on show.
 */
import { useEffect } from 'react';
import { Text } from '#/components/ui/Text';
import { useVynState } from '#/native-package';
import { useCollabStore } from '#/state/collab/collabStore';
import { isKept, useKept } from '#/state/drawings/saveState';
import { StyleSheet, useStyled } from '#/styling';
import { relativeTime } from './relativeTime';

const TICK_MS = 30_000;

/** One line on whether the drawing is saved, or who shares it. */
export function DocState({ updatedAt }: { updatedAt: number | undefined }) {
  const styled = useStyled();
  const isShared = useCollabStore((room) => room.roomId !== null);
  const inviteCode = useCollabStore((room) => room.inviteCode);
  const [clock, setClock] = useVynState('chrome:MenuDropdown:docClock', Date.now);
  // A missing or zero time counts as not saved, which is why the time can be used below without a
  // check.
  const isSaved = useKept(isKept) && Boolean(updatedAt);
  const ticks = !isShared && isSaved;
  useEffect(() => {
    if (!ticks) return;
    // The clock stood still while no age was shown, so it is set at once and not after the first
    // 30 seconds.
    const tick = () => setClock(Date.now());
    tick();
    const timer = setInterval(tick, TICK_MS);
    return () => clearInterval(timer);
  }, [ticks, setClock]);

  // The clock can lag behind a fresh save by up to a tick. The larger of the two is taken: with
  // the clock at 100,000 and a save at 110,000, the age is 0 and not minus 10 seconds.
  let state = 'Not saved yet';
  if (isShared) state = inviteCode ? `Shared with room ${inviteCode}` : 'Shared live';
  else if (isSaved) state = `Saved ${relativeTime(updatedAt!, Math.max(clock, updatedAt!))}`;
  return (
    <Text numberOfLines={1} style={styled(styles.line)}>
      {state}
    </Text>
  );
}

const styles = StyleSheet.create({
  line: ({ theme, colors }) => ({
    maxWidth: 160,
    fontSize: theme.fontSize.meta,
    lineHeight: 12,
    color: colors['text-muted'],
  }),
});
