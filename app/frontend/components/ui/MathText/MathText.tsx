import { memo } from 'react';
import {
  Image,
  PixelRatio,
  Text as PlatformText,
  type StyleProp,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { useEngine, useVynValueState } from '#/native-package';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { UI_FONT_FAMILY } from '../fonts';
import { Text } from '../Text';
import { colorToRgba } from './colorToRgba';
import { type FormulaFit, formulaImage, MATH_TICK } from './formulaImages';
import { BLANK, joinPieces, type MathPiece, mathPieces, type ShownFormula } from './mathPieces';
import type { MathSegment } from './parseMath';

/** A style that doesn't change keeps the text from rendering anew: take one from a style sheet. */
type MathTextStyle = StyleProp<TextStyle> | ((tokens: TokenStore) => TextStyle);

export interface MathTextProps {
  text: string;
  style?: MathTextStyle;
  /** dp that formulas have to fit into. */
  maxWidth?: number;
  /** On one line, with formulas fitted to its height. */
  singleLine?: boolean;
  /** Somebody's own words, in which a dollar sign may be one. */
  isTyped?: boolean;
  selectable?: boolean;
  testID?: string;
}

const DEFAULT_SIZE = 14;
const LINE_HEIGHT = 1.3;
/** A displayed formula's size over the text's. */
const BLOCK_SCALE = 1.1;
const LINE_EXCESS = 1.25;
/** Above and below formulas that are taller than a line, in dp. */
const AIR = 2;
/** As high as a line, and without width. */
const STRUT = '\u200b';

const OUTER_KEYS = [
  'flex',
  'flexGrow',
  'flexShrink',
  'flexBasis',
  'alignSelf',
  'width',
  'minWidth',
  'maxWidth',
] as const;

/** Text in which formulas in TeX look as printed. */
export const MathText = memo(
  ({ text, style, maxWidth = 320, singleLine = false, isTyped, selectable, testID }: MathTextProps) => {
    const styled = useStyled();
    const { ref } = useEngine();
    useVynValueState(MATH_TICK);
    const { outer, inner } = splitStyle(StyleSheet.flatten(styled(style)) ?? {});
    const textColor = styled.prop(({ colors }) => colors.text);
    const size = typeof inner.fontSize === 'number' ? inner.fontSize : DEFAULT_SIZE;
    const lineHeight = typeof inner.lineHeight === 'number' ? inner.lineHeight : Math.round(size * LINE_HEIGHT);
    const color = typeof inner.color === 'string' ? inner.color : textColor;
    const rgba = colorToRgba(color, colorToRgba(textColor));

    const show = (segment: MathSegment): ShownFormula | null => {
      const ratio = PixelRatio.get();
      const isBlock = segment.kind === 'block' && !singleLine;
      const width = Math.round(maxWidth * ratio);
      const fit: FormulaFit = {
        size: Math.round(size * ratio * (isBlock ? BLOCK_SCALE : 1)),
        color: rgba,
        wrap: isBlock ? width : 0,
        maxWidth: singleLine ? 0 : width,
        maxHeight: singleLine ? Math.round(lineHeight * LINE_EXCESS * ratio) : 0,
        smallestScale: singleLine ? 0.5 : 0.6,
      };
      const image = formulaImage(ref.current, segment.value, fit);
      if (!image) return null;
      // What is still too wide at the smallest size is scaled as a picture.
      const scale = (singleLine ? 1 : Math.min(1, (maxWidth * ratio) / image.w)) / ratio;
      const [w, h, baseline] = [image.w, image.h, image.baseline || image.h].map((length) => length * scale);
      return { kind: 'formula', image, isBlock, w: w!, h: h!, baseline: baseline!, air: h! > lineHeight ? AIR : 0 };
    };

    const pieces = mathPieces(text, singleLine, show, isTyped);
    if (pieces.length === 1 && pieces[0]!.kind === 'plain') {
      return (
        <Text
          testID={testID}
          selectable={selectable}
          numberOfLines={singleLine ? 1 : undefined}
          // One endless word breaks where its room ends.
          style={styled([{ minWidth: 0, fontSize: size, lineHeight, color }, inner, outer])}
        >
          {text}
        </Text>
      );
    }
    const first = pieces[0]!;
    const words: TextStyle = { fontFamily: UI_FONT_FAMILY, fontSize: size, color, ...inner, lineHeight };
    return (
      <View testID={testID} style={[singleLine ? styles.line : styles.lines, outer]}>
        {/* A formula alone keeps the height of a line of text. */}
        {first.kind === 'formula' && !first.isBlock && <PlatformText style={words}>{STRUT}</PlatformText>}
        {joinPieces(pieces).map((joined, at) =>
          joined.length === 1 ? (
            <Piece key={at} piece={joined[0]!} style={words} selectable={selectable} />
          ) : (
            <View key={at} style={styles.joined}>
              {joined.map((piece, place) => (
                <Piece key={place} piece={piece} style={words} selectable={selectable} />
              ))}
            </View>
          ),
        )}
      </View>
    );
  },
);

/** What concerns the place of the whole, and what the look of its letters. */
function splitStyle(style: TextStyle): { outer: ViewStyle; inner: TextStyle } {
  const inner: Record<string, unknown> = { ...style };
  const outer: Record<string, unknown> = {};
  for (const key of OUTER_KEYS) {
    if (style[key] !== undefined) outer[key] = style[key];
    delete inner[key];
  }
  return { outer, inner };
}

interface PieceProps {
  piece: MathPiece;
  style: TextStyle;
  selectable?: boolean;
}

function Piece({ piece, style, selectable }: PieceProps) {
  const styled = useStyled();
  switch (piece.kind) {
    case 'formula':
      return <Formula {...piece} />;
    case 'br':
      return <View style={piece.para ? styles.gap : styles.end} />;
    case 'space':
      return <PlatformText style={style}>{BLANK}</PlatformText>;
    case 'source':
      return (
        <PlatformText selectable={selectable} style={styled([style, styles.source])}>
          {piece.text}
        </PlatformText>
      );
    default:
      return (
        <PlatformText selectable={selectable} style={[style, piece.kind === 'word' ? styles.word : styles.plain]}>
          {piece.text}
        </PlatformText>
      );
  }
}

function Formula({ image, isBlock, w, h, baseline, air }: ShownFormula) {
  const picture = (
    <Image
      source={{ uri: image.uri }}
      accessibilityLabel="formula"
      resizeMode="stretch"
      style={{ width: w, height: h }}
    />
  );
  if (isBlock) return <View style={styles.block}>{picture}</View>;
  // The row takes the box's lower edge for its baseline; what hangs below is margin.
  return (
    <View style={{ width: w, height: baseline, marginTop: air, marginBottom: h - baseline + air }}>
      <View style={styles.hanging}>{picture}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  lines: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline' },
  line: { flexDirection: 'row', alignItems: 'center', overflow: 'hidden' },
  joined: { flexDirection: 'row', alignItems: 'baseline', flexShrink: 0 },
  word: { flexShrink: 0, maxWidth: '100%' },
  plain: { flexShrink: 1 },
  source: ({ colors }) => ({ fontFamily: 'monospace', color: colors['text-muted'] }),
  end: { width: '100%', height: 0 },
  gap: { width: '100%', height: 6 },
  block: { width: '100%', alignItems: 'center', paddingVertical: 2 },
  hanging: { position: 'absolute', left: 0, top: 0 },
});
