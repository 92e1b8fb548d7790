import { type ReactNode, useState } from 'react';

/** Makes its content when it is first wanted, and keeps it. */
export function Once({ when, children }: { when: boolean; children: ReactNode }) {
  const [wasWanted, setWanted] = useState(when);
  if (when && !wasWanted) setWanted(true);
  return wasWanted && children;
}
