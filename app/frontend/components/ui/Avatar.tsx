/*
 * Draws a person's tile with initials and a picture laid over each other, and joins such tiles
 * into a strip. Avatar owns size, corners and loading status and shares them by context; the image
 * writes the status, and image and fallback read it to decide which of them is visible. The strip
 * works from outside: it clones its avatars and sets their size, corners and seam by position.
 */
import {
  Children,
  cloneElement,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
} from 'react';
import { Image, type ImageStyle, Pressable, type StyleProp, View, type ViewProps, type ViewStyle } from 'react-native';
import { useVynJsonState } from '#/native-package';
import { type ColorName, StyleSheet, useStyled } from '#/styling';
import { SEG_BTN, SEG_BTN_RADIUS } from './chromeMetrics';
import { CONTROL_FONT, CONTROL_H, type ControlSize } from './controlSizes';
import { Text } from './Text';

export const TILE_RADIUS = SEG_BTN_RADIUS;

/** "seg" fits the segmented blocks of chrome. */
export type AvatarSize = ControlSize | 'seg';
/** Which side's corners are round: neighbours in a strip join at the square ones. */
export type AvatarCorners = 'all' | 'left' | 'right' | 'none';
/**
 * While loading and after an error the tile looks the same: the fallback shows until the status is
 * loaded.
 */
type Status = 'loading' | 'loaded' | 'error';

interface AvatarState {
  size: AvatarSize;
  corners: AvatarCorners;
  status: Status;
  setStatus(status: Status): void;
}

const AvatarContext = createContext<AvatarState | null>(null);

function useAvatarContext(component: string): AvatarState {
  const avatar = useContext(AvatarContext);
  if (!avatar) throw new Error(`${component} must be rendered inside <Avatar>.`);
  return avatar;
}

/**
 * The seg size has a side of its own but no font or badge size, so those come from sm.
 */
const tierOf = (size: AvatarSize): ControlSize => (size === 'seg' ? 'sm' : size);

/** Side and corners. */
function tileStyle(size: AvatarSize, corners: AvatarCorners) {
  const side = size === 'seg' ? SEG_BTN : CONTROL_H[size];
  const left = corners === 'all' || corners === 'left' ? TILE_RADIUS : 0;
  const right = corners === 'all' || corners === 'right' ? TILE_RADIUS : 0;
  return {
    width: side,
    height: side,
    borderTopLeftRadius: left,
    borderBottomLeftRadius: left,
    borderTopRightRadius: right,
    borderBottomRightRadius: right,
  };
}

export interface AvatarProps extends ViewProps {
  ref?: Ref<View>;
  size?: AvatarSize;
  corners?: AvatarCorners;
  /** A fine gap to the tile before it. */
  seam?: boolean;
  onPress?(): void;
}

/** A person's tile: `AvatarFallback` and over it `AvatarImage`, with an `AvatarBadge` if there is a state to show. */
export function Avatar({ size = 'default', corners = 'all', seam, onPress, style, ...view }: AvatarProps) {
  const styled = useStyled();
  // Held here and not in the image, because the fallback beside it has to react too.
  const [status, setStatus] = useVynJsonState<Status>('ui:Avatar:status', 'loading');
  const look = styled([styles.tile, tileStyle(size, corners), seam && styles.seam, style]);
  return (
    <AvatarContext value={{ size, corners, status, setStatus }}>
      {onPress ? (
        <Pressable
          role="button"
          {...view}
          onPress={onPress}
          style={({ pressed }) => [look, pressed && styles.pressed]}
        />
      ) : (
        <View {...view} style={look} />
      )}
    </AvatarContext>
  );
}

interface AvatarImageProps {
  src?: string | null;
  alt?: string;
  style?: StyleProp<ImageStyle>;
}

export function AvatarImage({ src, alt, style }: AvatarImageProps) {
  const styled = useStyled();
  const { size, corners, status, setStatus } = useAvatarContext('AvatarImage');
  // With a new src the cleanup first sets loading, which brings the initials back until the new
  // picture reports. Without src there is no Image to report, so the effect sets error. The
  // cleanup also runs on unmount, so a removed image does not leave the fallback hidden.
  useEffect(() => {
    if (!src) setStatus('error');
    return () => setStatus('loading');
  }, [src, setStatus]);
  if (!src) return null;
  // The key mounts a new Image for a new address. Until loaded it is transparent but mounted, as
  // it has to be there to load.
  return (
    <Image
      key={src}
      source={{ uri: src }}
      accessibilityLabel={alt}
      onLoad={() => setStatus('loaded')}
      onError={() => setStatus('error')}
      style={styled([styles.face, styles.image, tileStyle(size, corners), status !== 'loaded' && styles.hidden, style])}
    />
  );
}

interface AvatarFallbackProps {
  /** "filled" stands out more. */
  tone?: 'wash' | 'filled';
  style?: StyleProp<ViewStyle>;
  /** The initials, or an icon. */
  children?: ReactNode;
}

