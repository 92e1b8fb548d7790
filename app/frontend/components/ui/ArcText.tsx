import { useId } from 'react';
import { Defs, Path, Text, TextPath } from 'react-native-svg';
import { UI_FONT_FAMILY } from './fonts';

interface ArcTextProps {
  /** The line along which it runs, centred. */
  path: string;
  text: string;
  color: string;
  size: number;
  weight?: '500' | '600' | '700';
  spacing?: number;
  /** For a binding that writes the text. */
  testID?: string;
}

/** Text along a line, inside a drawing. */
export function ArcText({ path, text, color, size, weight = '700', spacing = 0, testID }: ArcTextProps) {
  const id = useId().replace(/\W/g, '');
  return (
    <>
      <Defs>
        <Path id={id} d={path} />
      </Defs>
      <Text
        fontFamily={UI_FONT_FAMILY}
        fontWeight={weight}
        fontSize={size}
        letterSpacing={spacing}
        fill={color}
        textAnchor="middle"
      >
        <TextPath href={`#${id}`} startOffset="50%" testID={testID}>
          {text}
        </TextPath>
      </Text>
    </>
  );
}
