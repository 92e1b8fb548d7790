/*
 * Shows a bar at the top while somebody's view is followed, with a button that ends it. The
 * store's followingUserId drives it all: it picks the name, gives the bar its place and puts the
 * frame on the canvas. The place comes from a hook of its own, as FloatingClassVideo needs it too,
 * to keep its card off the bar.
 */
import { useEffect, useMemo } from 'react';
import { View } from 'react-native';
import { Avatar, AvatarFallback, AvatarImage, initialsFromName } from '#/components/ui/Avatar';
import { Block } from '#/components/ui/Block';
import { CHROME_GAP, CHROME_INSET, SEG_H, SEG_PAD } from '#/components/ui/chromeMetrics';
import { Text } from '#/components/ui/Text';
import { RoomButton } from '#/components/views/RoomControls/RoomButton';
import { useEngine } from '#/native-package';
import { onEngineReady } from '#/state/canvas/canvasSignals';
import { type ChromeRect, useChromeRects } from '#/state/canvas/chromeGeometry';
import { useCollab } from '#/state/collab/CollabProvider';
import { useCollabStore } from '#/state/collab/collabStore';
import { StyleSheet, usePlivex, useStyled } from '#/styling';

const BANNER_W = 420;

/** Says whose view the canvas shows, and leads back to one's own. */
export function FollowBanner() {
  const styled = useStyled();
  const { unfollow } = useCollab();
  const userId = useCollabStore((room) => room.followingUserId);
  // Undefined when the one followed is not among the participants; the name then falls back to
  // 'Someone'.
  const person = useCollabStore((room) => room.participants.find((one) => one.userId === room.followingUserId));
  const place = useFollowBannerRect();
  // Has to stand before the early return, as hooks must run on every render.
  useFollowFrame(Boolean(userId));
  if (!place) return null;
  const name = person?.displayName || 'Someone';
  // With box-none, presses beside the bar go through to what lies beneath.
  return (
    <View pointerEvents="box-none" style={styled([styles.place, { top: place.y }])}>
      <Block style={styled(styles.banner)}>
        <Avatar size="seg">
          <AvatarFallback>{initialsFromName(name)}</AvatarFallback>
          <AvatarImage src={person?.avatarUrl} alt={name} />
        </Avatar>
        <Text numberOfLines={1} style={styled(styles.text)}>
          Following {name}'s view
        </Text>
        <RoomButton variant="quiet" size="sm" accessibilityLabel="Stop following" onPress={() => void unfollow()}>
          Stop following
        </RoomButton>
      </Block>
    </View>
  );
}

/** Where the banner may stand, below the blocks that would cover it on a narrow window; null while it is away. */
export function useFollowBannerRect(): ChromeRect | null {
  const isFollowing = useCollabStore((room) => Boolean(room.followingUserId));
  const { insets, settled } = usePlivex();
  const blocks = useChromeRects();
  return useMemo(() => {
    if (!isFollowing) return null;
    // Full width where there is room, else the window less its margins. In a width of 1000 it is
    // 420 wide and starts at 290.
    const w = Math.min(BANNER_W, settled.width - 2 * CHROME_INSET);
    const x = (settled.width - w) / 2;
    // Only blocks that overlap the bar sideways matter. Sorted from the top, they can be passed
    // once: each one in the way pushes the bar below itself, and the lower ones are then compared
    // with the new place. Two blocks stacked closely push it down twice.
    const y = blocks
      .filter((block) => block.x < x + w && block.x + block.w > x)
      .sort((a, b) => a.y - b.y)
      .reduce(
        (top, block) => (block.y < top + SEG_H && block.y + block.h > top ? block.y + block.h + CHROME_GAP : top),
        insets.top + CHROME_INSET,
      );
    return { x, y, w, h: SEG_H };
  }, [isFollowing, insets.top, settled.width, blocks]);
}

/** The canvas shows by itself that it follows, also after it was made anew. */
function useFollowFrame(isFollowing: boolean) {
  const { getEngine } = useEngine();
  useEffect(() => {
    if (!isFollowing) return;
    // Does nothing while there is no engine, or one without this method; the ready signal below
    // makes up for it.
    const mark = (on: boolean) => getEngine()?.setFollowFrame?.(on);
    const frame = () => mark(true);
    // Marks the canvas that is there now; the listener sees to those that come later.
    frame();
    const stop = onEngineReady(frame);
    // Runs when following ends and when the banner goes away. The listener goes first, then the
    // frame is taken off.
    return () => {
      stop();
      mark(false);
    };
  }, [isFollowing, getEngine]);
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: CHROME_INSET, right: CHROME_INSET, alignItems: 'center', zIndex: 10 },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    maxWidth: BANNER_W,
    height: SEG_H,
    paddingLeft: SEG_PAD,
    paddingRight: 5,
  },
  text: ({ theme }) => ({ flexShrink: 1, fontSize: theme.fontSize.body }),
});
