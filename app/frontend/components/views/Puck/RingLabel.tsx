/*
 * Sets a text along a given path, centred by a middle anchor at half the path's length.
 */
import { useId } from 'react';
import { Defs, Path, Text, TextPath } from 'react-native-svg';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';

interface RingLabelProps {
  /** The line along which it runs, centred. */
  path: string;
  text: string;
  color: string;
  size?: number;
  spacing?: number;
  /** For a binding that writes the text. */
  testID?: string;
}

export function RingLabel({ path, text, color, size = 7, spacing = 0, testID }: RingLabelProps) {
  // The path is found by its id, so each label needs one of its own. Characters such as colons,
  // which useId may put in, are dropped to keep the reference plain.
  const id = useId().replace(/\W/g, '');
  return (
    <>
      <Defs>
        <Path id={id} d={path} />
      </Defs>
      <Text
        fontFamily={UI_FONT_FAMILY}
        fontWeight="700"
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
