/** What people can show each other in a room. */
export const REACTIONS = ['👍', '👏', '💖', '😂', '😮', '🎉', '🔥', '✊'];

/** In whichever skin tone. */
export const isReaction = (text: string) => REACTIONS.includes(text.replace(/\p{Emoji_Modifier}$/u, ''));
