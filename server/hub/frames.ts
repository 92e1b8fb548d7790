/** What the app's hub client and the server send each other: JSON messages, each ended by a separator. */

/** The client's protocol has more of them. */
export const MESSAGE_TYPE = { Call: 1, Answer: 3, Ping: 6, Close: 7 } as const;

export const SEPARATOR = '\u001e';
export const toFrame = (message: object) => JSON.stringify(message) + SEPARATOR;
