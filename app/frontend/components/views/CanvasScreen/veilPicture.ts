import { useEffect, useState } from 'react';
import { readBootPrefs } from '#/lib/bootPrefs';

/** The address of the last picture taken of the canvas, or none. */
export async function hydrateVeilBoot(): Promise<string | undefined> {
  try {
    return (await readBootPrefs()).veilThumbUri || undefined;
  } catch {
    // The veil then shows without a picture.
    return undefined;
  }
}

// Read when the module loads, so that the screen's first frame already has it.
let early: string | undefined;
const earlyRead = hydrateVeilBoot().then((picture) => {
  early = picture;
  return picture;
});

/** What the start-up veil shows behind its text. */
export function useVeilPicture(): string | undefined {
  const [picture, setPicture] = useState(early);
  useEffect(() => {
    let mounted = true;
    void (async () => {
      const found = (await earlyRead) ?? (await hydrateVeilBoot());
      if (mounted && found) setPicture(found);
    })();
    return () => {
      mounted = false;
    };
  }, []);
  return picture;
}
