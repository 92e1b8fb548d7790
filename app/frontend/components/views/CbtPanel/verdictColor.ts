import type { TokenStore } from '#/styling';
import { RIGHT } from './parts';

/** How a marked question is coloured; one whose verdict is hidden or open has the text's colour. */
export const verdictColor =
  (verdict?: string | null) =>
  ({ colors }: TokenStore): string => {
    if (verdict === 'correct') return RIGHT;
    if (verdict === 'wrong') return colors.destructive;
    return verdict === 'skipped' ? colors['text-muted'] : colors.text;
  };
