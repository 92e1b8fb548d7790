import { createElement, forwardRef } from 'react';
import type { ImageProps, ImageSourcePropType } from 'react-native';
import { Image as WebImage } from 'react-native-web';
import { showableUrl } from '../fileUrls';

/** Bundled pictures are plain addresses here, numbers on a phone. */
function showable(source: ImageSourcePropType | string | undefined): ImageSourcePropType | undefined {
  if (typeof source === 'string') return { uri: showableUrl(source) };
  if (!source || typeof source === 'number') return source;
  if (Array.isArray(source)) return showable(source[0]);
  return source.uri ? { ...source, uri: showableUrl(source.uri) } : source;
}

const FileImage = forwardRef<WebImage, ImageProps>((props, ref) =>
  createElement(WebImage, {
    ...props,
    ref,
    source: showable(props.source ?? (props.src ? { uri: props.src } : undefined)),
    defaultSource: showable(props.defaultSource) as ImageProps['defaultSource'],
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
    const size = new Promise<{ width: number; height: number }>((resolve, reject) => {
      const fail = () => reject(new Error(`Failed to get size for image: ${uri}`));
      WebImage.getSize(showableUrl(uri), (width, height) => resolve({ width, height }), fail);
    });
    if (!success) return size;
    size.then(({ width, height }) => success(width, height), failure ?? console.warn);
    return undefined;
  },
  prefetch: (uri: string) => WebImage.prefetch(showableUrl(uri)),
});
