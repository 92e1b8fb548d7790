/** A typed name, or "" where there is nothing that one could see. */
export const readName = (typed: string) => (/[^\s\p{DI}\u2800]/u.test(typed) ? typed.trim() : '');
