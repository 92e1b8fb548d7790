/*
 * Draws one chat message: a bubble with text or given content, a time, a tail, and for other
 * people a header with avatar and name. The header hangs from a band above the bubble and reaches
 * down over it, so the bubble under a header gets more padding at its top. Side, colours and the
 * squared corner follow from `isMe`, and the tail takes the same colour as the bubble it grows out
 * of. Nothing is kept between renders; the owner says with the flags where in a run the message
 * stands.
 */
import { memo, type ReactNode } from 'react';
import { View } from 'react-native';
import { Path, Rect, Svg } from 'react-native-svg';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { Avatar, AvatarFallback, AvatarImage, initialsFromName, TILE_RADIUS } from './Avatar';
import { Text } from './Text';

/** Room beside the bubble for the tail, kept also without one so that the bubbles of a run line up. */
const TAIL = 8;
/** By how much the avatar stands over the bubble. */
const OVERLAP = 12;

export interface ChatBubbleProps {
  isMe?: boolean;
  /** Avatar and name, for the first of another person's messages in a row. */
  showHeader?: boolean;
  /** For the first message in a row. */
  showTail?: boolean;
  /** The last message in a row. */
  runEnd?: boolean;
  text?: string;
  /** In place of `text`. */
  children?: ReactNode;
  /**
   * An empty string shows no time.
   */
  time?: string;
  /**
   * Also gives the initials that stand in for the avatar's image, and the image's alternative
   * text.
   */
  senderName?: string;
  avatarUrl?: string;
  /**
   * Takes the place of the avatar together with its halo; with null or undefined the usual avatar
   * shows.
   */
  avatarNode?: ReactNode;
  /**
   * Makes the bubble 90% of the row whatever its content, where it is otherwise as wide as its
   * content and at most 78%.
   */
  fullWidth?: boolean;
  testID?: string;
}

/** One message of a chat. */
export const ChatBubble = memo(
  ({
    isMe = false,
    showHeader = false,
    showTail = true,
    runEnd = true,
    text,
    children,
    time,
    senderName = '',
    avatarUrl,
    avatarNode,
    fullWidth = false,
    testID,
  }: ChatBubbleProps) => {
    const styled = useStyled();
    // The bubble's extra padding hangs on this as well as the header, so both must use the same
    // condition.
    const withHeader = showHeader && !isMe;
    return (
      <View testID={testID} style={[styles.row, isMe ? styles.right : styles.left, runEnd && styles.runEnd]}>
        {withHeader && (
          <View style={[styles.band, fullWidth && styles.wide]}>
            <View style={styled(styles.header)}>
              {avatarNode ?? (
                <View style={styled(styles.halo)}>
                  <Avatar size="xs">
                    <AvatarImage src={avatarUrl} alt={senderName} />
                    <AvatarFallback>{initialsFromName(senderName)}</AvatarFallback>
                  </Avatar>
                </View>
              )}
              <Text numberOfLines={2} style={styled(styles.sender)}>
                {senderName}
              </Text>
            </View>
          </View>
        )}
        <View style={[isMe ? styles.right : styles.left, fullWidth ? styles.wide : styles.group]}>
          <View
            style={styled([
              styles.bubble,
              isMe ? styles.mine : styles.theirs,
              fullWidth && styles.stretched,
              withHeader && styles.underHeader,
              showTail && (isMe ? styles.squareRight : styles.squareLeft),
            ])}
          >
            {showTail && <Tail isMe={isMe} />}
            {children ?? <Text style={styled([chatBubbleText, isMe && styles.onMine])}>{text}</Text>}
            {!!time && (
              <Text numberOfLines={1} style={styled([styles.time, isMe && styles.timeOnMine])}>
                {time}
              </Text>
            )}
          </View>
        </View>
      </View>
    );
  },
);

/** The look of a message's text, for callers that bring their own. */
export const chatBubbleText = ({ theme, colors }: TokenStore) => ({
  flexShrink: 1,
  minWidth: 0,
  fontSize: theme.fontSize.body,
  lineHeight: 19,
  color: colors.text,
});

/** How far the tail's drawing reaches into the bubble, beneath its square corner. */
const ROOT = Math.max(1, Math.round(appStyleConfig.theme.borderRadius.sm));

