import { Children, type ReactNode } from 'react';

/** Words alone, which need a text view around them: `Members {count}` is a list of two. */
export function isPlainText(children: ReactNode): boolean {
  const parts = Children.toArray(children);
  return parts.length > 0 && parts.every((part) => typeof part === 'string' || typeof part === 'number');
}
