/** Settings that are fixed when the app is built. */

/** The bundler replaces each `process.env.VYN_…` by its text, so every one stands written out in full. */
const setting = (read: () => string | undefined): string => {
  try {
    return read()?.trim() ?? '';
  } catch {
    // Not replaced, in a place without `process`: the build does not set it.
    return '';
  }
};

/** The app server's address, without a closing slash; paths are appended as they are. Empty: this build has none. */
export const API_BASE_URL = chooseBaseUrl(
  {
    address: setting(() => process.env.VYN_API_BASE_URL),
    network: setting(() => process.env.VYN_DEV_NETWORK),
    host: setting(() => process.env.VYN_DEV_HOST),
  },
  __DEV__,
);

/** Where people use Vyn in a browser, without a closing slash. */
export const WEB_APP_URL = setting(() => process.env.VYN_WEB_APP_URL).replace(/\/+$/, '');

export const GOOGLE_ANDROID_CLIENT_ID = setting(() => process.env.VYN_GOOGLE_ANDROID_CLIENT_ID) || undefined;
export const GOOGLE_WEB_CLIENT_ID = setting(() => process.env.VYN_GOOGLE_WEB_CLIENT_ID);

/**
 * A development build without an address finds the developer's machine on the local network; by default the machine
 * that runs the emulator. A released build never does: it would send tokens unprotected to whoever has that address.
 */
export function chooseBaseUrl(
  { address, network, host }: { address: string; network: string; host: string },
  isDevelopment: boolean,
): string {
  if (address || !isDevelopment) return address;
  const number = /^\d{1,3}$/.test(host) ? Number(host) : 0;
  return `http://${(network || '10.0.2').replace(/\.$/, '')}.${number >= 1 && number <= 255 ? number : 2}:5208`;
}
