import type { TokenStore } from '#/styling';

/** Of what lies flat on a disc. */
export const faint = ({ colors }: TokenStore) => `${colors.text}0a`;
export const hairline = ({ colors }: TokenStore) => `${colors.text}26`;
