/*
 * Draws the small camera pictures of a class, each with a caption underneath. Both exported cells
 * work out a caption and a track from the collab store and the voice controller, then leave the
 * drawing to one shared frame. One shows a participant's camera, the other the own camera as the
 * students receive it.
 */
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { ClassVideoTile } from '#/components/views/RoomControls/ClassVideoTile';
import type { VideoTrackRef } from '#/lib/voice/mediaClient';
import { useCollabStore } from '#/state/collab/collabStore';
import { getVoiceController } from '#/state/live/useVoiceRoom';
import { StyleSheet, useStyled } from '#/styling';
import { cardStyles } from './cards';

interface FrameProps {
  /**
   * Width divided by height.
   */
  aspect: number;
  trackRef: VideoTrackRef | null;
  mirror?: boolean;
  /** Cut where it doesn't fit before `caption`. */
  name?: string;
  caption: string;
  /** Of the caption. */
  lines?: number;
}

/**
 * Landscape and square pictures are 208 wide, upright ones 120, and the height follows from the
 * aspect. At 16:9 that gives 208 by 117, at 9:16 it gives 120 by about 213. With a name present
 * the caption keeps its full width and the name is cut instead.
 */
function Frame({ aspect, trackRef, mirror, name, caption, lines = 1 }: FrameProps) {
  const styled = useStyled();
  const width = aspect >= 1 ? 208 : 120;
  return (
    <View style={[styles.cell, { width }]}>
      <ClassVideoTile
        trackRef={trackRef}
        mirror={mirror}
        style={styled([styles.picture, { width, aspectRatio: aspect }])}
      />
      <View style={styles.caption}>
        {name && (
          <Text numberOfLines={1} style={styled([cardStyles.small, styles.name])}>
            {name}
          </Text>
        )}
        <Text numberOfLines={lines} style={styled([cardStyles.small, name && styles.whole])}>
          {caption}
        </Text>
      </View>
    </View>
  );
}

interface VideoCellProps {
  userId: string;
  /** The own camera. */
  me: boolean;
  hostId: string | null;
  aspect: number;
  /** Nobody sees it now. */
  standby: boolean;
}

/** One camera of the class. */
export function VideoCell({ userId, me, hostId, aspect, standby }: VideoCellProps) {
  // Falls back to an empty name when the person is not among the participants, and the frame then
  // shows the caption alone.
  const name = useCollabStore((room) => room.participants.find((one) => one.userId === userId)?.displayName ?? '');
  // Begins with a dot because the name stands before it: a host on standby reads "· host ·
  // standing by", anybody else on air "· on air".
  const caption = `${userId === hostId ? '· host ' : ''}· ${standby ? 'standing by' : 'on air'}`;
  const trackRef = getVoiceController().videoTrackRef(userId);
  return <Frame aspect={aspect} mirror={me} trackRef={trackRef} name={me ? 'You' : name} caption={caption} />;
}

/** The own camera as it reaches the class. */
export function StudentViewCell({ aspect }: { aspect: number }) {
  const { live, width, height, fps, kbps } = useCollabStore((room) => room.studentView);
  // Figures that are zero or absent are dropped together with their separator. 1280 by 720 at 30
  // fps and 900 kbps reads "Students see · 1280×720 · 30 fps · 900 kbps"; without a width, size
  // and frame rate both go.
  const caption = live
    ? ['Students see', width && `${width}×${height} · ${fps} fps`, kbps && `${kbps} kbps`].filter(Boolean).join(' · ')
    : 'Students see · connecting…';
  // No name is passed, so the caption has the row to itself and may run over two lines.
  return (
    <Frame
      aspect={aspect}
      trackRef={live ? getVoiceController().studentViewTrackRef() : null}
      caption={caption}
      lines={2}
    />
  );
}

const styles = StyleSheet.create({
  cell: { gap: 4 },
  caption: { flexDirection: 'row', gap: 3 },
  name: { flexShrink: 1 },
  whole: { flexShrink: 0 },
  picture: ({ theme, colors }) => ({
    borderRadius: theme.borderRadius.sm,
    overflow: 'hidden',
    backgroundColor: colors.muted,
  }),
});
