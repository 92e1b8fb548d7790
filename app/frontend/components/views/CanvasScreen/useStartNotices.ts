/*
 * Refreshes the remote config once per mount, then shows a pending announcement and, if
 * maintenance is on and has a message, that message too.
 */
import { useEffect } from 'react';
import { toast } from '#/components/ui/app/Toast';
import { refreshRemoteConfig, remoteConfigStore, takeAnnouncement } from '#/lib/config';

/** What the server wants everybody to know, shown when the canvas opens. */
export function useStartNotices() {
  useEffect(() => {
    let mounted = true;
    void refreshRemoteConfig().then(() => {
      // Tested before takeAnnouncement, so a screen that has gone takes none.
      if (!mounted) return;
      const announcement = takeAnnouncement();
      if (announcement) toast(announcement.text);
      const { enabled, message } = remoteConfigStore.get('config').maintenance;
      if (enabled && message) toast(message);
    });
    return () => {
      mounted = false;
    };
  }, []);
}
