import type { TokenStore } from '#/styling';
import { rightInk } from './parts';

/** How a marked question is coloured; one whose verdict is hidden or open has the text's colour. */
export const verdictColor =
  (verdict?: string | null) =>
  (tokens: TokenStore): string => {
    const { colors } = tokens;
    if (verdict === 'correct') return rightInk(tokens);
    if (verdict === 'wrong') return colors.destructive;
    return verdict === 'skipped' ? colors['text-muted'] : colors.text;
  };