/**
 * One unit of the drawing is one pixel, and x = 0 is the bubble's edge. With a ROOT of 4 the
 * drawing is 12 wide and runs from -4, inside the bubble, to 8, the outer end of the tail's room.
 * The shape is drawn for the right side and mirrored for the left.
 */
const Tail = memo(({ isMe }: { isMe: boolean }) => {
  // Must be the background that `mine` and `theirs` give the bubble, or the tail would stand out
  // from it.
  const color = useStyled().prop(({ colors }) => colors[isMe ? 'primary' : 'active-bg']);
  // The rectangle runs 0.75 past the bubble's edge, so it overlaps the tail's shape and no seam
  // shows between them.
  return (
    <Svg
      width={TAIL + ROOT}
      height={13}
      viewBox={`${-ROOT} 0 ${TAIL + ROOT} 13`}
      pointerEvents="none"
      style={[styles.tail, isMe ? styles.tailRight : styles.tailLeft]}
    >
      <Rect x={-ROOT} y={0} width={0.75 + ROOT} height={10} fill={color} />
      <Path d="M5.188,0 H0 v11.193 l6.467,-8.625 C7.526,1.156 6.958,0 5.188,0z" fill={color} />
    </Svg>
  );
});

const styles = StyleSheet.create({
  row: { width: '100%', marginBottom: 2 },
  runEnd: { marginBottom: 12 },
  left: { alignItems: 'flex-start' },
  right: { alignItems: 'flex-end' },
  group: { maxWidth: '78%' },
  wide: { width: '90%' },
  // As wide as a bubble may be: a name doesn't wrap for a short message.
  band: { width: '78%', height: 16, zIndex: 1 },
  // Lies outside the layout, so a tall avatar or a second line of the name grows upwards and
  // doesn't move the bubble. Its lower edge is 12 below the band, which is 12 into the bubble; the
  // band's `zIndex` keeps it on top, as the bubble is drawn later.
  header: ({ theme }) => ({
    position: 'absolute',
    left: TAIL + theme.spacing.sm,
    right: 0,
    bottom: -OVERLAP,
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: theme.spacing.sm,
  }),
  // A rim in the colour of the surface sets the avatar off from the bubble. The outer radius is
  // the tile's plus the rim's 2, which keeps the two curves parallel.
  halo: ({ colors }) => ({ borderWidth: 2, borderColor: colors.surface, borderRadius: TILE_RADIUS + 2 }),
  // The margin undoes the header's overlap for the name: it ends at the bubble's upper edge while
  // the avatar goes 12 further down.
  sender: ({ theme, colors }) => ({
    flexShrink: 1,
    marginBottom: OVERLAP,
    fontSize: 8,
    lineHeight: 10,
    fontWeight: theme.fontWeight.semibold,
    color: colors['text-muted'],
  }),
  bubble: ({ theme }) => ({
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'baseline',
    gap: theme.spacing.lg,
    paddingHorizontal: theme.spacing.md,
    paddingVertical: theme.spacing.sm,
    borderRadius: theme.borderRadius.sm,
  }),
  stretched: { alignSelf: 'stretch' },
  // The avatar covers the first 12 of the bubble, so the content starts below that. `paddingTop`
  // wins over the `paddingVertical` of `bubble`.
  underHeader: ({ theme }) => ({ paddingTop: OVERLAP + theme.spacing.xs }),
  mine: ({ colors }) => ({ marginRight: TAIL, backgroundColor: colors.primary }),
  theirs: ({ colors }) => ({ marginLeft: TAIL, backgroundColor: colors['active-bg'] }),
  squareRight: { borderTopRightRadius: 0 },
  squareLeft: { borderTopLeftRadius: 0 },
  // Has to come after the text's own style in the list to replace its colour.
  onMine: ({ colors }) => ({ color: colors['primary-foreground'] }),
  // Doesn't shrink: a long text gives way and wraps, and the time stays whole.
  time: ({ theme, colors }) => ({ flexShrink: 0, fontSize: theme.fontSize.meta, color: colors['text-muted'] }),
  timeOnMine: ({ colors }) => ({ color: colors['primary-foreground'], opacity: 0.75 }),
  tail: { position: 'absolute', top: 0 },
  tailRight: { right: -TAIL },
  tailLeft: { left: -TAIL, transform: [{ scaleX: -1 }] },
});
