import { createVynStore } from '#/native-package';

export interface RingCopy {
  title: string;
  body: string;
}

/** How a host worded the call of each class, by class key. */
export const ringCopyStore = createVynStore('ringCopy', { byClass: {} as Record<string, RingCopy> }, { persist: true });

export const ringCopyOf = (classKey: string): RingCopy =>
  ringCopyStore.get('byClass')[classKey] ?? { title: '', body: '' };

export function keepRingCopy(classKey: string, copy: RingCopy) {
  if (classKey) ringCopyStore.set('byClass', { ...ringCopyStore.get('byClass'), [classKey]: copy });
}
