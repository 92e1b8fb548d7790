/*
 * Draws a small search field with an icon in front. It keeps no text and filters nothing itself:
 * the owner holds the value and gets each change.
 */
import { __iconData as searchIcon } from 'lucide-react-native/icons/search';
import type { TextInputProps } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { InputGroup, InputGroupAddon, InputGroupInput } from '#/components/ui/InputGroup';

/** Searches what a panel lists, with each letter. */
export function PanelSearch(field: Pick<TextInputProps, 'value' | 'onChangeText' | 'placeholder' | 'testID'>) {
  // The fixed props come after the spread and so win over it. Correction and capitals are off
  // because they would alter the letters being searched for.
  return (
    <InputGroup size="sm">
      <InputGroupAddon align="inline-start">
        <Icon as={searchIcon} size={14} color={({ colors }) => colors['muted-foreground']} />
      </InputGroupAddon>
      <InputGroupInput {...field} autoCorrect={false} autoCapitalize="none" returnKeyType="search" />
    </InputGroup>
  );
}