/** Shows for as long as there is no picture. */
export function AvatarFallback({ tone = 'wash', style, children }: AvatarFallbackProps) {
  const styled = useStyled();
  const { size, corners, status } = useAvatarContext('AvatarFallback');
  const filled = tone === 'filled';
  // A loaded picture makes this transparent but leaves it mounted; aria-hidden then keeps the
  // unseen initials from screen readers.
  return (
    <View
      aria-hidden={status === 'loaded'}
      style={styled([
        styles.face,
        styles.wash,
        tileStyle(size, corners),
        filled && styles.filled,
        status === 'loaded' && styles.hidden,
        style,
      ])}
    >
      {typeof children === 'string' ? (
        <Text style={styled([styles.initials, { fontSize: CONTROL_FONT[tierOf(size)] }, filled && styles.onFilled])}>
          {children}
        </Text>
      ) : (
        children
      )}
    </View>
  );
}

type Presence = 'online' | 'offline' | 'busy' | 'away';

interface AvatarBadgeProps {
  position?: 'top-right' | 'bottom-right' | 'top-left' | 'bottom-left';
  variant?: Presence;
  color?: string;
  style?: StyleProp<ViewStyle>;
}

/** A dot on a corner. */
export function AvatarBadge({ position = 'top-right', variant = 'online', color, style }: AvatarBadgeProps) {
  const styled = useStyled();
  const { size } = useAvatarContext('AvatarBadge');
  // Three tenths of the tile: a default tile of 40 gets a dot of 12, standing 0.75 outside the
  // corner; sm with 32 gives 9.6, rounded to 10.
  const side = Math.round(CONTROL_H[tierOf(size)] * 0.3);
  const [vertical, horizontal] = position.split('-');
  const out = -side / 16;
  return (
    <View
      style={styled([
        styles.badge,
        { width: side, height: side, [vertical]: out, [horizontal]: out },
        ({ colors }) => ({ backgroundColor: color ?? colors[`status-${variant}` as ColorName] ?? colors.text }),
        style,
      ])}
    />
  );
}

interface AvatarStripProps extends ViewProps {
  size?: AvatarSize;
  /** Further avatars are only counted. */
  max?: number;
}

/** Avatars joined into one row. */
export function AvatarStrip({ size = 'default', max, style, children, ...view }: AvatarStripProps) {
  const styled = useStyled();
  // toArray flattens nested lists and drops null and booleans, and the filter drops bare text, so
  // only elements count towards max. It also gives them keys, which the clones keep.
  const avatars = Children.toArray(children).filter((child) => isValidElement(child)) as ReactElement<AvatarProps>[];
  const shown = avatars.slice(0, max);
  const hidden = avatars.length - shown.length;
  // The counter is a tile too: five avatars with max 3 give 3 shown, 2 hidden and 4 tiles, so the
  // round right end falls to +2.
  const tiles = shown.length + (hidden > 0 ? 1 : 0);
  // An avatar's own size is kept, while its corners and seam are overwritten.
  return (
    <View {...view} style={styled([styles.strip, style])}>
      {shown.map((avatar, at) =>
        cloneElement(avatar, { size: avatar.props.size ?? size, corners: cornersAt(at, tiles), seam: at > 0 }),
      )}
      {hidden > 0 && (
        <View style={styled([styles.tile, styles.wash, styles.seam, tileStyle(size, cornersAt(tiles - 1, tiles))])}>
          <Text style={styled([styles.initials, { fontSize: CONTROL_FONT[tierOf(size)] }])}>{`+${hidden}`}</Text>
        </View>
      )}
    </View>
  );
}

/**
 * A lone tile is round on both sides; with four tiles, positions 0 to 3 get left, none, none,
 * right.
 */
export function cornersAt(at: number, tiles: number): AvatarCorners {
  if (tiles <= 1) return 'all';
  if (at === 0) return 'left';
  return at === tiles - 1 ? 'right' : 'none';
}

/** First letters of the first and the last name, else that of the e-mail address. */
export function initialsFromName(name?: string | null, email?: string | null): string {
  // A blank name splits into one empty string, which the filter removes, so it counts as no name.
  const words = name?.trim().split(/\s+/).filter(Boolean) ?? [];
  // Taking the last word from what follows the first keeps a single name from counting twice: ada
  // gives A, not AA.
  const named = words.length > 0 ? [words[0], ...words.slice(1).slice(-1)] : [email ?? ''];
  // Spreading splits by code point, so a character made of two code units is not cut in half. A
  // wholly empty result becomes a question mark.
  return named.map((word) => [...word][0]?.toUpperCase() ?? '').join('') || '?';
}

/**
 * Overflow stays visible on the tile because a badge stands partly outside it.
 */
const styles = StyleSheet.create({
  tile: { position: 'relative', alignItems: 'center', justifyContent: 'center', flexShrink: 0, overflow: 'visible' },
  seam: { marginLeft: 1 },
  pressed: { opacity: 0.7 },
  face: { position: 'absolute', left: 0, top: 0, alignItems: 'center', justifyContent: 'center' },
  hidden: { opacity: 0 },
  image: ({ colors }) => ({ backgroundColor: colors.card }),
  wash: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  filled: ({ colors }) => ({ backgroundColor: colors.primary }),
  initials: ({ theme, colors }) => ({ fontWeight: theme.fontWeight.semibold, color: colors.text }),
  onFilled: ({ colors }) => ({ color: colors['primary-foreground'] }),
  badge: ({ theme, colors }) => ({
    position: 'absolute',
    borderRadius: theme.borderRadius.full,
    borderWidth: 1.5,
    borderColor: colors.surface,
  }),
  strip: { flexDirection: 'row', alignItems: 'center' },
});
