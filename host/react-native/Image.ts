/*
 * Wraps react-native-web's image so that files of the store are given to it under an address that
 * the browser can load. Drawing goes through a hook, which shows nothing until that address is
 * known; size and prefetch hand their work to `withFileUrl` instead.
 */
import { createElement, forwardRef, useEffect, useState } from 'react';
import type { ImageProps, ImageSourcePropType } from 'react-native';
import { Image as WebImage } from 'react-native-web';
import { NO_PICTURE, pictureNameOf, showPicture, withFileUrl } from '../fileUrls';

/** Bundled pictures are plain addresses here, numbers on a phone. */
function plainSource(source: ImageSourcePropType | string | undefined): ImageSourcePropType | undefined {
  if (typeof source === 'string') return { uri: source };
  // Of a list only the first entry counts: ['a.png', 'b.png'] becomes { uri: 'a.png' }, and an
  // empty list undefined.
  return Array.isArray(source) ? plainSource(source[0]) : source;
}

/** With an address that the browser can load, once it is known. */
function useShowable(source: ImageSourcePropType | undefined): ImageSourcePropType | undefined {
  const uri = source && typeof source === 'object' && !Array.isArray(source) ? source.uri : undefined;
  const name = uri && pictureNameOf(uri);
  const [shown, setShown] = useState<{ name: string; url: string | undefined }>();
  // What `showPicture` returns is the effect's cleanup, so it runs when the name changes or the
  // image unmounts.
  useEffect(() => (name ? showPicture(name, (url) => setShown({ name, url })) : undefined), [name]);
  if (!name) return source;
  // After a change of name the state still holds the previous picture; comparing names keeps that
  // one from showing in place of the new.
  if (!shown || shown.name !== name) return undefined;
  return { ...(source as object), uri: shown.url ?? NO_PICTURE };
}

const FileImage = forwardRef<WebImage, ImageProps>((props, ref) =>
  createElement(WebImage, {
    ...props,
    ref,
    source: useShowable(plainSource(props.source ?? (props.src ? { uri: props.src } : undefined))),
    defaultSource: plainSource(props.defaultSource) as ImageProps['defaultSource'],
  }),
);
FileImage.displayName = 'Image';

/** React Native's image, which also shows files of the phone's store. */
export const Image = Object.assign(FileImage, {
  getSize(
    uri: string,
    success?: (width: number, height: number) => void,
    failure?: (error: unknown) => void,
  ): Promise<{ width: number; height: number }> | undefined {
    const size = withFileUrl(
      uri,
      (url) =>
        new Promise<{ width: number; height: number }>((resolve, reject) => {
          const fail = () => reject(new Error(`Failed to get size for image: ${uri}`));
          WebImage.getSize(url, (width, height) => resolve({ width, height }), fail);
        }),
    );
    // Without a success callback the caller gets the promise; with one the answer goes to the
    // callbacks and a failure nobody takes is logged.
    if (!success) return size;
    size.then(({ width, height }) => success(width, height), failure ?? console.warn);
    return undefined;
  },
  prefetch: (uri: string) => withFileUrl(uri, (url) => WebImage.prefetch(url)),
});
