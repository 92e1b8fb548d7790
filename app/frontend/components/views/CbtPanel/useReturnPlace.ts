import { type RefObject, useRef } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView } from 'react-native';

/** Long pages are built in steps, which take this long at most. */
const BUILDING_MS = 1000;

/** Brings a page that was left for a while back to where it had been scrolled. */
export function useReturnPlace(scroll: RefObject<ScrollView | null>, isShown: boolean) {
  const place = useRef({ y: 0, wantedUntil: 0 }).current;
  const isReturning = () => Date.now() < place.wantedUntil;
  return {
    /** To be called before the page is shown again. */
    comeBack() {
      place.wantedUntil = Date.now() + BUILDING_MS;
    },
    scrollProps: {
      scrollEventThrottle: 16,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        if (isShown && !isReturning()) place.y = nativeEvent.contentOffset.y;
      },
      onContentSizeChange() {
        if (isShown && isReturning()) scroll.current?.scrollTo({ y: place.y, animated: false });
      },
    },
  };
}
