/** The links that open the app, handed on as they are; whoever knows a kind of link picks it out. */
import { Linking } from 'react-native';

/** The link the app was started with, or null. */
export async function getInitialDeepLink(): Promise<string | null> {
  try {
    return await Linking.getInitialURL();
  } catch {
    return null;
  }
}

/** Hears each link that arrives while the app runs. */
export function addDeepLinkListener(callback: (url: string) => void): { remove(): void } {
  const subscription = Linking.addEventListener('url', ({ url }) => {
    if (url) callback(url);
  });
  return { remove: () => subscription.remove() };
}
