/** The screen's pictures. All are masks: their opaque pixels are painted in the tint colour. */
import type { ImageSourcePropType } from 'react-native';
import wordmarkFile from '#/assets/brand/vyn-wordmark.png';
import plateFile from '#/assets/brand/vyn-wordmark-i.png';
import portraitFile from '#/assets/images/scribble-human-art.webp';

/** The bundler gives a number on a phone and an address in the browser; a picture takes either. */
const asSource = (file: unknown) => file as ImageSourcePropType;

export const wordmark = asSource(wordmarkFile);
export const plate = asSource(plateFile);
export const portrait = asSource(portraitFile);
