/** Bytes over text channels. The native package needs the same converters, so they live there. */
export { base64ToBytes, bytesToBase64 } from '#/native-package/base64';
