/*
 * Floats the spotlighted person's video in a card over the canvas. The outer component decides
 * from policy, settings, panel and room whether there is a picture to show, and hands the person's
 * id down. The inner one gathers what the card has to keep clear of, the shape of the picture and
 * the caption, and leaves placing, dragging and resizing to FloatingCard. Position and size are
 * held under keys of their own and passed to the card with their setters.
 */
import { useMemo } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { FLOAT_MARGIN, FloatingCard } from '#/components/ui/FloatingCard';
import { getPortalHostRect } from '#/components/ui/portalHost';
import { Show } from '#/components/ui/Show';
import { Text } from '#/components/ui/Text';
import { useFollowBannerRect } from '#/components/views/FollowBanner/FollowBanner';
import { ClassVideoTile } from '#/components/views/RoomControls/ClassVideoTile';
import { useClassVideoPolicy } from '#/lib/config';
import { useVynBoolState, useVynJsonState, useVynValueState } from '#/native-package';
import { type Corner, useChromeRects, usePuckCorner } from '#/state/canvas/chromeGeometry';
import { isRoomHost, useCollabStore } from '#/state/collab/collabStore';
import { useCollabSetting } from '#/state/live/collabSettings';
import { getVoiceController } from '#/state/live/useVoiceRoom';
import { ANY_PANEL, ROOM_OPEN, useDockSide } from '#/state/sidebarDock';
import { StyleSheet } from '#/styling';

/** Keeps the class's picture in view while one draws. */
export function FloatingClassVideo() {
  const policy = useClassVideoPolicy();
  const floats = useCollabSetting('floatVideo');
  const savesData = useCollabSetting('videoSaver');
  const isPanelOpen = useVynValueState(ROOM_OPEN) >= 1;
  // Someone in the spotlight who sends no video counts as nobody.
  const spotlight = useCollabStore(({ spotlightId, videoIds }) =>
    spotlightId && videoIds.includes(spotlightId) ? spotlightId : null,
  );
  // Without the check for null, an absent spotlight would pass for the own picture whenever
  // localUserId is null too.
  const isOwn = useCollabStore((room) => spotlight !== null && spotlight === room.localUserId);
  // Saving data hides other people's pictures but not the own one, which need not be received.
  const isShown = policy.enabled && floats && !isPanelOpen && spotlight !== null && (isOwn || !savesData);
  // While hidden, the card gets no id and so looks up no track.
  return (
    <Show when={isShown} style={styles.layer}>
      <Card spotlight={isShown ? spotlight : null} isOwn={isOwn} />
    </Show>
  );
}

function Card({ spotlight, isOwn }: { spotlight: string | null; isOwn: boolean }) {
  const policy = useClassVideoPolicy();
  // null until a place has been set; `defaultRest` describes the top right corner for that case.
  const [pos, setPos] = useVynJsonState<{ x: number; y: number } | null>('views:FloatingClassVideo:pos', null);
  const [isBig, setBig] = useVynBoolState('views:FloatingClassVideo:big', false);
  const window = useWindowDimensions();
  const host = getPortalHostRect();
  const blocks = useChromeRects();
  const banner = useFollowBannerRect();
  // The same array comes back until blocks or banner change; without a banner it is the blocks
  // themselves.
  const obstacles = useMemo(() => (banner ? [...blocks, banner] : blocks), [blocks, banner]);
  const puckCorner = usePuckCorner();
  const side = useDockSide();
  // Any open panel makes the card give way, whereas the room's panel hides it altogether.
  const isPanelOpen = useVynValueState(ANY_PANEL) >= 1;
  // Corners the card may not rest in. With the dock on the right, a panel open and the puck at
  // 'bl', that leaves only 'tl'. The puck's corner may be listed twice, when it lies beside the
  // panel.
  const taken = useMemo<Corner[]>(() => {
    const besidePanel: Corner[] = side === 'right' ? ['tr', 'br'] : ['tl', 'bl'];
    return isPanelOpen ? [puckCorner, ...besidePanel] : [puckCorner];
  }, [puckCorner, side, isPanelOpen]);
  // The own picture is mirrored only for the host.
  const isHosting = useCollabStore(isRoomHost);
  const caption = useCollabStore(({ participants, hostId, videoStats }) => {
    const name = isOwn ? 'You' : (participants.find(({ userId }) => userId === spotlight)?.displayName ?? '');
    // Empty parts drop out: an unknown name, a person who is not the host, a rate of 0. With all
    // three it reads "Ada Obi · host · 24 kbps".
    return [name, spotlight === hostId && 'host', videoStats.kbps && `${videoStats.kbps} kbps`]
      .filter(Boolean)
      .join(' · ');
  });
  const voice = getVoiceController();
  // null makes the card show "Connecting…".
  const trackRef = spotlight ? voice.videoTrackRef(spotlight) : null;
  // Until the size of the video is known, the policy's width and height give the card its shape.
  const { width, height } = (spotlight && voice.videoDimensions(spotlight)) || policy;
  // Sizes fall back with || rather than ??, so a host measured as 0 wide or high gives way to the
  // window.
  return (
    <FloatingCard
      aspectW={width}
      aspectH={height}
      pos={pos}
      setPos={setPos}
      big={isBig}
      setBig={setBig}
      winW={host?.width || window.width}
      winH={host?.height || window.height}
      defaultRest={(card, winW) => ({ x: winW - card.w - FLOAT_MARGIN, y: FLOAT_MARGIN })}
      obstacles={obstacles}
      snapCorners
      excludeCorners={taken}
      bigFixed
      testID="class-video-float"
      accessibilityLabel={(big) => `Class video (tap to ${big ? 'shrink' : 'enlarge'}, drag to move)`}
      stateText="Connecting…"
      showState={!trackRef}
      content={
        <View style={styles.fill}>
          <ClassVideoTile trackRef={trackRef} mirror={isOwn && isHosting} style={styles.fill} />
          {isBig && (
            <Text numberOfLines={1} style={styles.caption}>
              {caption}
            </Text>
          )}
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  // Beneath the side panels, which leave it no room on a phone.
  layer: { ...StyleSheet.absoluteFill, zIndex: 29 },
  fill: { width: '100%', height: '100%' },
  caption: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: 8,
    paddingVertical: 4,
    fontSize: 11,
    color: '#ffffff',
    backgroundColor: 'rgba(0, 0, 0, 0.45)',
  },
});
