import { Linking as WebLinking } from 'react-native-web';
import { getLaunchLink, onLink } from '../links';

export const Linking = {
  getInitialURL: async () => getLaunchLink(),
  addEventListener: (_type: 'url', listener: (event: { url: string }) => void) => ({
    // A listener of its own for each call: the same function may be added twice and removed once.
    remove: onLink((url) => listener({ url })),
  }),
  canOpenURL: (url: string) => WebLinking.canOpenURL(url),
  openURL: (url: string) => WebLinking.openURL(url),
  async openSettings() {
    window.alert('Microphone, camera and notifications: open the site settings beside the address bar of this window.');
  },
};
