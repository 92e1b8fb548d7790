import type { ImageStyle, TextStyle, ViewStyle } from 'react-native';
import { toDp } from './calc';
import { getTokenStore } from './tokenStore';
import type { TokenStore } from './tokens';
import { createTrackingProxy, type TokenReads } from './tracking';

export type StyleObject = ViewStyle | TextStyle | ImageStyle;
export type StyleFunction<S> = (tokens: TokenStore) => S;

/** What a component read, kept for as long as it lives. */
export interface StyleTracker {
  readonly current: TokenReads;
}

const FRACTION = /^(\d+)\/(\d+)$/;
const VIEWPORT_LENGTH = /^(-?(?:\d+\.?\d*|\.\d+))(vw|vh|rem|em)$/;

function parseViewportValue(text: string): string | number {
  if (text === 'full' || text === 'screen') return '100%';
  if (text === 'fit-content') return 'auto';
  const fraction = FRACTION.exec(text);
  if (fraction && Number(fraction[2]) !== 0) return `${(Number(fraction[1]) / Number(fraction[2])) * 100}%`;
  const length = VIEWPORT_LENGTH.exec(text);
  if (!length) return text;
  const { screen, inlineRem } = getTokenStore();
  return toDp(Number(length[1]), length[2], screen, inlineRem);
}

/** Turns lengths such as "full", "1/3" and "50vh" into what the platform knows. A style without any comes back itself. */
function resolveViewportUnits<S>(style: S): S {
  if (typeof style !== 'object' || style === null) return style;
  let resolved = style;
  for (const [name, value] of Object.entries(style)) {
    // A ratio such as "16/9" is a value of its own there.
    if (typeof value !== 'string' || name === 'aspectRatio') continue;
    const parsed = parseViewportValue(value);
    if (parsed === value) continue;
    if (resolved === style) resolved = { ...style };
    (resolved as Record<string, unknown>)[name] = parsed;
  }
  return resolved;
}

/** The result of a function of the tokens; any other value unchanged. */
export function __resolveProp<V>(value: V | StyleFunction<V>, tracker?: StyleTracker): V {
  if (typeof value !== 'function') return value;
  const tokens = getTokenStore();
  return (value as StyleFunction<V>)(tracker ? createTrackingProxy(tokens, tracker.current) : tokens);
}

/** The style that the platform receives. Lists inside a list are taken as resolved already. */
export function __resolveStyle(style: unknown, tracker?: StyleTracker): unknown {
  const resolve = (entry: unknown) =>
    Array.isArray(entry) ? entry : resolveViewportUnits(__resolveProp(entry, tracker));
  return Array.isArray(style) ? style.map(resolve) : resolve(style);
}
