/*
 * Draws the round choices of the settings. `TileFrame` supplies the press area, the radio role,
 * the circle and the label, and marks the active one. `Tile` picks the content and passes its
 * remaining props on to the frame. Whether a tile is active comes from the caller; nothing is
 * remembered here.
 */
import { memo, type ReactNode } from 'react';
import { Image, Pressable, View } from 'react-native';
import { Path, Rect, Svg } from 'react-native-svg';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';

/**
 * The picture and the checkerboard both take this size.
 */
const SIDE = 64;

interface FrameProps {
  label: string;
  active: boolean;
  disabled?: boolean;
  onPress(): void;
  /** Behind the content. */
  fill?: string;
  children?: ReactNode;
}

/** A circle above its label. */
export function TileFrame({ label, active, disabled = false, onPress, fill, children }: FrameProps) {
  const styled = useStyled();
  return (
    <Pressable
      role="radio"
      aria-checked={active}
      aria-label={label}
      hitSlop={4}
      disabled={disabled}
      onPress={onPress}
      style={styled(s.tile)}
    >
      <View
        style={styled([s.tileCircle, active && s.tileCircleActive, fill !== undefined && { backgroundColor: fill }])}
      >
        {children}
      </View>
      <Text numberOfLines={1} style={styled([s.tileLabel, active && s.tileLabelActive])}>
        {label}
      </Text>
    </Pressable>
  );
}

interface TileProps {
  label: string;
  active: boolean;
  onPress(): void;
  /**
   * Used only when there is neither a picture nor a checkerboard.
   */
  swatch?: string;
  imageUri?: string;
  /** A checkerboard. */
  transparent?: boolean;
  bigText?: string;
  /**
   * Shown only together with `bigText`.
   */
  smallText?: string;
}

/** A choice that shows itself: a picture, else a checkerboard, else words, on the swatch. */
export const Tile = memo(({ imageUri, transparent, swatch, bigText, smallText, ...frame }: TileProps) => {
  const styled = useStyled();
  // An empty address counts as no picture and falls through to the next choices.
  if (imageUri) {
    return (
      <TileFrame {...frame}>
        <Image source={{ uri: imageUri }} resizeMode="cover" style={styles.image} />
      </TileFrame>
    );
  }
  if (transparent) {
    return (
      <TileFrame {...frame}>
        <Checkerboard />
      </TileFrame>
    );
  }
  // With no words this is a plain circle of the swatch; with no swatch either, the circle keeps
  // the colour of its style.
  return (
    <TileFrame {...frame} fill={swatch}>
      {!!bigText && (
        <>
          <Text style={styled([s.tileBigTxt, frame.active && s.tileBigTxtActive])}>{bigText}</Text>
          {!!smallText && <Text style={styled(s.tileSmallTxt)}>{smallText}</Text>}
        </>
      )}
    </TileFrame>
  );
});

/**
 * Has to divide `SIDE` evenly, since the quotient is used as a whole number of cells: 64 / 8 = 8
 * in a row, 64 in all. Cell 9 is column 1, row 1; the sum 2 is even, so it is dark and becomes "M8
 * 8h8v8h-8z". Cell 10, column 2 in the same row, stays light.
 */
const CELL = 8;
const CELLS = SIDE / CELL;

/** The darker cells, in one path. */
const DARK_CELLS = Array.from({ length: CELLS * CELLS }, (_, at) => [at % CELLS, Math.floor(at / CELLS)] as const)
  .filter(([column, row]) => (column + row) % 2 === 0)
  .map(([column, row]) => `M${column * CELL} ${row * CELL}h${CELL}v${CELL}h-${CELL}z`)
  .join('');

/**
 * The light square lies under everything, so only the dark half of the cells needs drawing, and
 * one path holds them all.
 */
const Checkerboard = () => (
  <Svg width={SIDE} height={SIDE}>
    <Rect width={SIDE} height={SIDE} fill="#e5e7eb" />
    <Path d={DARK_CELLS} fill="#9ca3af" />
  </Svg>
);

const styles = StyleSheet.create({ image: { width: SIDE, height: SIDE } });
